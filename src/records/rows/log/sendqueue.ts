import type { DriversRow } from '../driversRow.ts'

/** A request to the server to send the driver's log to somebody. */
export type SendqueueRow = DriversRow & {
  rowid: number
  type: number
  timesent: number
  lat: number | null
  lon: number | null
  id: string | number | null
  itemdate: number | null
  email: string | null
  cc: string | null
  body: string | null
  startdate: number | null
  enddate: number | null
}
