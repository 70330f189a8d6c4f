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
  /** Null until another driver takes the phone: then it says whose it is. */
  peopleid: number | null
}
