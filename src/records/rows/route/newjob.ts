import type { DriversRow } from '../driversRow.ts'

/** A location, made on the phone, on its way to the server. */
export type NewjobRow = DriversRow & {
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
}
