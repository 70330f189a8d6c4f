// Tells at which stay he served which stop, from yesterday's route to tomorrow's. Call it anew whenever a halt, a word or the plan has changed.
//
// 1. `haltsAndWords.ts` makes stays of what is known. A stay is as long as he was at one place.
// 2. `candidates.ts` leaves out those at which he can't have served a stop.
// 3. `worthOf` tells how likely the others are: near the door, for a good while, and when he was due.
// 4. `bestDays` goes down the routes. Of all ways to read these days, the one counts that has the most likely visits, in turn if possible.
//
// The mill is due at 9:00, the farm 150 m on at 10:00:
//
//   halt at the mill's door    6:20-6:28    He is sent away until his appointment.
//   halt at the mill's door    8:10-9:20    The mill's visit: longer, and he was due.
//   halt at the farm's door    9:22-9:50    The farm's visit.
//   halt near the mill        12:00-12:30   His lunch: farther from the door, three hours late, and after the farm.
import { HOUR } from '../../core/text/units.ts'
import { type Visit, YARD } from '../../records/route/jobList.ts'
import { type Candidate, candidatesOf, type Given, offDue } from './candidates.ts'
import { milesBetween, milesTo } from './geofences.ts'
import { staysOf } from './haltsAndWords.ts'
import type { StopRules } from './stopRules.ts'
import type { Route } from './stopTimes.ts'
import { REST, SOON, type Visits } from './visits.ts'

type Pair = Candidate & { worth: number }

export function giveStays(route: Route, visits: Visits, now: number, rules: StopRules): Given[] {
  const stops = route.filter(({ JobID }) => JobID !== 0)
  const stays = staysOf(stops, visits, now, rules)
  const pairs = candidatesOf(stops, stays, visits, now, rules).map((one) => ({
    ...one,
    worth: worthOf(one, now, rules),
  }))
  return bestDays(stops, pairs, rules).toSorted((one, other) => one.stay.came - other.stay.came)
}

/**
 * How likely he served the stop at this stay, from 0 to 1. In points, of which each 8 double the odds:
 *
 *   + up to 22 for the minutes that he stood there: half of them for five minutes, as at a light or a wrong gate he stands for less.
 *   - up to 69 for the way from the door: 1 for each 3.5 metres, and 23 metres among farms.
 *   - 1 for an hour off due, 4 for two, 9 for three, at most 20. All day he may run an hour ahead of his plan, or behind it.
 *   - 4 on another day than that of its route.
 *
 * What he said counts more, and less with each mile from the door: there he had tapped on the wrong line.
 */
function worthOf({ stop, stay }: Given, now: number, { MAXIMUM_ARRIVAL_DISTANCE }: StopRules): number {
  const { by, came, left, routeDay } = stay
  const miles = milesTo(stop, stay)
  const stood = (left || now) - came
  // In a yard the minutes don't count. Where he rested for hours, he may not have worked at all.
  const worked = stop.JobLocationBased === YARD ? 18 : stood >= REST ? -18 : 22 / (1 + (SOON / stood) ** 2)
  const off = Math.min(20, (offDue(stop, stay) / HOUR) ** 2) + (routeDay === stop.routeDay ? 0 : 4)
  const points =
    by === 'driver' ? 60 - 15 * Math.min(miles, 6) : worked - (69 * miles) / MAXIMUM_ARRIVAL_DISTANCE - off
  return 1 / (1 + 2 ** (-points / 8))
}

/**
 * One way to read these days. `at`: when he came to the last stop that he served in turn. `ahead`: when he came to stops that he served out of
 * turn, later than that: readings that differ there leave other stays to the stops to come. `worth`: how many of the visits are likely true.
 */
type Reading = { given: Pair[]; used: Visit[]; at: number; ahead: number[]; worth: number }

/**
 * Goes down the routes. He has served each stop at one of the stays near it, in turn or out of turn. Of all that this can make, the reading of the
 * greatest worth counts. A stop goes without a visit only if other stops have all of its stays: even an unlikely one counts.
 */
