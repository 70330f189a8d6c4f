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
}
