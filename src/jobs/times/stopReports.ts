// The driver says himself that he is on his way to a stop, there, or gone. Stops are named by id: the list may change meanwhile.

import { getLastLAT, getLastLON } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SET_DEPART, SET_TRAVEL } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import type { Tried } from '../../platform/tried.ts'
import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { type Reply, type RequestFailure, request } from '../../server/request.ts'
import { mergeRouteTimes } from './mergeRouteTimes.ts'
import { sendArrival } from './sendArrival.ts'

const TRY_AGAIN = 'Make sure you have a data connections and try again.'

export async function setTravel(routeDetailID: number): Promise<void> {
  await report(routeDetailID, 'Travel To', (stop) => request(SET_TRAVEL, scheduleOf(stop)))
  void storeJobState()
}

export async function setArrival(routeDetailID: number): Promise<void> {
  await takeFreshPosition('Setting Arrival Location')
  await report(routeDetailID, 'Arrival', ({ JobID: jobID, JobName: jobName, RouteID: routeID }) =>
    sendArrival({ id: 0, jobID, jobName, at: Date.now(), routeID, routeDetailID }),
  )
}

export async function setDepart(routeDetailID: number): Promise<void> {
  await takeFreshPosition('Setting Depart for Location')
  await sendDepart(routeDetailID)
}

export const sendDepart = (routeDetailID: number): Promise<void> =>
  report(routeDetailID, 'Departure', (stop) =>
    request(SET_DEPART, { ...scheduleOf(stop), JOBID: stop.JobID, LAT: getLastLAT(), LON: getLastLON() }),
  )

const scheduleOf = ({ ScheduleID, RouteDetailID }: RouteItem) => ({
  SCHEDULEID: ScheduleID,
  ROUTEID: routeData.RouteID,
  ROUTEDETAILID: RouteDetailID,
})

async function report(
  id: number,
  what: string,
  send: (stop: RouteItem) => Promise<Tried<Reply, RequestFailure>>,
): Promise<void> {
  const stop = stopOf(id)
  if (!stop) return
  const reply = await send(stop)
  if (reply.ok) {
    mergeRouteTimes(reply.value, id)
    return
  }
  deviceLog(`[js] Failed to set ${what} Server ${reply.detail ?? reply.why}`)
  showToast(`Failed to set ${what}. ${TRY_AGAIN}`, 'long', 'center')
}

/** Where the phone can't tell, its last position goes with the report. */
async function takeFreshPosition(message: string): Promise<void> {
  modalShowTry(message)
  try {
    await getBackgroundPoint()
    // The new position reaches the track before the report sets off.
    await wait(1.5 * SECOND)
  } finally {
    modalHideTry()
  }
}
