// Gives the halts of a route day to its stops, all at once. Call it anew whenever a halt, a word or the plan has changed.
//
// A halt is at the stop with the nearest door. Halts in a row at one stop are one stay. Of the stays at a place, as many count as he is
// due there, in order, and the best ones: what he said himself; else the longer one, and the one nearer to the time when he was due.
//
// The mill is due at 9:00, the farm next door at 10:00:
//
//   halt at the mill's door    6:20-6:28    He is sent away until his appointment.
//   halt at the mill's door    8:10-9:20    The mill's visit: longer, and he was due.
//   halt at the farm's door    9:22-9:50    The farm's visit. Had he not moved, the mill's would be the farm's, too.
//   halt at the mill's door  12:00-12:30    His lunch: three hours late.
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { isAtDoor, milesApart, milesBetween, milesTo } from './geofences.ts'
import type { StopRules } from './stopRules.ts'
import type { Route } from './stopTimes.ts'
import { inOrder, isHalt, leftAt, SOON, type Visits } from './visits.ts'

/** `isOdd`: he said so at the door of another stop. */
type Placed = Visit & { isOdd: boolean }
export type Given = { stop: RouteItem; stay: Placed }

export function giveStays(route: Route, visits: Visits, now: number, rules: StopRules): Given[] {
  const stops = route.filter(({ JobID }) => JobID !== 0)
  const placed = placeHalts(stops, visits, now, rules)
  const places = [...new Set(stops.map(({ JobID }) => JobID))]
  const stays = places.flatMap((JobID) => placed.filter(({ place }) => place === JobID).reduce(inOne, []))
  const given = places.flatMap((JobID) =>
    bestPairs(
      stops.filter((stop) => stop.JobID === JobID),
      stays.filter(({ place }) => place === JobID),
      now,
    ),
  )
  const reach = Math.max(rules.MAXIMUM_ARRIVAL_DISTANCE, rules.NEXT_DOOR)
  for (const stop of stops) {
    if (given.some((other) => other.stop === stop)) continue
    const near = stays.filter((stay) => stay.place !== stop.JobID && isNear(stop, stay, visits, reach))
    const free = near.filter((stay) => given.every((other) => other.stay !== stay))
    // He may have stood once for two customers next door. That shows when he has left, and the second one is due.
    const shared = near.filter(
      (stay) =>
        leftAt(stay, now) > 0 &&
        given.some((other) => other.stay === stay && milesBetween(other.stop, stop) <= rules.NEXT_DOOR),
    )
    const isDue = now > stop.ScheduleDate - EARLY
    given.push(...bestPairs([stop], free.length === 0 && isDue ? shared : free, now))
  }
  return given
    .map(({ stop, stay }) => {
      // A stop without a place, like a break, doesn't begin before it is due.
      const from = isHalt(stay) && stop.JobLocationBased === NOT_LOCATION_BASED ? stop.ScheduleDate : 0
      return { stop, stay: { ...stay, came: Math.max(stay.came, from) } }
    })
    .toSorted((one, other) => one.stay.came - other.stay.came)
}

/** Whether the halt may have been at this stop. The driver may have said that it wasn't. */
const isNear = (stop: RouteItem, { came, left, ...place }: Visit, visits: Visits, miles: number) =>
  milesTo(stop, place) < miles &&
  !visits.some(
    (word) => word.isDenied && word.place === stop.JobID && came < word.left && (!left || left > word.came),
  )

