import { SET_ARRIVAL } from '../../core/commands.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { request } from '../../server/request.ts'

/** The carrier's copy of an arrival, where the driver is. */
export type Arrival = {
  /** Of the waiting row; 0 is none. */
  id: number
  jobID: number
  jobName: string
  /** Null takes an arrival back that was entered by hand. */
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
