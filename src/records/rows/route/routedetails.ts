/** A day's route and vehicle on their way to the server. */
export type RoutedetailsRow = {
  rowid: number
  routeid: number
  routeodstart: number | null
  routeodend: number | null
  routetractorid: number | null
  routetrailerid: number | null
  /** The past log day that the row also tells of, and as JSON what the driver added to that day. */
  fld1: number | null
  fld2: string | null
  fld3: string | number | null
  fld4: string | number | null
  fld5: string | number | null
  routedata: string | null
  vin: string | null
  modemsn: string | null
  distance: string | null
  modemaddress: string | null
  routecodriverid: string | null
  speedsource: string | null
  odometersource: string | null
  codrivername: string | null
  driverenteredvin: string | null
  trucknumber: string | null
  trucklicense: string | null
  editedodometer: string | null
  trailerlicense: string | null
  trailervin: string | null
  ltetrailernum: string | null
}
