import { SET_ARRIVAL } from '../../core/commands.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { request } from '../../server/request.ts'

/** An arrival as the carrier is told it. It also gets the phone's last position. */
export type Arrival = {
  /** The id of the row in `sendarrival`; 0 for an arrival that the driver tapped on the home page. */
  id: number
  jobID: number
  jobName: string
  /** Null removes an arrival that was entered by hand. */
  at: number | null
  routeID: number
  routeDetailID: number
}

export const sendArrival = ({ id, jobID, jobName, at, routeID, routeDetailID }: Arrival) =>
  request(SET_ARRIVAL, {
    ID: id,
    JOBID: jobID,
    JOBNAME: jobName,
    ARRIVAL_DATE: at,
    ROUTEID: routeID,
    ROUTEDETAILID: routeDetailID,
    LAT: lastPosition.lat,
    LON: lastPosition.lon,
  })
