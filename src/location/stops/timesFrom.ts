import { NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { isAtDoor } from './geofences.ts'
import { giveStays } from './stays.ts'
import type { StopRules } from './stopRules.ts'
import { isArrived, NOT_BEGUN, type Route, stopActive, stopComplete, stopReady } from './stopTimes.ts'
import { leftAt, type Visits } from './visits.ts'

/** The stops of a route day with the times of the driver's visits. Stops keep no times of their own. */
export function timesFrom(plan: Route, visits: Visits, now: number, rules: StopRules): Route {
  const route = plan.map((stop) => ({ ...stop, ...NOT_BEGUN }))
  const own = visits.filter(({ routeDay }) => routeDay === rules.routeDay)
  const begin = route[0]
  const start = own.find(({ place }) => place === 'start')
  if (begin?.JobID === 0 && start) {
    const { lat, lon } = start
    const place = { JobLat: lat, JobLon: lon, StartJobLAT: lat, StartJobLONG: lon }
    Object.assign(begin, arrival(start, 0), leaving(leftAt(start, now)), place)
  }
  let since = begin?.ItemDepart ?? 0
  let last: RouteItem | undefined
  for (const { stop, stay } of giveStays(route, visits, now, rules)) {
    // Whoever arrives here has left the stop before. A stop without a place, like a break, ends nothing.
    const isNext = last && last.ItemArrive < stay.came && stop.JobLocationBased !== NOT_LOCATION_BASED
    if (last && isNext) Object.assign(last, leaving(Math.min(last.ItemDepart || stay.came, stay.came)))
    Object.assign(stop, arrival(stay, since), leaving(leftAt(stay, now)))
    since = Math.max(since, stop.ItemDepart)
    last = stop
  }
  const end = route.at(-1)
  for (const visit of own)
    if (
      end &&
      stopReady(end) &&
      (visit.place === 'end' || (last?.ItemDepart && visit.came >= last.ItemDepart))
    )
      Object.assign(end, timesOfEnd(route, visit, since))
  setOut(route, since, last)
  return route
}

const arrival = ({ came, lat, lon }: Visit, since: number): Partial<RouteItem> => ({
  ItemStart: since ? Math.min(since, came) : came,
  ItemArrive: came,
  ArriveLAT: lat,
  ArriveLONG: lon,
})
const leaving = (at: number) => ({ ItemDepart: at, ItemEnd: at })

/** The route ends at the place of its last item, once that is due or all stops are done. Before, the driver may only pass by. */
function timesOfEnd(route: Route, visit: Visit, since: number): Partial<RouteItem> {
  const { place, came, left } = visit
  const end = route[route.length - 1]
  if (place !== 'end' && !(isAtDoor(end, visit) && route.slice(1, -1).some(stopComplete))) return {}
  const isOver = place === 'end' || came > end.ScheduleDate || route.slice(0, -1).every(stopComplete)
  if (!isOver && left && left <= end.ScheduleDate) return {}
  return { ...arrival(visit, since), ...leaving(isOver ? came : left) }
}

/**
 * Notes to which stop the driver is on his way: the one where he last tapped "On my way" since he arrived at the `last` one.
 * If there is none, he sets out to the stop after the `last` one when he leaves that (`since`).
 */
function setOut(route: Route, since: number, last: RouteItem | undefined): void {
  const ahead = route.filter(stopActive)
  const saidAt = Math.max(last?.ItemArrive ?? 0, ...ahead.map(({ saidStart = 0 }) => saidStart))
  const chosen = ahead.find(({ saidStart }) => saidStart === saidAt)
  const behind = last ? route.indexOf(last) : 0
  const next = ahead.find((stop) => route.indexOf(stop) > behind) ?? ahead[0]
  if (chosen) chosen.ItemStart = Math.max(saidAt, since)
  else if (next && !(since && route.some(isArrived))) next.ItemStart = since
}