/** The day's halts and words, each with the stop where it was. */
function placeHalts(stops: Route, visits: Visits, now: number, rules: StopRules): Placed[] {
  const { routeDay, DISTANCE_FOR_DEPARTING } = rules
  const start = visits.find(({ place, routeDay: day }) => place === 'start' && day === routeDay)
  const began = start?.came ?? routeDay
  const nearest = (among: Route, visit: Visit) =>
    among
      .filter((stop) => isNear(stop, visit, visits, rules.MAXIMUM_ARRIVAL_DISTANCE))
      .toSorted((one, other) => milesTo(one, visit) - milesTo(other, visit))[0]
  const placed: Placed[] = []
  for (const visit of inOrder(visits)) {
    if (!isHalt(visit)) {
      if (visit.routeDay !== routeDay || visit.isDenied) continue
      const stop = stops.find(({ JobID }) => JobID === visit.place)
      const isOdd =
        stop !== undefined && !isAtDoor(stop, visit) && stops.some((other) => isAtDoor(other, visit))
      placed.push({ ...visit, isOdd })
      continue
    }
    const until = leftAt(visit, now) || now
    if (until <= routeDay || visit.came > dayDelta(routeDay, 2)) continue
    // Where his day begins, he can only be at the first stop: who is due there in the evening will come back.
    const isStart = visit.came <= began && until > began
    const possible = isStart ? stops.slice(0, start ? 1 : 0) : stops
    const last = placed.findLast(isHalt)
    const goesOn = last && isSoon(last, visit) && milesApart(last, visit) < DISTANCE_FOR_DEPARTING
    const place = nearest(possible, visit)?.JobID ?? (goesOn ? last.place : 'elsewhere')
    const came = visit.came < routeDay ? began : visit.came
    placed.push({ ...visit, came, place, isOdd: false })
  }
  return placed
}

const isSoon = ({ left }: Visit, { came }: Visit) => !left || came - left < SOON

/** Halts in a row at one place are one stay. What the driver said of it holds. */
function inOne(stays: Placed[], visit: Placed): Placed[] {
  const last = stays.at(-1)
  if (!last || last.saidLeft || last.isOdd || !isSoon(last, visit)) return [...stays, visit]
  const isWord = !isHalt(visit) && !visit.saidLeft
  const left = last.left && visit.left && Math.max(last.left, visit.left)
  const { saidLeft, awaySince = last.awaySince } = visit
  const joined = { ...last, ...(isWord && isHalt(last) && visit), left, saidLeft, awaySince }
  return stays.with(-1, joined)
}

/** Until an hour before he is due, he may still come. */
const EARLY = HOUR
/** Whoever is due at 15:00, and had breakfast next to the customer at 7:00, hasn't been there yet. */
const OTHERWISE_THERE = 6 * HOUR
/** Minutes. A longer stay is no better. */
const FULL = 10

/** Minutes. Who came so long before or after he was due has lost half of what the time can speak for him. */
const OFF = 60

/**
 * What speaks for this stay as the stop's visit: up to ten points for the minutes that he stood there, less up to ten for the time
 * between the stay and when he was due, less one for each 200 metres from the door. If he is due at the address several times, he is late
 * only after the last one (`lastDue`): his first visit is the first stop's.
 */
function worthOf(stop: RouteItem, stay: Placed, now: number, lastDue: number): number {
  if (stay.by === 'driver') return stay.isOdd ? 1 : 5000
  const { ScheduleDate: due, routeDay } = stop
  const until = leftAt(stay, now) || now
  const isOfDay = stay.came < dayDelta(routeDay, 1) || stay.routeDay === routeDay
  if (isHalt(stay) && (!isOfDay || until < due - OTHERWISE_THERE)) return -Infinity
  const minutes = Math.min(FULL, (until - stay.came) / MINUTE)
  const off = Math.max(0, due - until, stay.came - lastDue) / MINUTE
  return 1000 + minutes - (FULL * off) / (off + OFF) - 8 * milesTo(stop, stay)
}

/** Gives stays to stops at one place, both in order, so that together they are worth most. */
function bestPairs(stops: Route, stays: Placed[], now: number): Given[] {
  type Pairs = { worth: number; given: Given[] }
  const none: Pairs = { worth: 0, given: [] }
  const lastDue = Math.max(...stops.map(({ ScheduleDate }) => ScheduleDate))
  let best = [none, ...stays.map(() => none)]
  for (const stop of stops) {
    const next = [none]
    for (const [index, stay] of stays.entries()) {
      const { worth, given } = best[index]
      const taken = { worth: worth + worthOf(stop, stay, now, lastDue), given: [...given, { stop, stay }] }
      next.push(
        [best[index + 1], next[index], taken].reduce((one, other) => (other.worth > one.worth ? other : one)),
      )
    }
    best = next
  }
  return best.at(-1)!.given
}
