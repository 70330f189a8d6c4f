/** A log that the server shall send on. */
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
  /** Null until another driver takes the phone: then it says whose it is. */
  peopleid: number | null
}
