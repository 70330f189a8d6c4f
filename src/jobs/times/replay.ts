import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { nearestPoint, placesOfWork } from '../../hos/track.ts'
import { isTruckLeftOffDuty } from '../../location/aboard.ts'
import { tellLeftRadius } from '../../location/radius/leftRadius.ts'
import { replayRadius, replayRoute } from '../../location/stops/replayRoute.ts'
import { changeRoute, knownVisits, routeOf, setVisits } from '../../location/stops/routeDay.ts'
import { stopRules } from '../../location/stops/stopRules.ts'
import type { Route } from '../../location/stops/stopTimes.ts'
import { isHalt } from '../../location/stops/visits.ts'
import { noticeYard } from '../../location/stops/yard.ts'
import { readTrack } from '../../location/track/pointList.ts'
import { pointOf } from '../../location/track/trackPoints.ts'
import { motion } from '../../records/engine/motion.ts'
import { DRIVING, SLEEPER } from '../../records/log/elogRow.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { sendRouteTimes } from './routeTimes.ts'

/**
 * Works the stop times of a log day out anew from the position track. A certified day keeps its times, and so does a day without a
 * track. Of a day whose stops the phone no longer holds, nobody asks when the truck stood where. `send`: the carrier is told the result.
 */
export async function replayDay(day: number, options: { send?: boolean } = {}): Promise<void> {
  if (routeOf(day).length === 0 || (await checkElogLock(day))) return
  const stored = await readTrack(day)
  if (!stored) return
  const track = day === todayMidnight() ? [...stored, ...presentPoint(stored)] : stored
  if (!track.some(({ ts }) => day < ts && ts < dayDelta(day, 1))) return
  // The short-haul radius is one of work. In the berth, or off duty, he may be at home.
  const duties = (await readDay(day)).filter(isDutyRow)
  const working = placesOfWork(track, duties, DRIVING)
  deviceLog('ProcessRoute: Start')
  const recorded = knownVisits()
  const rules = stopRules(day)
  // The list begins anew with each sign-in. Before that he may have worked with another phone, and this one lain elsewhere.
  const since = recorded.find(isHalt)?.came ?? 0
  const own = track.filter(({ ts }) => ts >= since)
  const ofTruck = isTruckLeftOffDuty() ? placesOfWork(own, duties, SLEEPER) : own
  const visits = replayRoute(recorded, own, rules, ofTruck)
  const isNews = setVisits(visits, day)
  const route = replayRadius(routeOf(day), working, rules)
  if (changeRoute(day, route) || isNews) void storeJobState()
  // A truck that stands sends no live positions, so this is how its yard is noticed.
  if (day === todayMidnight()) noticeYard()
  void noteRadius(day, route, track)
  if (options.send || build.agriculture) void sendRouteTimes(route)
}

/** The track may end two minutes ago. Without the latest position, a driver who has just left would be back at the stop. */
function presentPoint(track: GpsPoint[]): GpsPoint[] {
  const { at: ts, lat, lon, speedThere: speed, accuracyMeters: accuracy, bearing } = lastPosition
  if (ts <= (track.at(-1)?.ts ?? 0)) return []
  return [pointOf({ ts, row: { lat, lon, speed, accuracy, bearing, src: 'O' } })]
}

async function noteRadius(day: number, route: Route, track: GpsPoint[]): Promise<void> {
  const leftAt = route[1]?.outside100Nautical ?? 0
  const point = leftAt ? nearestPoint(track, leftAt) : undefined
  await tellLeftRadius(day, point && { at: leftAt, lat: point.lat, lon: point.lon })
}

const DAYS_BACK = 14

/** Replays today and the last two weeks, a day a second. If the carrier is told the results, that stops when the driver uses the app. */
export async function replayLastWeeks(options: { send?: boolean } = {}): Promise<void> {
  const today = todayMidnight()
  for (let back = 0; back <= DAYS_BACK; back++) {
    await wait(SECOND)
    await replayDay(dayDelta(today, -back), options)
    if (options.send && !isDue(motion.lastUserTap, 3 * MINUTE)) return
  }
}
