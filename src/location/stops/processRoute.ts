// Keeps the list of visits, by one position after the other. The live positions and the replay of a day both pass here.

import { DAY_UNIX, HOUR, MINUTE } from '../../core/text/units.ts'
import { NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import {
  DOOR,
  DRIVING_AWAY,
  FindLocationInPolygon,
  isAtDoor,
  isDeparting,
  isInRange,
  milesApart,
} from './geofences.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { isInTravel, type Route, stopReady } from './stopTimes.ts'
import { timesFrom } from './timesFrom.ts'
import { goesOn, PASSING, placeOf, type Visits } from './visits.ts'

/** Metres a second at which a truck counts as standing. */
const STANDING = 2

/** `days`: the stops that he can reach or leave, as they stand. */
type Ground = StopRules & { days: Route[] }

export function processRoute(known: Visits, sample: Sample, ground: Ground): Visits {
  const { canArrive, routeDay } = ground
  const visits = canArrive ? begun(known, sample, ground) : known
  const here = visits.findLast(holds(sample.at))
  const entered = here && enteredFrom(here, sample, ground)
  const seen = seeAway(visits, sample, ground, entered)
  if ((sample.speed > STANDING && !entered) || seen.some(holds(sample.at))) return seen
  const stop = canArrive ? (entered ?? standsAt(seen, sample, ground)) : undefined
  return halt(seen, sample, stop, routeDay)
}

/** Whoever is seen away from where he was, or has `entered` another stop, has left. */
export function seeAway(visits: Visits, sample: Sample, ground: Ground, entered?: RouteItem): Visits {
  const seen = visits.map((visit) => (visit.left ? visit : seenFrom(visit, sample, ground, entered)))
  return seen.every((visit, index) => visit === visits[index]) ? visits : seen
}

/** At a known place: nobody is at two of them. */
export const holds =
  (at: number) =>
  ({ place, left, saidLeft = Infinity }: Visit) =>
    place !== 'elsewhere' && !left && saidLeft > at

/** The day's route begins where its first position finds the truck. */
function begun(visits: Visits, sample: Sample, { routeDay, isAgriculture }: StopRules): Visits {
  if (visits.some((visit) => visit.place === 'start' && visit.routeDay === routeDay)) return visits
  const { at, lat, lon } = sample
  const left = isAgriculture ? at : 0
  return [...visits, { routeDay, place: 'start', by: 'track', came: at, left, lat, lon }]
}

function stopOf({ days }: Ground, { place, routeDay }: Visit): RouteItem | undefined {
  const stops = days.flat().filter(({ JobID }) => JobID === place)
  return stops.find((stop) => stop.routeDay === routeDay) ?? stops[0]
}

function seenFrom(visit: Visit, sample: Sample, ground: Ground, entered?: RouteItem): Visit {
  const { by, came, awaySince, lastSeen } = visit
  const { at, lat, lon } = sample
  const isFirst = by === 'driver' && !lastSeen
  const isGone = at - came > 2 * MINUTE && milesApart(visit, sample) > FARTHEST_OFF
  const isAway = isFirst ? isGone : isDeparting(visit, stopOf(ground, visit), sample, ground)
  if (entered || isAway)
    // The clock may have been set back meanwhile.
    return awaySince
      ? { ...visit, came: Math.min(came, awaySince), left: awaySince, awaySince: undefined }
      : { ...visit, awaySince: at }
  const seen = { ...visit, awaySince: undefined, lastSeen: at }
  if (isFirst) return { ...seen, lat, lon }
  return awaySince || at - (lastSeen ?? 0) >= 5 * MINUTE ? seen : visit
}

/** Miles. Hardly an address is listed farther off: who is first seen there, minutes after his word, has gone on since. */
const FARTHEST_OFF = 3

/** He rolls over to another stop, whose fence begins at the corner. */
function enteredFrom(visit: Visit, sample: Sample, ground: Ground): RouteItem | undefined {
  const stop = stopOf(ground, visit)
  const isExact = sample.accuracy < ground.MAXIMUM_ACCURACY_TO_LEAVE_POLYGON
  if (!isExact || sample.speed > DRIVING_AWAY || !stop || stop.JobLocationBased === NOT_LOCATION_BASED) return
  return FindLocationInPolygon(ground.days.flat(), sample, stop.JobID)
}

/** The stop where he has arrived who stands here. */
function standsAt(visits: Visits, sample: Sample, ground: Ground): RouteItem | undefined {
  const last = visits.findLast(({ place }) => typeof place === 'number')
  const again = last && goesOn(last, sample.at) ? stopOf(ground, last) : undefined
  if (again && isInRange(ground.days.flat(), again, sample, ground)) return again
  for (const route of ground.days) {
    const travelled = route.findIndex(isInTravel)
    const stop = route.find(
      (stop, index) =>
        stop.JobID !== 0 &&
        (!ground.isAgriculture || index === travelled || isAtDoor(stop, sample)) &&
        (stopReady(stop) || isPassed(stop)) &&
        isInRange(route, stop, sample, ground),
    )
    const waits = stop?.JobLocationBased === NOT_LOCATION_BASED && sample.at < stop.ScheduleDate
    if (stop) return waits ? undefined : stop
  }
}

/** He may still have to come there. */
const isPassed = ({ ItemArrive, ItemDepart }: RouteItem) =>
  ItemDepart > ItemArrive && ItemDepart - ItemArrive < PASSING

const KEPT_DAYS = 15

function halt(visits: Visits, { at, lat, lon }: Sample, stop: RouteItem | undefined, today: number): Visits {
  const place = stop?.JobID ?? 'elsewhere'
  const open = visits.filter(({ left }) => !left)
  // He has said that he has left, or there is no stop here: he still stands there.
  if (open.length > 0 && (!stop || open.some((visit) => visit.place === place))) return visits
  const routeDay = stop?.routeDay ?? today
  // "Arrive", tapped on the wrong line, shows when he really comes there.
  const others = visits.filter(
    (said) => !(said.isOdd && said.place === place && stop && !isAtDoor(stop, said)),
  )
  return begin(others, { routeDay, place, by: 'track', came: at, left: 0, lat, lon, lastSeen: at })
}

/** Where he stood until then, he has left. */
export const begin = (visits: Visits, visit: Visit): Visits => [
  ...visits.map((other) => (other.left ? other : { ...other, left: visit.came })).filter(isKept(visit.came)),
  visit,
]

/** A red light is no visit. */
const isKept =
  (now: number) =>
  ({ place, came, left }: Visit) =>
    now - came < KEPT_DAYS * DAY_UNIX && (place !== 'elsewhere' || left - came >= MINUTE)

/** Where he halted at no stop, the office may have entered one since. Who left long before he is due there comes back. */
export const named = (visits: Visits, route: Route, rules: StopRules): Visits =>
  visits.reduce((known, { routeDay, place, came: at, left, lat, lon }, index) => {
    const isOfDay = routeDay === rules.routeDay && at >= (route[0].ItemArrive || Infinity)
    if (!isOfDay || route.some((stop) => placeOf(stop) === place)) return known
    const sample = { at, lat, lon, speed: 0, accuracy: 0 }
    const days = [timesFrom(route, known, at, rules)]
    const stop = standsAt([], sample, { ...rules, MAXIMUM_ARRIVAL_DISTANCE: DOOR, days })
    const isMeant = stop && (!left || left > stop.ScheduleDate - 3 * HOUR)
    return isMeant ? known.with(index, { ...known[index], place: stop.JobID }) : known
  }, visits)
