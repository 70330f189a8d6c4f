// The driver taps that he is on his way to a stop, has arrived, or has left. Stops are named by id, as the list may change meanwhile.

import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SET_DEPART, SET_TRAVEL } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { modalDisplay } from '../../core/screen/prompts/busy.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight, wholeSeconds } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import type { Place } from '../../location/stops/geofences.ts'
import { knownVisits, routeOf, setVisits } from '../../location/stops/routeDay.ts'
import { sayArrival, sayDeparture, takeBack, type Visits } from '../../location/stops/visits.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { turns } from '../../platform/turns.ts'
import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { request } from '../../server/request.ts'
import { noteOwn } from './carriersTimes.ts'
import { mergeRouteTimes } from './mergeRouteTimes.ts'
import { tellSurely, uploadPastRouteTimes } from './pastRouteTimes.ts'
import { sendArrival } from './sendArrival.ts'

export async function setTravel(routeDetailID: number): Promise<void> {
  const reply = await report(routeDetailID, 'Travel To', (stop) => request(SET_TRAVEL, scheduleOf(stop)))
  if (reply?.ok) mergeRouteTimes(reply.value, routeDetailID)
  else if (reply)
    showToast(
      'Failed to set Travel To. Make sure you have a data connections and try again.',
      'long',
      'center',
    )
  void storeJobState()
}

export async function setArrival(routeDetailID: number): Promise<void> {
  const located = locate('Setting Arrival Location')
  const at = says(routeDetailID, sayArrival)
  const send = ({ JobID: jobID, JobName: jobName, RouteID: routeID }: RouteItem) =>
    sendArrival({ id: 0, jobID, jobName, at, routeID, routeDetailID })
  await report(routeDetailID, 'Arrival', send, [located, storeJobState('forced')])
}

export async function setDepart(routeDetailID: number): Promise<void> {
  await sendDepart(routeDetailID, locate('Setting Depart for Location'))
}

/** `located`: the report waits for this, as it tells where the driver is. */
export async function sendDepart(routeDetailID: number, located?: Promise<void>): Promise<void> {
  says(routeDetailID, sayDeparture)
  const send = (stop: RouteItem) =>
    request(SET_DEPART, {
      ...scheduleOf(stop),
      JOBID: stop.JobID,
      LAT: lastPosition.lat,
      LON: lastPosition.lon,
    })
  await report(routeDetailID, 'Departure', send, [located, storeJobState('forced')])
}

/** After midnight, the driver may still work on yesterday's route: then the report names that one. */
const scheduleOf = ({ ScheduleID, RouteID, RouteDetailID, routeDay }: RouteItem) => ({
  SCHEDULEID: ScheduleID,
  ROUTEID: routeDay < todayMidnight() ? RouteID : routeData.RouteID,
  ROUTEDETAILID: RouteDetailID,
})

/** How long the phone looks for a position. An older one may lie miles back on the road. */
const LONGEST_SEARCH = 30 * SECOND

type ChangeOfVisits = (visits: Visits, stop: RouteItem, at: number, place?: Place) => Visits

/**
 * Notes at once what the driver says of a stop, and gives the time. If the report doesn't reach the carrier, it still gets the stop's
 * times with those of the route, every five minutes.
 */
function says(id: number, change: ChangeOfVisits): number {
  const at = wholeSeconds(Date.now())
  const stop = stopOf(id)
  const isHere = timeSince(lastPosition.at) < LONGEST_SEARCH
  const place = isHere ? { lat: lastPosition.lat, lon: lastPosition.lon } : undefined
  noteOwn(id)
  if (stop) setVisits(change(knownVisits(), stop, at, place))
  return at
}

/** The driver takes back what he last said of the stop: he had tapped on the wrong line, or too early. */
export async function undo(routeDetailID: number): Promise<void> {
  says(routeDetailID, takeBack)
  // Kept until the carrier has it. Else a restart before that would bring the carrier's false time back.
  await tellSurely(routeOf(stopOf(routeDetailID)?.routeDay ?? 0))
  await storeJobState('forced')
  await inTurn(uploadPastRouteTimes)
}

/** Reports go out one after the other. "Arrive" may still wait for a position when the driver taps "Depart" or takes it back. */
const inTurn = turns()

type Send = (stop: RouteItem) => ReturnType<typeof request>

async function report(id: number, what: string, send: Send, before: unknown[] = []) {
  const reply = await inTurn(async () => {
    await Promise.all(before)
    const stop = stopOf(id)
    return stop && send(stop)
  })
  if (reply && !reply.ok) deviceLog(`[js] Failed to set ${what} Server ${reply.detail ?? reply.why}`)
  return reply
}

/** Looks for a fresh position, which goes with the report. Without one, the last position does. */
async function locate(message: string): Promise<void> {
  // In a hall without satellites, the phone looks for half a minute. The driver gets his screen back before.
  modalDisplay(message, 3 * SECOND)
  await getBackgroundPoint()
  // Time for the new position to reach the track before the report goes out.
  await wait(1.5 * SECOND)
}
