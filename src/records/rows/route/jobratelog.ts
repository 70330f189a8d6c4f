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
  /** The driver whose row it is. Null until another driver takes the phone. */
  peopleid: number | null
}