function bestDays(stops: Route, pairs: Pair[], rules: StopRules): Given[] {
  let readings: Reading[] = [{ given: [], used: [], at: 0, ahead: [], worth: 0 }]
  for (const { own, wanted } of turnsOf(stops, pairs)) {
    const more = readings.flatMap((reading) => own.flatMap((pair) => withPair(reading, pair, stops, rules)))
    // A stay that is used up is lost to the stops to come. Another one may do for them: half of its worth counts.
    const promise = ({ used, worth }: Reading) =>
      used.reduce((left, stay) => left - wanted.get(stay)! / 2, worth)
    // Where two stops are as likely, as on a route without hours, the earlier one has the visit.
    const ranked = [...more, ...readings]
      .map((reading) => ({ reading, worth: promise(reading) }))
      .toSorted(byWorth)
      .slice(-64)
    // Of those that leave the same stays to them, the best one is enough.
    const best = new Map(ranked.map((one) => [`${one.reading.at} ${one.reading.ahead}`, one]))
    const kept = [...best.values()].toSorted(byWorth).slice(-8)
    readings = kept.map(({ reading }) => ({
      ...reading,
      used: reading.used.filter((stay) => wanted.get(stay)! > 0),
    }))
  }
  return readings.at(-1)!.given
}

/** For each stop, its pairs, and how likely the best of the stops to come was served at each stay. */
function turnsOf(stops: Route, pairs: Pair[]): { own: Pair[]; wanted: Map<Visit, number> }[] {
  const ranked = pairs.toSorted(byWorth)
  let wanted = new Map(pairs.map(({ stay }) => [stay, 0]))
  const fromLast = stops.toReversed().map((stop) => {
    const turn = { own: ranked.filter((pair) => pair.stop === stop), wanted }
    const likelier = turn.own.filter(({ stay, worth }) => worth > turn.wanted.get(stay)!)
    wanted = new Map([...wanted, ...likelier.map(({ stay, worth }) => [stay, worth] as const)])
    return turn
  })
  return fromLast.toReversed()
}

const byWorth = (one: { worth: number }, other: { worth: number }) => one.worth - other.worth

/**
 * The readings in which he served this stop at this stay, too. None if the stay is another stop's, unless he stood once for both. If he came there
 * after the stops before, there are two: as those to come may be served in between, this one is in turn or out of turn.
 */
function withPair(reading: Reading, pair: Pair, stops: Route, rules: StopRules): Reading[] {
  const { stay, isOwn, isShared } = pair
  const others = reading.given.filter((other) => other.stay === stay)
  const isShare = others.length > 0
  const isPossible = isShare
    ? isShared && others.every((other) => isOneHalt(other, pair, stops, rules))
    : isOwn
  if (!isPossible) return []
  const given = [...reading.given, pair]
  // The second stop of a halt counts half.
  const [used, part] = isShare ? [reading.used, 0.5] : [[...reading.used, stay], 1]
  const servedAt = (at: number, share: number): Reading => ({
    ...{ given, used, at, worth: reading.worth + pair.worth * share * part },
    ahead: [...reading.ahead, stay.came].filter((came) => came > at),
  })
  const outOfTurn = servedAt(reading.at, 0.9)
  return stay.came < reading.at ? [outOfTurn] : [outOfTurn, servedAt(stay.came, 1)]
}

/** Two customers next door to each other, or two orders of one customer, the one right after the other. */
function isOneHalt({ stop: one }: Given, { stop, stay }: Given, stops: Route, rules: StopRules): boolean {
  if (one.routeDay !== stop.routeDay) return false
  if (one.JobID === stop.JobID) return one === stops[stops.indexOf(stop) - 1]
  return Math.min(milesBetween(one, stop), milesTo(stop, stay)) <= rules.NEXT_DOOR
}
