import type { DriversRow } from '../driversRow.ts'

/** Working time that is billed at one of the carrier's rates. */
export type JobratelogRow = DriversRow & {
  rowid: number
  rateid: number
  starttimer: number
  /** Null while the timer runs. */
  stoptimer: number | null
  startlat: number | null
  startlon: number | null
  stoplat: number | null
  stoplon: number | null
}
