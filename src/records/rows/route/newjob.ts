/** A location, made on the phone, on its way to the server. */
export type NewjobRow = {
  rowid: number
  jobid: number
  jobname: string
  lat: number
  lon: number
  address: string | null
  city: string | null
  state: string | null
  zip: string | null
  jobdescription: string | null
  commoditytype: string | null
  email: string | null
  /** The driver whose row it is. Null only in a row of an earlier version, until the app's start names the last driver there. */
  peopleid: number | null
}
