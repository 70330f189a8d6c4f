import { db } from '../../../config/db.ts'
import { holdOf } from '../../../core/testing/holdOf.ts'
import { HOUR, MINUTE, SECOND } from '../../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../core/time/clock.ts'
import { wait } from '../../../core/time/timers.ts'
import { setVisits } from '../../../location/stops/routeDay.ts'
import { getPtsForDate } from '../../../location/track/pointList.ts'
import { pointOf } from '../../../location/track/trackPoints.ts'
import { CERTIFIED, ON_DUTY } from '../../../records/log/elogRow.ts'
import { type GpsPoint, setGpsPoints } from '../../../records/route/gpsList.ts'
import { jobList, type RouteItem } from '../../../records/route/jobList.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { setRouteDays } from '../../route/dayLists.ts'
import { emptyRouteDay, routeItem } from '../../route/routeItem.ts'
import { replayDay } from '../replay.ts'

const STOPS = 20
const POINTS = 720
/** Of latitude, from one stop to the next: some 11 km. */
const APART = 0.1
const FENCE_CORNERS = 24

const DAYS = Array.from({ length: 15 }, (_, index) => dayDelta(todayMidnight(), index - 14))
/** Each day he drives up another road. */
const lonOn = (day: number) => -94 + DAYS.indexOf(day) * APART

/** Two weeks and today, each with 20 stops and a point every two minutes. */
export async function timeOfReplay(): Promise<{ heldMs: number; idleMs: number; ms: number }> {
  // The sign-in's own work would count for it, and its list of stops replace this one.
  await wait(10 * SECOND)
  Object.assign(routeData, { RouteID: 1 })
  // A certified day keeps its stop times.
  await db.write('DELETE FROM elog WHERE status = ?', [CERTIFIED])
  // He has been at work with this phone all the time. Else it may have lain elsewhere than his truck.
  await db.write('UPDATE elog SET status = ? WHERE status < ?', [ON_DUTY, ON_DUTY])
  setVisits([])
  await getPtsForDate(todayMidnight(), { force: true })
  setRouteDays(DAYS.flatMap(routeOn))
  setGpsPoints(DAYS.flatMap(trackOn))

  const begin = performance.now()
  const heldMs = await holdOf(async () => {
    for (const day of DAYS) await replayDay(day)
  })
  const done = jobList.joblistAll.filter(({ ItemDepart, JobID }) => JobID > 0 && ItemDepart > 0)
  if (done.length < DAYS.length * (STOPS - 1)) throw new Error(`Only ${done.length} stops were left`)
  const ms = performance.now() - begin
  return { heldMs, ms, idleMs: await holdOf(() => wait(ms)) }
}

function routeOn(day: number): RouteItem[] {
  const [start, end] = emptyRouteDay(day, [0, 23], 1)
  const stops = Array.from({ length: STOPS }, (_, index) => {
    const [JobLat, JobLon] = [35 + (index + 1) * APART, lonOn(day)]
    return routeItem({
      RouteID: 1,
      RouteDetailID: Math.floor(day / HOUR) * 100 + index,
      JobID: index + 1,
      JobName: `Customer ${index + 1}`,
      ScheduleDate: day + (index + 1) * HOUR,
      JobLocationBased: 0,
      JobLat,
      JobLon,
      Polygon: index % 2 === 0 ? fenceAround(JobLat, JobLon) : [],
    })
  })
  return [start, ...stops, end]
}

const fenceAround = (lat: number, lon: number) =>
  Array.from({ length: FENCE_CORNERS }, (_, corner) => {
    const angle = (2 * Math.PI * corner) / FENCE_CORNERS
    return `${lat + 0.002 * Math.cos(angle)},${lon + 0.002 * Math.sin(angle)}`
  })

/** He drives to the next stop in 18 minutes, and stands as long. */
function trackOn(day: number): GpsPoint[] {
  const legs = POINTS / (STOPS + 1)
  const lon = lonOn(day)
  return Array.from({ length: POINTS }, (_, index) => {
    const leg = Math.floor(index / legs)
    const share = Math.min(1, (2 * (index - leg * legs)) / legs)
    const speed = share < 1 ? '25' : '0'
    const row = { lat: 35 + (leg + share) * APART, lon, speed, accuracy: '6', bearing: '0', src: 'A' }
    return pointOf({ ts: day + index * 2 * MINUTE + 1, row })
  })
}
