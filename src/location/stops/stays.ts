// Gives the halts of a route day to its stops, all at once. Call it anew whenever a halt, a word or the plan has changed.
//
// Each halt speaks for the stops around it: the nearer their door and the longer he stood, the more; the farther from the time when he
// was due, and from the order of the route, the less. Of all ways to read the day, the one counts that has the most likely visits.
//
// The mill is due at 9:00, the farm 150 m on at 10:00:
//
//   halt at the mill's door    6:20-6:28    He is sent away until his appointment.
//   halt at the mill's door    8:10-9:20    The mill's visit: longer, and he was due.
//   halt at the farm's door    9:22-9:50    The farm's visit.
//   halt near the mill        12:00-12:30   His lunch: farther from the door, three hours late, and after the farm.
import { DAY_UNIX, HOUR, SECOND } from '../../core/text/units.ts'
import { NOT_LOCATION_BASED, type RouteItem, type Visit, YARD } from '../../records/route/jobList.ts'
import { HERE, isAtDoor, isDoorAt, milesApart, milesBetween, milesTo, nearestStop } from './geofences.ts'
import { servedDay } from './servedDay.ts'
import type { StopRules } from './stopRules.ts'
import type { Route } from './stopTimes.ts'
import { inOrder, isHalt, leftAt, REST, SOON, type Visits } from './visits.ts'

export type Given = { stop: RouteItem; stay: Visit }
/**
 * `isOwn`, `isShared`: he may have stood there for this stop alone, or also for it. `nth`: counts the day's stays. Those between which he has
 * only moved on the ground follow each other.
 */
type Pair = Given & { nth: number; worth: number; isOwn: boolean; isShared: boolean }

export function giveStays(route: Route, visits: Visits, now: number, rules: StopRules): Given[] {
  const stops = route.filter(({ JobID }) => JobID !== 0)
  const own = inOrder(visits.filter(({ routeDay }) => routeDay === rules.routeDay))
  const start = own.find(({ place }) => place === 'start')
  const halts = haltsOn(visits, start, now, rules)
  const said = saidOf(own, halts, stops)
  const stays = joined([...said, ...halts.flatMap((halt) => withoutWords(halt, said, stops))], stops, rules)
  const isDenied = ({ stop, stay }: Given) =>
    own.some((word) => word.isDenied && word.place === stop.JobID && overlap(word, stay))
  const pairs = pairsOf(stops, stays, start, now, rules).filter((pair) => !isDenied(pair))
  return inOrderOfLines(stops, bestDay(stops, pairs, rules))
}

/** His first visit at an address is the first stop's there. A stop without a place, like a break, doesn't begin before it is due. */
const inOrderOfLines = (stops: Route, given: Given[]): Given[] =>
  stops
    .flatMap((stop) => {
      const lines = stops.filter(({ JobID }) => JobID === stop.JobID)
      const stays = inOrder(given.filter((other) => lines.includes(other.stop)).map(({ stay }) => stay))
      return stays
        .slice(lines.indexOf(stop))
        .slice(0, 1)
        .map((stay) => {
          const from = isHalt(stay) && stop.JobLocationBased === NOT_LOCATION_BASED ? stop.ScheduleDate : 0
          return { stop, stay: { ...stay, came: Math.max(stay.came, from) } }
        })
    })
    .toSorted((one, other) => one.stay.came - other.stay.came)

const isDueAt = (day: number, place: Visit, { stops }: StopRules) =>
  stops.some((stop) => stop.routeDay === day && isDoorAt(stops, stop, place))

type Span = Pick<Visit, 'came' | 'left'>
const overlap = (one: Span, other: Span) =>
  one.came < (other.left || Infinity) && other.came < (one.left || Infinity)
const isSoon = (one: Visit, other: Visit) => !one.left || other.came - one.left < SOON

