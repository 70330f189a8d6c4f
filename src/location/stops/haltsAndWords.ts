// Makes stays of what the visits list has: a stay is as long as he was at one place for one thing.
import { DAY_UNIX } from '../../core/text/units.ts'
import { idsOf, NOT_LOCATION_BASED, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { HERE, isAtDoor, milesApart, milesTo, nearestStop } from './geofences.ts'
import type { StopRules } from './stopRules.ts'
import type { Route } from './stopTimes.ts'
import { inOrder, isAbout, isHalt, isSoon, leftAt, overlap, REST, SOON, type Visits } from './visits.ts'

/** `isFirst`: his day's work began at this halt. He hasn't come there from the stay before. */
type Part = Visit & { isFirst?: boolean }

export function staysOf(stops: Route, visits: Visits, now: number, rules: StopRules): Visit[] {
  // On the eve of the first day he may have brought one of its loads.
  const since = Math.min(...stops.map(({ routeDay }) => routeDay)) - 1.5 * DAY_UNIX
  const known = inOrder(visits)
    .filter((visit) => overlap(visit, { came: since, left: 0 }))
    .map((visit) => ({ ...visit, left: leftAt(visit, now) }))
  const seen = known
    .filter(({ place }) => place === 'start')
    .reduce<Part[]>((halts, start) => cutAt(start, halts, stops, rules), known.filter(isHalt))
  const heard = known.filter(({ by, place }) => by === 'carrier' && place !== 'start')
  const halts = [...seen, ...heard]
  const said = saidOf(known, halts, stops)
  return joined([...said, ...halts.flatMap((halt) => withoutWords(halt, said, stops))], stops, rules)
}

/** The halt at which the day's work began, if that was at one of its stops. Where he has slept, the night is a halt of its own. */
function cutAt(start: Visit, halts: Part[], stops: Route, { MAXIMUM_ARRIVAL_DISTANCE }: StopRules): Part[] {
  const { came, routeDay } = start
  const isAtStop = (halt: Visit) =>
    stops.some((stop) => stop.routeDay === routeDay && milesTo(stop, halt) < MAXIMUM_ARRIVAL_DISTANCE)
  return halts.flatMap((halt): Part[] => {
    if (!overlap(halt, { came, left: came + 1 }) || !isAtStop(halt)) return [halt]
    const first = { ...halt, place: 'elsewhere', isFirst: true } as const
    const hasSlept = came - halt.came >= REST
    return hasSlept
      ? [
          { ...halt, left: came },
          { ...first, routeDay, came },
        ]
      : [first]
  })
}

/** What the driver said of the stops: an arrival, a departure, or both. */
function saidOf(known: Visits, halts: Visit[], stops: Route): Visit[] {
  const said: Visit[] = []
  for (const word of known) {
    const orders = stops.filter((stop) => isAbout(word, stop))
    const stop = orders.find((order) => idsOf(order).some((id) => id === word.line)) ?? orders[0]
    if (word.by !== 'driver' || word.isDenied || !stop) continue
    const line = stop.RouteDetailID
    const last = said.findLast((other) => other.line === line)
    if (last && isSoon(last, word)) Object.assign(last, { left: word.left, saidLeft: word.saidLeft })
    else said.push({ ...(word.came === word.saidLeft ? withArrival(word, stop, halts, said) : word), line })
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

/** A halt at whose door he has said that he is there is no other stop's. If he first said so after a while, he was at another one before. */
function withoutWords(halt: Part, said: Visit[], stops: Route): Part[] {
  const word = said.find(
    (word) =>
      overlap(word, halt) &&
      halt.came <= word.came &&
      stops.some(
        (stop) =>
          stop.JobID === word.place && stop.JobLocationBased !== NOT_LOCATION_BASED && isAtDoor(stop, word),
      ),
  )
  if (!word) return [halt]
  return word.came - halt.came > SOON ? [{ ...halt, left: word.came }] : []
}

/**
 * One stay of the halts at one door: he queued for the dock, moved to another one, or had his lunch there. It is where he stood nearest to
 * the door. What he or the carrier tells is a stay of its own, but a halt may go on from it: he had tapped "Arrive" before the gate.
 */
function joined(parts: Part[], stops: Route, rules: StopRules): Visit[] {
  const doorOf = (part: Visit) =>
    part.by === 'track'
      ? nearestStop(stops, part, rules.MAXIMUM_ARRIVAL_DISTANCE)
      : stops.find(({ JobID }) => JobID === part.place)
  let stays: Visit[] = []
  let signedOut: Visit | undefined
  for (const part of inOrder(parts)) {
    if (part.place === 'end') {
      signedOut = part
      continue
    }
    const door = doorOf(part)
    const isHere = (stay: Visit) =>
      door ? doorOf(stay)?.JobID === door.JobID : milesApart(stay, part) < HERE
    // Of one halt for two customers, the carrier tells two visits. Both go on if he signs in again where he signed out.
    const latest = signedOut ? stays.filter(({ came }) => came === stays.at(-1)?.came) : stays.slice(-1)
    const goesOn = (stay: Visit) => isHere(stay) && isSoon(stay, signedOut ?? part)
    const stay = part.by === 'track' && !part.isFirst ? latest.find(goesOn) : undefined
    signedOut = undefined
    if (!stay) {
      stays.push({ ...part })
      continue
    }
    const { lat, lon } = door && milesTo(door, stay) < milesTo(door, part) ? stay : part
    for (const one of latest) one.left = part.left
    Object.assign(stay, { lat, lon })
    // The one at whose door he stands is the last.
    stays = [...stays.filter((one) => one !== stay), stay]
  }
  return stays
}
