import { HOUR } from '../../core/text/units.ts'
import { NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { isAtDoor, milesBetween } from './geofences.ts'
import type { StopRules } from './stopRules.ts'
import { isArrived, NOT_BEGUN, type Route, stopActive, stopComplete, stopReady } from './stopTimes.ts'
import { goesOn, isDoubtful, leftAt, placeOf, type Visits } from './visits.ts'

/**
 * The stops of a route day with the times of the driver's visits. Each visit goes to the first stop at its place that has none
 * yet. Call it anew when the office changes the plan: stops keep no times of their own.
 */
export function timesFrom(plan: Route, visits: Visits, now: number, rules: StopRules): Route {
  const route = plan.map((stop) => ({ ...stop, ...NOT_BEGUN }))
  const end = route[route.length - 1]
  let last: { visit: Visit; stop: RouteItem } | undefined
  let since = 0
  for (const visit of visitsOn(plan, visits, now)) {
    const { place, came } = visit
    const isSame = last?.visit.place === place && goesOn(last.visit, came)
    const stop = isSame ? last!.stop : route.find((stop) => placeOf(stop) === place && !stop.ItemArrive)
    if (!stop || place === 'end') {
      if (stopReady(end)) Object.assign(end, timesOfEnd(route, visit, since))
      continue
    }
    if (!isSame) {
      // Whoever arrives here has left the stop before. A stop without a place, like a break, ends nothing.
      const before = last?.stop
      const isPlace = stop.JobLocationBased !== NOT_LOCATION_BASED
      if (before && isPlace) Object.assign(before, leaving(Math.min(before.ItemDepart || came, came)))
      Object.assign(end, NOT_BEGUN)
      Object.assign(stop, arrival(visit, since))
    }
    Object.assign(stop, leaving(leftAt(visit, now)))
    since = Math.max(since, stop.ItemDepart)
    last = { visit, stop }
  }
  if (rules.isAgriculture) passNeighbours(route, rules)
  setOut(route, since, last?.stop)
  return route
}

/** A driver who leaves a place more than an hour before he is due there will come back. */
const EARLY = HOUR

/**
 * The visits that count for the day. A night may belong to two days: a driver who came to the hub at 23:00 and is due there
 * again at 6:00 has been there for both.
 */
function visitsOn(plan: Route, visits: Visits, now: number): Visits {
  const [{ routeDay }, first] = plan
  const isNights = (visit: Visit) =>
    visit.routeDay < routeDay &&
    visit.place === first.JobID &&
    (leftAt(visit, now) || now) > Math.max(routeDay, first.ScheduleDate - EARLY)
  const night = first && visits.findLast(isNights)
  const own = visits.filter((visit) => visit === night || visit.routeDay === routeDay)
  return own.filter((visit) => !isPassing(visit, own, plan))
}

/**
 * Whether a later visit shows that the driver hadn't come there yet. He was due at the mill once, and was there from 9:10 to 9:30. At
 * 8:00 he had only waited at a red light before its door, or tapped its "Arrive" while he stood at another stop.
 */
function isPassing(visit: Visit, visits: Visits, plan: Route): boolean {
  const stops = plan.filter(({ JobID }) => JobID === visit.place)
  const sure = visits.filter((other) => other.place === visit.place && !isDoubtful(other))
  const isLater = sure.some(({ came }) => came > visit.came && !goesOn(visit, came))
  const isSlip = visit.isOdd && stops.every((stop) => !isAtDoor(stop, visit))
  return isDoubtful(visit) && isLater && stops.length > 0 && (isSlip || sure.length >= stops.length)
}

const arrival = ({ place, came, lat, lon }: Visit, since: number): Partial<RouteItem> => ({
  ItemStart: since && place !== 'start' ? Math.min(since, came) : came,
  ItemArrive: came,
  ArriveLAT: lat,
  ArriveLONG: lon,
  ...(place === 'start' && { JobLat: lat, JobLon: lon, StartJobLAT: lat, StartJobLONG: lon }),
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

/** Two farms on the same ground are one stop: when the driver leaves the first, he is done with the second, too. */
function passNeighbours(route: Route, { DISTANCE_FOR_DEPARTING2 }: StopRules): void {
  for (const [index, stop] of route.entries()) {
    const { ItemDepart: at, JobID } = route[index - 1] ?? stop
    // The same farm twice in a row is no neighbour of itself: the driver will come back.
    if (!JobID || [0, JobID].includes(stop.JobID) || !at || !stopReady(stop)) continue
    if (milesBetween(route[index - 1], stop) <= DISTANCE_FOR_DEPARTING2)
      Object.assign(stop, { ItemStart: at, ItemArrive: at, ...leaving(at) })
  }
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
