/** Driving without a driver, as older versions stored it. */
export type UnassigneddrivingRow = {
  rowid: number
  peopleid: number
  starttime: number
  endtime: number
  totaltime: number
  startdist: number | null
  enddist: number | null
  totaldist: number | null
  startodometer: number | null
  endodometer: number | null
  vin: string | null
  lat: number | null
  lon: number | null
  city: string | null
  state: string | null
  assignedstarttime: number
  avgspeed: number
}
