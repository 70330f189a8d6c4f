import type { DriversRow } from '../driversRow.ts'

/** What was signed: the row's `sigtype`. */
export const ON_DELIVERY = '0'
export const ON_PHOTO = '1'
export const OF_LOG_DAY = '2'
export const OF_VEHICLE = '3'

/** A signature on its way to the server. */
export type SignatureRow = DriversRow & {
  rowid: number
  routedetailid: number | null
  timesigned: number
  signlat: number | null
  signlon: number | null
  /** Null for a delivery that nobody signed. */
  filepath: string | null
  jobcontact: string | null
  pictureid: string | number | null
  stopnotes: string | null
  checknum: string | null
  amountpaid: string | number | null
  status: string | number | null
  signed1: string | null
  signed2: string | null
  signed3: string | null
  signed4: string | null
  signed5: string | null
  fld1: string | number | null
  fld2: string | number | null
  fld3: string | number | null
  fld4: string | number | null
  fld5: string | number | null
  sigtype: string
  pictime: number | null
  sigx: number | null
  sigy: number | null
  rectime: number | null
}
