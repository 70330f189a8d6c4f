import { NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import type { Given } from './candidates.ts'
import { isAtDoor } from './geofences.ts'
import { giveStays } from './stays.ts'
import type { StopRules } from './stopRules.ts'
import { isArrived, NOT_BEGUN, type Route, stopActive, stopComplete, stopReady } from './stopTimes.ts'
import { isHalt, leftAt, type Visits } from './visits.ts'

/** The stops of a route day with the times of the driver's visits. Stops keep no times of their own. */
export function timesFrom(plan: Route, visits: Visits, now: number, rules: StopRules): Route {
  const route = plan.map((stop) => ({ ...stop, ...NOT_BEGUN }))
  const given = giveStays(route, visits, now, rules)
  for (const day of new Set(plan.map(({ routeDay }) => routeDay)))
    timeDay(
      route.filter(({ routeDay }) => routeDay === day),
      given.filter(({ stop }) => stop.routeDay === day),
      visits.filter(({ routeDay }) => routeDay === day),
      now,
    )
  return route
}

function timeDay(route: Route, given: Given[], own: Visits, now: number): void {
  const start = own.find(({ place }) => place === 'start')
  if (start && route[0]?.JobID === 0) {
    const { lat, lon } = start
    const place = { JobLat: lat, JobLon: lon, StartJobLAT: lat, StartJobLONG: lon }
    Object.assign(route[0], arrival(start, 0), leaving(leftAt(start, now)), place)
  }
  let last: RouteItem | undefined
  for (const { stop, stay } of given) {
    const isPlace = stop.JobLocationBased !== NOT_LOCATION_BASED
    // Whoever arrives here has left the stop before. A stop without a place, like a break, ends nothing, nor does it begin before it is due.
    if (last && last.ItemArrive < stay.came && isPlace)
      Object.assign(last, leaving(Math.min(last.ItemDepart || stay.came, stay.came)))
    const came = isPlace || !isHalt(stay) ? stay.came : Math.max(stay.came, stop.ScheduleDate)
    Object.assign(stop, arrival({ ...stay, came }, lastLeft(route)), leaving(leftAt(stay, now)))
    last = stop
  }
  endRoute(route, own)
  setOut(route, last)
}

const lastLeft = (route: Route) => Math.max(0, ...route.map(({ ItemDepart }) => ItemDepart))

const arrival = ({ came, lat, lon }: Visit, since: number): Partial<RouteItem> => ({
  ItemStart: Math.min(since || came, came),
  ItemArrive: came,
  ArriveLAT: lat,
  ArriveLONG: lon,
})
const leaving = (at: number) => ({ ItemDepart: at, ItemEnd: at })

/** The route ends when the driver clocks out, or comes to the place of its last item after the last stop. */
function endRoute(route: Route, own: Visits): void {
  const end = route[route.length - 1]
  const isDone = route.slice(0, -1).every(stopComplete)
  // Who has clocked out before, and worked on, ends it only now.
  const clockedOut = own.findLast(({ place }) => place === 'end')
  const visit = own.find(
    (visit) => visit === clockedOut || (isDone && visit.came >= lastLeft(route) && isAtDoor(end, visit)),
  )
  if (!visit || !stopReady(end)) return
  Object.assign(end, arrival(visit, lastLeft(route)), leaving(visit.came))
}

/**
 * Notes to which stop the driver is on his way: the one where he last tapped "On my way" since his last arrival. If there is none, he
 * sets out to the stop after the `last` one when he leaves that.
 */
function setOut(route: Route, last: RouteItem | undefined): void {
  const ahead = [...route.slice(route.indexOf(last!) + 1), ...route].filter(stopActive)
  const since = lastLeft(route)
  const saidAt = Math.max(...route.map(({ ItemArrive, saidStart = 0 }) => ItemArrive || saidStart))
  const chosen = ahead.find(({ saidStart }) => saidStart === saidAt)
  if (chosen) chosen.ItemStart = Math.max(saidAt, since)
  else if (ahead[0] && !route.some(isArrived)) ahead[0].ItemStart = since
}
