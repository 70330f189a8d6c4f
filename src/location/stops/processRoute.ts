// Notes where and when the truck stood, whatever the office plans. Which halt was at which stop, `stays.ts` tells.

import { isInPolygon, isRadiusInPolygon } from '../../core/geometry.ts'
import { DAY_UNIX, MINUTE, SECOND } from '../../core/text/units.ts'
import type { Fix } from '../../platform/senses/position.ts'
import type { Visit } from '../../records/route/jobList.ts'
import { DOCK, HERE, METERS, milesApart, nearestStop } from './geofences.ts'
import type { StopRules } from './stopRules.ts'
import { endVisit, isHalt, REST, SOON, type Visits } from './visits.ts'

/** Metres a second at which a truck counts as standing. */
const STANDING = 2
/** Metres a second, 15 mph: faster than anybody moves about a customer's ground. */
const DRIVING_AWAY = 6.7
/** Metres. The truck has left a geofence when it is outside by more than this and the position's accuracy. */
const CLEARANCE = 25

/** The visits after this position: those that the truck has left end, and where it stands, a halt begins. */
export function processRoute(known: Visits, fix: Fix, rules: StopRules): Visits {
  const visits = endLeftVisits(rules.isAtWork ? begun(known, fix, rules) : known, fix, rules)
  const { at, lat, lon, speedMetersPerSecond: speed = 0, accuracyMeters: accuracy } = fix
  const { offDutySince = 0, isInOwnCar } = rules
  if (speed > STANDING) return visits
  const place = nearestStop(rules.stops, fix, rules.MAXIMUM_ARRIVAL_DISTANCE)?.JobID ?? 'elsewhere'
  const halt = { routeDay: rules.workDay, place, lat, lon } as const
  const last = visits.findLast(isHalt)
  if (last) {
    const { came, left } = last
    const miles = milesApart(last, fix)
    // He went off duty here, and has halted nowhere else with his truck: it has stood on while he had his lunch.
    const hasStoodOn = came < offDutySince && offDutySince <= left && at - left < REST
    if ((!left || hasStoodOn) && miles * METERS < DOCK + accuracy) {
      const anew = (changes: Partial<Visit>) => visits.with(visits.indexOf(last), { ...last, ...changes })
      // A truck that creeps up to the dock counts as standing. Its place is the dock.
      if (at - came < MINUTE) return anew(halt)
      return left ? anew({ left: 0 }) : visits
    }
    if (isInOwnCar && miles > HERE) return visits
  }
  return [
    ...visits.map((visit) => (isHalt(visit) ? endVisit(visit, at) : visit)).filter(isKept(at)),
    { ...halt, by: 'track', came: at, left: 0 },
  ]
}

/** The day's work begins where the truck is at its first position, once the work of the day before is over. */
function begun(visits: Visits, { at, lat, lon }: Fix, rules: StopRules): Visits {
  const { routeDay, workDay, began = at } = rules
  if (workDay < routeDay || visits.some((visit) => visit.place === 'start' && visit.routeDay === routeDay))
    return visits
  return [...visits, { routeDay, place: 'start', by: 'track', came: Math.min(began, at), left: 0, lat, lon }]
}

export function endLeftVisits(visits: Visits, fix: Fix, rules: StopRules): Visits {
  const seen = visits.map((visit) => (visit.left ? visit : visitAfter(visit, fix, rules)))
  return seen.every((visit, index) => visit === visits[index]) ? visits : seen
}

/**
 * An open visit after this position. It takes two positions in a row far from there to end one, as a single one may be stray, or one and hours
 * of silence: his phone has slept at home. Then the truck left when it rolled off.
 */
function visitAfter(visit: Visit, fix: Fix, rules: StopRules): Visit {
  const { at, lat, lon, speedMetersPerSecond: speed = 0, accuracyMeters: accuracy } = fix
  const { came, awaySince, isUnseen, rolledAt = at } = visit
  // The driver has said that he is at an address without a position.
  const miles = visit.lat ? milesApart(visit, fix) : 0
  // The truck may go far and fast on a large ground.
  const isOnGround = rules.stops.some(
    ({ Polygon }) =>
      isInPolygon(visit.lat, visit.lon, Polygon) &&
      isRadiusInPolygon(lat, lon, accuracy + CLEARANCE, Polygon),
  )
  const isAway = isUnseen
    ? at - came > 2 * MINUTE && miles > FARTHEST_OFF
    : !isOnGround &&
      (miles > rules.DISTANCE_FOR_DEPARTING2 ||
        (miles > rules.DISTANCE_FOR_DEPARTING && speed > DRIVING_AWAY))
  // The clock may have been set back since: a visit can't end before it began.
  if (awaySince && (isAway || at - awaySince >= REST))
    return { ...visit, came: Math.min(came, awaySince), left: awaySince, awaySince: undefined }
  // Who rolled into a hall may leave it an hour later. Miles off, he has been on his way since: a mile takes two minutes at most.
  const since = at - rolledAt < SOON + 2 * miles * MINUTE ? rolledAt : at
  if (isAway) return { ...visit, awaySince: since }
  if (isUnseen) return { ...visit, awaySince: undefined, isUnseen: undefined, lat, lon }
  const rolls = speed > STANDING ? since : undefined
  return awaySince || rolls !== visit.rolledAt ? { ...visit, awaySince: undefined, rolledAt: rolls } : visit
}

/**
 * Miles. Hardly an address is listed this far from its door. A truck that is first seen farther off, minutes after the driver
 * tapped "Arrive", has left since.
 */
const FARTHEST_OFF = 3

const KEPT_DAYS = 15

/** Old visits go, and the shortest halts. */
const isKept = (now: number) => (visit: Visit) =>
  now - visit.came < KEPT_DAYS * DAY_UNIX && !(isHalt(visit) && visit.left - visit.came < 45 * SECOND)