/** Where the truck stood on this day and on those beside it. Where his day began, his rest ends, and his `start` begins. */
function haltsOn(visits: Visits, start: Visit | undefined, now: number, rules: StopRules): Visit[] {
  const { routeDay, workDay, MAXIMUM_ARRIVAL_DISTANCE } = rules
  // As long as he works on the route of the day before, this one hasn't begun where he was at midnight.
  const began = start?.came ?? Math.max(routeDay, workDay < routeDay ? now : 0)
  const known = visits.map((visit) => ({ ...visit, left: leftAt(visit, now) }))
  const around = { came: routeDay - DAY_UNIX, left: routeDay + 2 * DAY_UNIX }
  // Where he has slept and is due again, the next day's visit begins with its work.
  const isAgain = (halt: Visit) => (next: Visit) =>
    next.place === 'start' &&
    next.routeDay > routeDay &&
    next.came - halt.came >= REST &&
    overlap(next, halt) &&
    isDueAt(next.routeDay, halt, rules)
  const stood = known
    .filter((visit) => isHalt(visit) && overlap(visit, around))
    .map((halt) => ({ ...halt, left: known.find(isAgain(halt))?.came ?? halt.left }))
    .map((halt) => ({ ...halt, routeDay: servedDay(halt, known, rules) }))
  const halts = stood.flatMap((visit): Visit[] => {
    if (!overlap(visit, { came: began, left: began + 1 })) return [visit]
    const start: Visit = { ...visit, routeDay, place: 'start' }
    if (began - visit.came >= REST)
      return [
        { ...visit, left: began },
        { ...start, came: began },
      ]
    // He may have forgotten "On Duty" until he was at his second stop.
    return [stood.some(({ left }) => routeDay < left && left <= visit.came) ? visit : start]
  })
  // Of a halt whose beginning this phone has seen itself, the carrier only repeats what the phone had made of it.
  const isRepeated = (visit: Visit) =>
    halts.some(
      (halt) =>
        overlap(halt, visit) &&
        halt.came - visit.came < SECOND &&
        milesApart(halt, visit) < MAXIMUM_ARRIVAL_DISTANCE,
    )
  const heard = known.filter((visit) => visit.by === 'carrier' && visit.routeDay === routeDay)
  return [...halts, ...heard.filter((visit) => visit.place !== 'start' && !isRepeated(visit))]
}

/** What the driver said of the stops: an arrival, a departure, or both. */
function saidOf(own: Visits, halts: Visit[], stops: Route): Visit[] {
  const said: Visit[] = []
  for (const word of own) {
    const stop = stops.find(({ JobID }) => JobID === word.place)
    if (word.by !== 'driver' || word.isDenied || !stop) continue
    const last = said.findLast(({ place }) => place === word.place)
    if (last && isSoon(last, word)) Object.assign(last, { left: word.left, saidLeft: word.saidLeft })
    else said.push(word.came === word.saidLeft ? withArrival(word, stop, halts, said) : { ...word })
  }
  return said
}

/** Of a departure alone: he came when he halted there, or when he left the stop next door. */
function withArrival(word: Visit, stop: RouteItem, halts: Visit[], said: Visit[]): Visit {
  const [here = word] = halts
    .filter((halt) => halt.came < word.came && isSoon(halt, word))
    .toSorted((one, other) => milesTo(stop, one) - milesTo(stop, other))
  const due = stop.JobLocationBased === NOT_LOCATION_BASED ? Math.min(stop.ScheduleDate, word.came) : 0
  const came = Math.max(here.came, due, ...said.map(({ saidLeft = 0 }) => saidLeft))
  return { ...word, came, lat: here.lat, lon: here.lon }
}

/** He said that he was here, at the door of another stop. */
const isOdd = (word: Visit, stops: Route) =>
  stops.some((stop) => stop.JobID === word.place && !isAtDoor(stop, word)) &&
  stops.some((stop) => isAtDoor(stop, word))

/** A halt of which he has said where it was is no other stop's. If he first said so after a while, he was at another one before. */
function withoutWords(halt: Visit, said: Visit[], stops: Route): Visit[] {
  const word = said.find(
    (word) =>
      overlap(word, halt) &&
      halt.came <= word.came &&
      !isOdd(word, stops) &&
      stops.some((stop) => stop.JobID === word.place && stop.JobLocationBased !== NOT_LOCATION_BASED),
  )
  if (!word) return [halt]
  const wasElsewhere = word.came - halt.came > SOON || milesApart(word, halt) > HERE
  return wasElsewhere ? [{ ...halt, left: word.came }] : []
}

