// Keeps the list of visits up to date with one position after the other, live or from the replay of a day.

import { DAY_UNIX, HOUR, MINUTE } from '../../core/text/units.ts'
import { NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import {
  DOOR,
  DRIVING_AWAY,
  fencedStopAt,
  isAtDoor,
  isDeparting,
  isInRange,
  milesApart,
} from './geofences.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { isInTravel, type Route, stopReady } from './stopTimes.ts'
import { timesFrom } from './timesFrom.ts'
import { goesOn, isDoubtful, placeOf, type Visits } from './visits.ts'

/** Metres a second at which a truck counts as standing. */
const STANDING = 2

/** `days`: the stops that the driver can reach or leave, with their present times. */
type Ground = StopRules & { days: Route[] }

/** The visits after this position: those that the truck has left end, and where it stands, one begins. */
export function processRoute(known: Visits, sample: Sample, ground: Ground): Visits {
  const { canArrive, routeDay } = ground
  const visits = canArrive ? begun(known, sample, ground) : known
  const here = visits.findLast(holds(sample.at))
  const entered = here && enteredFrom(here, sample, ground)
  const seen = endLeftVisits(visits, sample, ground, entered)
  if ((sample.speed > STANDING && !entered) || seen.some(holds(sample.at))) return seen
  const stop = canArrive ? (entered ?? standsAt(seen, sample, ground)) : undefined
  return halt(seen, sample, stop, routeDay)
}

/** Ends the visits that the truck has left. `entered`: the stop into whose geofence it has just rolled from the last one. */
export function endLeftVisits(visits: Visits, sample: Sample, ground: Ground, entered?: RouteItem): Visits {
  const seen = visits.map((visit) => (visit.left ? visit : visitAfter(visit, sample, ground, entered)))
  return seen.every((visit, index) => visit === visits[index]) ? visits : seen
}

/** Whether the visit still goes on at a known place. The truck can't arrive anywhere else meanwhile. */
export const holds =
  (at: number) =>
  ({ place, left, saidLeft = Infinity }: Visit) =>
    place !== 'elsewhere' && !left && saidLeft > at

/** The day's route begins where the truck is at its first position. */
function begun(visits: Visits, sample: Sample, { routeDay, isAgriculture }: StopRules): Visits {
  if (visits.some((visit) => visit.place === 'start' && visit.routeDay === routeDay)) return visits
  const { at, lat, lon } = sample
  // A farm driver's start is over at once, so that he can arrive at a farm right there.
  const left = isAgriculture ? at : 0
  return [...visits, { routeDay, place: 'start', by: 'track', came: at, left, lat, lon }]
}

function stopOf({ days }: Ground, { place, routeDay }: Visit): RouteItem | undefined {
  const stops = days.flat().filter(({ JobID }) => JobID === place)
  return stops.find((stop) => stop.routeDay === routeDay) ?? stops[0]
}

/** An open visit after this position. It takes two positions in a row to end one: a single one may be stray. */
function visitAfter(visit: Visit, sample: Sample, ground: Ground, entered?: RouteItem): Visit {
  const { by, came, awaySince, isUnseen } = visit
  const { at, lat, lon } = sample
  const isGone = at - came > 2 * MINUTE && milesApart(visit, sample) > FARTHEST_OFF
  const stop = stopOf(ground, visit)
  // The driver tapped "Arrive" at a red light before the gate. Now he stands at the door: that is the place of the visit.
  const isAtLast =
    by === 'driver' && stop && !isAtDoor(stop, visit) && isAtDoor(stop, sample) && sample.speed <= STANDING
  const isAway = isUnseen ? isGone : isDeparting(visit, stop, sample, ground)
  if (entered || (isAway && !isAtLast))
    // The clock may have been set back since: a visit can't end before it began.
    return awaySince
      ? { ...visit, came: Math.min(came, awaySince), left: awaySince, awaySince: undefined }
      : { ...visit, awaySince: at }
  if (isUnseen || isAtLast) {
    const isOdd = visit.isOdd && !(stop && isAtDoor(stop, sample))
    return { ...visit, awaySince: undefined, isUnseen: undefined, isOdd, lat, lon }
  }
  return awaySince ? { ...visit, awaySince: undefined } : visit
}

/**
 * Miles. Hardly an address is listed this far from its door. A truck that is first seen farther off, minutes after the driver
 * tapped "Arrive", has left since.
 */
const FARTHEST_OFF = 3

/** The stop next door, if the truck has rolled from the visit's stop into its geofence. */
function enteredFrom(visit: Visit, sample: Sample, ground: Ground): RouteItem | undefined {
  const stop = stopOf(ground, visit)
  const isExact = sample.accuracy < ground.MAXIMUM_ACCURACY_TO_LEAVE_POLYGON
  if (!isExact || sample.speed > DRIVING_AWAY || !stop || stop.JobLocationBased === NOT_LOCATION_BASED) return
  return fencedStopAt(ground.days.flat(), sample, stop.JobID)
}

/** The stop at which a truck that stands here has arrived. */
function standsAt(visits: Visits, sample: Sample, ground: Ground): RouteItem | undefined {
  const near = ground.days.flatMap((route) => {
    const travelled = route.find(isInTravel)
    return route.filter(
      (stop) =>
        stop.JobID !== 0 &&
        (!ground.isAgriculture || stop === travelled || isAtDoor(stop, sample)) &&
        isInRange(route, stop, sample, ground),
    )
  })
  const hasVisit = (stop: RouteItem, isSuch: (visit: Visit) => boolean | undefined) =>
    visits.some((visit) => visit.place === stop.JobID && visit.routeDay === stop.routeDay && isSuch(visit))
  const stop =
    near.find((stop) => hasVisit(stop, (visit) => goesOn(visit, sample.at))) ??
    near.find(stopReady) ??
    near.findLast((stop) => hasVisit(stop, isDoubtful))
  // A stop without a place, like a break, doesn't begin before it is due.
  const waits = stop?.JobLocationBased === NOT_LOCATION_BASED && sample.at < stop.ScheduleDate
  return waits ? undefined : stop
}

const KEPT_DAYS = 15

/** The truck stands, at this `stop` or at none. */
function halt(visits: Visits, { at, lat, lon }: Sample, stop: RouteItem | undefined, today: number): Visits {
  const place = stop?.JobID ?? 'elsewhere'
  const open = visits.filter(({ left }) => !left)
  // A visit is still open: the driver has tapped "Depart" and not rolled yet, or has moved to where no stop is.
  if (open.length > 0 && (!stop || open.some((visit) => visit.place === place))) return visits
  const routeDay = stop?.routeDay ?? today
  return begin(visits, { routeDay, place, by: 'track', came: at, left: 0, lat, lon })
}

export const begin = (visits: Visits, visit: Visit): Visits => [
  ...visits.map((other) => (other.left ? other : { ...other, left: visit.came })).filter(isKept(visit.came)),
  visit,
]

/** Old visits go, and red lights: halts of less than a minute at no stop. */
const isKept =
  (now: number) =>
  ({ place, came, left }: Visit) =>
    now - came < KEPT_DAYS * DAY_UNIX && (place !== 'elsewhere' || left - came >= MINUTE)

/**
 * Whether a halt at no stop may have been at this one, which the office has entered since. A driver who had breakfast beside a
 * customer at 7:00, and is due there at 15:00, hasn't been at that stop yet.
 */
export const isMeant = ({ left }: Visit, stop: RouteItem) => !left || left > stop.ScheduleDate - 6 * HOUR

/**
 * Gives halts at no stop to stops that the office has entered since. `isUnfinished`: the driver has worked on this day over midnight,
 * so halts of the next one may be at its stops, too.
 */
export const named = (visits: Visits, route: Route, rules: StopRules, isUnfinished = false): Visits =>
  visits.reduce((known, visit, index) => {
    const { place, came: at, lat, lon } = visit
    const { routeDay } = rules
    const isLate = isUnfinished && place === 'elsewhere' && visit.routeDay > routeDay
    const isOfDay = (isLate || visit.routeDay === routeDay) && at >= (route[0].ItemArrive || Infinity)
    if (!isOfDay || route.some((stop) => placeOf(stop) === place)) return known
    const sample = { at, lat, lon, speed: 0, accuracy: 0 }
    const days = [timesFrom(route, known, at, rules)]
    const stop = standsAt([], sample, { ...rules, MAXIMUM_ARRIVAL_DISTANCE: DOOR, days })
    return stop && isMeant(visit, stop) ? known.with(index, { ...visit, routeDay, place: stop.JobID }) : known
  }, visits)
