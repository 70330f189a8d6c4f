import type { DriversRow } from '../driversRow.ts'

/** The driver's day from its clock-in to its clock-out. */
export type ClockdaylogRow = DriversRow & {
  rowid: number
  /** The server's id of the day; null until it has given one. */
  clockid: number | null
  clockin: number
  /** Null while the day runs. */
  clockout: number | null
  clockinlatlon: string | null
  clockoutlatlon: string | null
  fld1: string | number | null
  fld2: string | number | null
  fld3: string | number | null
  fld4: string | number | null
  fld5: string | number | null
}
