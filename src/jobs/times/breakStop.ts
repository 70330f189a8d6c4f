/*
 * Records a break as a stop of the route. Its beginning queues a new stop and uploads it; its end
 * looks for that stop in the job list and reports the departure. No id is kept in between: the
 * job's name alone links the two.
 */
import { getJobIDFromName, sameText } from '../../config/lookups/names.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { joblist } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { NEW_STOP } from '../../records/rows/route/unscheduledstop.ts'
import { queueRouteChanges, type RouteChange } from '../made/changes/routeChanges.ts'
import { uploadRouteChanges } from '../made/upload/stopUpload.ts'
import { sendDepart } from './stopReports.ts'

const BREAK = '30 Minute Break'

/** Puts the driver's 30-minute break on today's route as a stop, if the carrier has a job of that name. */
export async function followBreak(turn: 'begins' | 'ends'): Promise<void> {
  if (turn === 'begins') return addBreak()
  // The first and last items are the day's start and end, not visits. Of two breaks on one day,
  // the earlier already has its departure, so the search from the back finds the open one. If none
  // is open, nothing is sent.
  const stop = joblist()
    .slice(1, -1)
    .findLast(({ JobName, ItemDepart }) => sameText(JobName, BREAK) && !ItemDepart)
  if (stop) await sendDepart(stop.RouteDetailID)
}

async function addBreak(): Promise<void> {
  const jobid = getJobIDFromName(BREAK)
  // Without such a job at the carrier there is nothing to plan, and the break leaves no stop.
  if (jobid <= 0) return
  const here = { lat: lastPosition.lat, lon: lastPosition.lon }
  const stop: RouteChange = {
    type: NEW_STOP,
    jobid,
    routeid: routeData.RouteID,
    stoptime: roundLastMin(Date.now()),
    ...here,
  }
  // Uploads only what the phone has stored in its queue.
  if (await queueRouteChanges([stop])) await uploadRouteChanges()
}