/**
 * He queued for the dock, moved to another one, or has his lunch there: that is one stay, at the place nearest to the door. Who tapped
 * "Arrive" before the gate has come when he said so. While he was signed out, his truck has stood on.
 */
function joined(parts: Visit[], stops: Route, rules: StopRules): Visit[] {
  const doorOf = (part: Visit) =>
    part.by === 'track'
      ? nearestStop([...stops, ...rules.stops], part, rules.MAXIMUM_ARRIVAL_DISTANCE)
      : stops.find(({ JobID }) => JobID === part.place)
  const stays: Visit[] = []
  for (const part of inOrder(parts)) {
    const signedOut = stays.at(-1)?.place === 'end' ? stays.pop() : undefined
    const door = doorOf(part)
    // A late load's stop leaves the list when its day is over. The halt at its door still tells of it. Where he has slept and is due again, the
    // halts of the next day are its stop's.
    const isSame = (before: Visit) =>
      doorOf(before)?.JobID === door?.JobID &&
      (!isHalt(before) || (before.place === part.place && before.routeDay === part.routeDay))
    // The carrier tells two visits of him who stood for two customers next door as he signed out. The one at whose door he stands is the last.
    const hasStoodOn = (before: Visit) =>
      signedOut
        ? isSoon(before, signedOut) &&
          part.routeDay === signedOut.routeDay &&
          (stays.some((stay) => stay.came === before.came && isSame(stay)) ||
            (!door && milesApart(before, part) < HERE))
        : before === stays.at(-1) && isSame(before) && isSoon(before, part)
    const here = part.by === 'driver' ? [] : stays.filter(hasStoodOn)
    if (here.length === 0) stays.push({ ...part })
    for (const stay of here.toSorted((one, other) => Number(isSame(one)) - Number(isSame(other)))) {
      stays.push(...stays.splice(stays.indexOf(stay), 1))
      const { lat, lon } = door && milesTo(door, stay) < milesTo(door, part) ? stay : part
      Object.assign(stay, { left: part.left, lat, lon })
    }
  }
  return stays
}

/** Each stop with each stay at which he may have served it. `start`: where his day began. */
function pairsOf(
  stops: Route,
  stays: Visit[],
  start: Visit | undefined,
  now: number,
  rules: StopRules,
): Pair[] {
  const { routeDay, MAXIMUM_ARRIVAL_DISTANCE, NEXT_DOOR } = rules
  // Until an hour before he is due, he may still come.
  const isDue = ({ ScheduleDate }: RouteItem) => rules.isSigningOut || now > ScheduleDate - HOUR
  const canBeAt = (stop: RouteItem, stay: Visit) => {
    if (stay.by !== 'track') return stay.place === stop.JobID
    const isFirst = stop === stops[0]
    const isOfDay = stay.routeDay === routeDay
    // Until he sets out to his day's work he has only fetched his truck in the yard, unless his route begins there.
    if (stop.JobLocationBased === YARD && !isFirst && !(isOfDay && stay.came >= (start?.left || Infinity)))
      return false
    // Who begins his day elsewhere than at its first stop, or brings a load a day late, is there at its door only.
    const reach = isOfDay && (stay.place !== 'start' || isFirst) ? MAXIMUM_ARRIVAL_DISTANCE : HERE
    if (milesTo(stop, stay) >= reach) return false
    if (typeof stay.place !== 'number') return isOfDay && isDue(stop)
    // If he is due there on the next day, too, that visit isn't for the late load.
    return isOfDay || (stay.routeDay > routeDay && !isDueAt(stay.routeDay, stay, rules))
  }
  // The second of two customers next door has its visit once he has left and is due there.
  const canShare = (stop: RouteItem, stay: Visit) =>
    stay.left > 0 && isDue(stop) && milesTo(stop, stay) < MAXIMUM_ARRIVAL_DISTANCE + NEXT_DOOR
  const last = stays.findLast((stay) => stay.routeDay === routeDay && stay.place !== 'end')
  let nth = 0
  return stays.flatMap((stay, index) => {
    // He came from elsewhere or after a while, began his day there, or said so.
    const isAnew = stay.place === 'start' || stay.by === 'driver' || !isSoon(stays.at(index - 1)!, stay)
    nth += isAnew ? 2 : 1
    const isAtHome = stay === last && start && milesApart(start, stay) < HERE
    return stops
      .map((stop) => ({ stop, stay, nth, isOwn: canBeAt(stop, stay), isShared: canShare(stop, stay) }))
      .filter(({ isOwn, isShared }) => isOwn || isShared)
      .map((pair) => {
        // He comes home in the evening. That is no visit, unless his route ends there.
        const isHome = isAtHome && pair.stop.JobID !== stops.at(-1)!.JobID
        return { ...pair, worth: worthOf(pair.stop, stay, now) * (isHome ? 0.6 : 1) }
      })
  })
}

