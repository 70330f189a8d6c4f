/** Time billed at a rate. */
export type JobratelogRow = {
  rowid: number
  rateid: number
  starttimer: number
  /** Null while it runs. */
  stoptimer: number | null
  startlat: number | null
  startlon: number | null
  stoplat: number | null
  stoplon: number | null
  /** Null until another driver takes the phone: then it says whose it is. */
  peopleid: number | null
}
