import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { GET_ROUTE_TIMES, SET_ROUTE_TIMES } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { isArrived } from '../../location/stops/stopTimes.ts'
import { joblist, type RouteItem } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { checkForInvoiceFile } from '../../server/files/documents.ts'
import { request } from '../../server/request.ts'
import { noteTold, timeLine } from './carriersTimes.ts'
import { mergeRouteTimes } from './mergeRouteTimes.ts'

const last = record(() => ({ lastSetRouteTime: 0 }))

/**
 * Tells the carrier the stop times of a log day. Today's go out every half a minute at most. They replace no newer ones of the driver's
 * other phone: since he signed in there, the carrier refuses this phone's key.
 */
export async function sendRouteTimes(stops: readonly RouteItem[]): Promise<void> {
  if (stops.length === 0) return
  if (stops[0].routeDay === todayMidnight()) {
    if (timeSince(last.lastSetRouteTime) < 30 * SECOND) return
    last.lastSetRouteTime = Date.now()
  }
  const TIMELIST = stops.map(timeLine)
  const reply = await request(SET_ROUTE_TIMES, { TIMELIST })
  if (reply.ok) noteTold(TIMELIST)
  deviceLog(
    reply.ok
      ? 'Route times from Server success'
      : `[js] Failed SET route times to Server ${reply.detail ?? reply.why}`,
  )
}

/** Asks the carrier for the stop times of today's route, and fetches the papers of the stop where the driver is. */
export async function fetchRouteTimes(): Promise<void> {
  if (build.agriculture || build.liteVer || joblist().length === 0) return
  const reply = await request(GET_ROUTE_TIMES, {
    ROUTEID: routeData.RouteID,
    RETURNTYPE: 'NOTNULL',
    LT: null,
  })
  if (!reply.ok) {
    deviceLog(`[js] Failed get route times from Server ${reply.detail ?? reply.why}`)
    return
  }
  if (!Array.isArray(reply.value.JOBS)) return
  if (mergeRouteTimes(reply.value)) void storeJobState()
  for (const paper of joblist()
    .filter(isArrived)
    .flatMap(({ documents }) => documents))
    void checkForInvoiceFile(paper)
}
