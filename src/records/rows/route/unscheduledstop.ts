/** A change of the route, made on the phone, on its way to the server. */
export type UnscheduledstopRow = {
  rowid: number
  jobid: number
  routeid: number
  stoptime: number
  lat: number | null
  lon: number | null
  fld1: string | number | null
  fld2: string | number | null
  fld3: string | number | null
  fld4: string | number | null
  fld5: string | number | null
  type: string | null
}
