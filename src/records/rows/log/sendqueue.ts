/** A request to the server to send the driver's log to somebody. */
export type SendqueueRow = {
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
  /** The driver whose row it is. Null only in a row of an earlier version, until the app's start names the last driver there. */
  peopleid: number | null
}
