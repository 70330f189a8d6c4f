import type { DriversRow } from '../driversRow.ts'

/** A request to the server to send the driver's log to somebody. */
export type SendqueueRow = DriversRow & {
  rowid: number
  /** 1: the server mails the log. 2: it hands on a file that the phone has made. 3: it makes the file itself. */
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