/**
 * How likely he served the stop at this stay, from 0 to 1. In points, of which each 8 double the odds:
 *
 *   + up to 22 for the minutes that he stood there: half of them for five minutes, as at a light or a wrong gate he stands for less.
 *   - 1 for each 3.5 metres from the door.
 *   - 1 for each half an hour off due, at most 20, as he may bring a load early. 24 for a day late.
 *
 * What he said counts more. Only miles from the door, he had tapped on the wrong line.
 */
function worthOf(stop: RouteItem, stay: Visit, now: number): number {
  const { by, place, came, left, routeDay } = stay
  const miles = milesTo(stop, stay)
  const stood = (left || now) - came
  // Where his day begins, the minutes don't count. Where he rested for hours, he may not have worked at all.
  const worked = stood >= REST ? -18 : place === 'start' ? 18 : 22 / (1 + (SOON / stood) ** 2)
  const off = Math.abs(came - stop.ScheduleDate) / (HOUR / 2)
  const points =
    by === 'driver'
      ? 60 - 10 * Math.min(miles, 9)
      : worked - 460 * miles - (routeDay > stop.routeDay ? 24 : Math.min(20, off))
  return 1 / (1 + 2 ** (-points / 8))
}

/**
 * One way to read the day. `at`: when he came to the last stop that he served in turn. `ahead`: when he came to stops that he served later than
 * that. `worth`: how many of its visits are likely true.
 */
type Day = { given: Pair[]; at: number; ahead: number[]; worth: number }

/**
 * Goes down the route. He has served each stop at one of the stays near it, in turn or out of turn, or not at all. Of all days that this can
 * make, the one of the greatest worth counts.
 */
function bestDay(stops: Route, pairs: Pair[], rules: StopRules): Given[] {
  const byWorth = (one: Day, other: Day) => one.worth - other.worth
  let days: Day[] = [{ given: [], at: 0, ahead: [], worth: 0 }]
  for (const stop of stops) {
    const own = pairs.filter((pair) => pair.stop === stop)
    const more = days.flatMap((day) => own.flatMap((pair) => withPair(day, pair, rules)))
    // Of those that leave the same stays to the stops to come, the best one is enough.
    const ranked = [...days, ...more].toSorted(byWorth)
    const best = new Map(ranked.map((day) => [`${day.at} ${day.ahead}`, day]))
    days = [...best.values()].toSorted(byWorth).slice(-8)
  }
  return days.at(-1)!.given
}

/**
 * A stay is one stop's, unless he stood once for two customers next door. For the next stop at one address he has to come anew. Out of turn, a
 * visit counts nine tenths.
 */
function withPair(day: Day, pair: Pair, rules: StopRules): Day[] {
  const { stop, stay, nth, isOwn, isShared } = pair
  const owner = day.given.find((other) => other.stay === stay)?.stop
  const isNextDoor = (one: RouteItem) =>
    Math.min(milesBetween(one, stop), milesTo(stop, stay)) <= rules.NEXT_DOOR
  if (owner ? !isShared || !isNextDoor(owner) : !isOwn) return []
  if (day.given.some((other) => other.stop.JobID === stop.JobID && Math.abs(other.nth - nth) < 2)) return []
  const given = [...day.given, pair]
  const told = (at: number, share: number): Day => ({
    ...{ given, at, worth: day.worth + pair.worth * share * (owner ? 0.5 : 1) },
    ahead: [...day.ahead, stay.came].filter((came) => came > at),
  })
  return stay.came < day.at ? [told(day.at, 0.9)] : [told(day.at, 0.9), told(stay.came, 1)]
}
