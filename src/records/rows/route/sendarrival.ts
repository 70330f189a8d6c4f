/** An arrival, entered by hand, on its way to the server. */
export type SendarrivalRow = {
  id: number
  peopleid: number
  jobid: number
  arrivaltime: number
  jobname: string
  lat: string
  lon: string
  routeid: number
  /** Spelled so. */
  routdetailid: number
}
