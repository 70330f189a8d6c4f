/** Working time that is billed at one of the carrier's rates. */
export type JobratelogRow = {
  rowid: number
  rateid: number
  starttimer: number
  /** Null while the timer runs. */
  stoptimer: number | null
  startlat: number | null
  startlon: number | null
  stoplat: number | null
  stoplon: number | null
  /** The driver whose row it is. Null only in a row of an earlier version, until the app's start names the last driver there. */
  peopleid: number | null
}
