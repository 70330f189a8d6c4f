import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { instantOf } from '../../src/core/time/clock.ts'
import { SOURCE } from '../carrier/places.ts'
import type { RouteItem } from '../carrier/route/routeDays.ts'
import { limit } from '../fortnight/limits.ts'
import { timeText } from '../weeks/week.ts'
import { errandsOf } from './changes.ts'
import { type Known, TERMINAL } from './office.ts'
import { HOME, metersApart, type Spot } from './roads.ts'
import { dateText, type Visit, type Week } from './week.ts'

/** Carriers bill waiting time by these visits: they must be right to three minutes. */
const TOLERANCE = 3 * MINUTE
/** Ms from the driver's tap until the carrier notes it. */
const TAP = 30_000

const timeOf = (text: string) => {
  const [year, month, day, hour, minute, second] = text.split(/\D/).map(Number)
  return text ? instantOf({ year, month, day, hour, minute, second }) : 0
}

const timesOf = ({ ItemArrive, ItemDepart }: RouteItem) => [ItemArrive, ItemDepart].map(timeOf)

const names = (stops: { JobName: string }[]) => stops.map(({ JobName }) => JobName).toSorted()

/** What is wrong with the days that the office has planned, as the carrier holds them. */
export function faultsOf(week: Week, until: number): string[] {
  const items = week.carrier.holdings.routes[week.driver.id]
  const days = [...week.plannedDays].filter((day) => day <= until && couldKnow(week, day)).toSorted()
  let carriedOn: string[] = []
  return days.flatMap((day) => {
    const planned = names(errandsOf(week, day).map(({ place }) => place))
    const stops = items.filter((item) => item.routeDay === day && item.JobID !== 0)
    const due = planned.length > 0 ? planned : carriedOn
    const found = names(stops.filter((stop) => !isMadeByPhone(week, stop, planned)))
    carriedOn = names(stops.filter(({ JobLocationBased }) => JobLocationBased === SOURCE))
    const faults = String(found) === String(due) ? [] : [`has ${found} in place of ${due}`]
    return [...faults, ...faultsOfStops(week, day, stops)].map((fault) => `${dateText(day)} ${fault}`)
  })
}

/**
 * If the office plans nothing, the phone takes over the farms of the day before at midnight. Without a network it takes what it knew
 * of them by then, and can't be held to later news.
 */
const couldKnow = (week: Week, day: number) =>
  errandsOf(week, day).length > 0 || !week.offline.some(({ from, until }) => from < day && day < until)

/**
 * A short-haul day needs a place to report at, also where the office has forgotten it. Until the office plans the day, the phone knows the farms
 * of the day before only: if he loads next door to one of them, it believes that he was there.
 */
const isMadeByPhone = (week: Week, stop: RouteItem, planned: string[]) =>
  planned.length > 0 &&
  !planned.includes(stop.JobName) &&
  (stop.JobID === TERMINAL.JobID ||
    (stop.JobLocationBased === SOURCE && isLikeVisit(timesOf(stop), stop, week, NEXT_DOOR.farms)))

/** Where an address stands twice, the first visit is the first stop's. */
function faultsOfStops(week: Week, day: number, stops: RouteItem[]): string[] {
  const found = week.visits
    .filter((visit) => visit.day === day)
    .reduce(asOne(week), [])
    .filter(isFound)
  const visits = found.filter((visit) => isSeen(visit, week))
  const unseen = found.filter((visit) => !visits.includes(visit)).map(({ place }) => place.JobID)
  const nth = new Map<number, number>()
  return stops.flatMap((stop, index) => {
    const before = nth.get(stop.JobID) ?? 0
    nth.set(stop.JobID, before + 1)
    const visit = visits.filter(({ place }) => place.JobID === stop.JobID)[before]
    const held = timesOf(stop)
    const wasOff = unseen.includes(stop.JobID) && WAS_OFF
    const isRight =
      beganThere(held, stop, week) ||
      // He had his lunch at that door, too, or came home there once more.
      isLikeVisit(
        held,
        stop,
        week,
        visit && !wasOff ? rightBeside(visit.place) : GROUND[week.edition],
        wasOff,
      ) ||
      (visit
        ? isTrue(held, visit, week) || isCorrected(visit, week) || isSameDock(held, visit, week)
        : (!held[0] && !held[1]) || (week.edition === 'farms' && isDoneWith(stops[index - 1], stop)))
    if (visit?.isRefused) return [`${stop.JobName} didn't let him say that he is there`]
    const lived = visit ? `was ${spanOf([visit.arrivedAt, visit.leftAt])} (${visit.how})` : "he wasn't there"
    return isRight ? [] : [`${stop.JobName} has ${spanOf(held)}, ${lived}`]
  })
}

const spanOf = (times: number[]) =>
  times.map((time) => (time ? timeText(time).split(' ')[1].slice(0, 5) : 'none')).join('-')

/** Whether the phone could know of the visit. If the place is listed elsewhere, it can't until the driver says that he is there. */
const isFound = ({ place, saidArrival, isRefused }: Visit) =>
  !place.JobName.includes('elsewhere') || saidArrival || isRefused

/** The app keeps no shorter halt. */
const HALT = MINUTE / 2

/** Whether the phone saw any of the visit, or was told of it. It may have been off, or without satellites, all the time. */
const isSeen = ({ arrivedAt, leftAt, saidArrival }: Visit, week: Week) =>
  saidArrival !== undefined || !leftAt || leftAt - blindAround(week, arrivedAt).until > HALT

/** It needs a minute to find itself. Stray positions show a truck elsewhere for up to five. */
const STARTING = limit('phone off at a stop', 6 * MINUTE)

/** Joins two visits at one place if the phone saw nothing between them, or only a halt on the same ground: it can't know that the driver left. */
const asOne = (week: Week) => (before: Visit[], visit: Visit) => {
  const last = before.findLast(({ place }) => place.JobID === visit.place.JobID)
  if (!last?.leftAt || visit.saidArrival) return [...before, visit]
  const { until } = blindAround(week, last.leftAt)
  const halts = week.halts.filter(
    ({ spot, came }) => came <= until && metersApart(spot, visit.place.door) < GROUND[week.edition],
  )
  const awaySince = Math.max(until, ...halts.map(({ left }) => left))
  const isUnseen = until > last.leftAt && visit.arrivedAt <= awaySince + STARTING
  if (!isUnseen) return [...before, visit]
  const { arrivedAt, saidArrival } = last
  return before.with(before.indexOf(last), { ...visit, arrivedAt, saidArrival })
}

/** The period around `at` in which the phone saw nothing: it was off, or had no satellites, or one after the other. */
function blindAround({ dark, roofs }: Week, at: number): { from: number; until: number } {
  const blind = { from: at, until: at }
  const periods = [...dark, ...roofs].toSorted((one, other) => one.from - other.from)
  for (const { from, until } of periods) if (from <= blind.until && blind.until < until) blind.until = until
  for (const { from, until } of periods.toReversed())
    if (from < blind.from && blind.from <= until) blind.from = from
  return blind
}

/** To a farm fleet, two stops in a row on the same ground are one: the second is done when he leaves the first. */
const isDoneWith = (before: RouteItem | undefined, { JobID, ItemArrive, ItemDepart }: RouteItem) =>
  before?.JobID === JobID && before.ItemDepart === ItemArrive && ItemArrive === ItemDepart

/** Metres. */
const AT_DOOR = 50
/** Metres. The phone knows only where the office lists the customer: his dock may lie as far from there as the place where the driver eats. */
const rightBeside = limit(
  'halt beside a customer',
  ({ door, JobLat, JobLon }: Known) =>
    AT_DOOR + Math.min(AT_DOOR, metersApart(door, { lat: JobLat, lon: JobLon })),
)
/** Metres. Who stands at one of two doors may serve both. */
const NEXT_DOOR = { plain: 130, 'short haul': 130, farms: 1800 }

/** From the door, or from where the office lists it: the phone knows no better. */
function metersFrom(spot: Spot, { JobID }: Pick<RouteItem, 'JobID'>, { town }: Week): number {
  const place = [...town, TERMINAL].find((other) => other.JobID === JobID)
  if (!place) return Infinity
  return Math.min(metersApart(spot, place.door), metersApart(spot, { lat: place.JobLat, lon: place.JobLon }))
}

/** Also the night that he later spends there, or his visit to another customer. */
const WAS_OFF = limit('phone off at a stop', true)

/** Who has halted beside a customer, or served the one next door, may have been there. Only he himself could say that he wasn't. */
function isLikeVisit(
  [arrival]: number[],
  stop: RouteItem,
  week: Week,
  meters: number,
  wasOff = false,
): boolean {
  const isElsewhere = (came: number) =>
    week.visits.some(
      ({ arrivedAt, place }) =>
        arrivedAt === came && metersFrom(place.door, stop, week) > NEXT_DOOR[week.edition],
    )
  // As he does for the customer himself, he may have waited at the gate first.
  const arrivalsAt = (came: number): Span => {
    const visit = week.visits.find(({ arrivedAt }) => arrivedAt === came)
    return visit ? timesOnGround(visit, week).arrivals : { from: came, until: came }
  }
  return week.halts.some(
    ({ spot, came, left }) =>
      metersFrom(spot, stop, week) < meters &&
      (wasOff || ((metersApart(spot, HOME) < 1 || left - came < HOUR) && !isElsewhere(came))) &&
      isToldAs(arrival, arrivalsAt(came), undefined, week),
  )
}

/**
 * Minutes after he has halted, he says that he is at the next door, and his phone hasn't seen the truck stand there: to the app, he corrects
 * where it believes him to be.
 */
const isCorrected = ({ arrivedAt, place }: Visit, week: Week) =>
  week.visits.some(
    ({ saidArrival = 0, place: next }) =>
      next !== place &&
      saidArrival > arrivedAt &&
      saidArrival - arrivedAt < 5 * MINUTE &&
      metersApart(next.door, place.door) < NEXT_DOOR[week.edition],
  )

/** Metres. Who rolls on by so little has only moved at the dock, to his phone: his halt before the door begins the visit. */
const DOCK = 31
const isSameDock = ([arrival, departure]: number[], { arrivedAt, leftAt, place }: Visit, week: Week) =>
  arrival < arrivedAt &&
  Math.abs(departure - leftAt) < TOLERANCE &&
  week.halts.some(
    ({ spot, left }) =>
      left < arrivedAt && arrivedAt - left < 5 * MINUTE && metersApart(spot, place.door) < DOCK,
  )

/** Who begins his day at a customer's door is there. Only he himself could say that he works there later, or next door. */
const beganThere = ([arrival]: number[], stop: RouteItem, week: Week): boolean =>
  week.mornings.some(({ from, until }) => from - TOLERANCE < arrival && arrival < until + TOLERANCE) &&
  week.halts.some(
    ({ spot, came, left }) =>
      came < arrival &&
      arrival < (left || Infinity) + TOLERANCE &&
      metersFrom(spot, stop, week) < AT_DOOR * 2,
  )

/** Whether the held times are true. What the driver said may also stand as he said it. */
function isTrue([arrival, departure]: number[], visit: Visit, week: Week): boolean {
  const { saidArrival, saidDeparture } = visit
  const { arrivals, departures } = timesOnGround(visit, week)
  return (
    isToldAs(arrival, arrivals, saidArrival, week) && isToldAs(departure, departures, saidDeparture, week)
  )
}

/** Metres. No phone can tell a customer's gate, or the place beside it where the driver has lunch, from his dock. */
const GROUND = { plain: 320, 'short haul': 320, farms: 1610 }
/** A halt so soon before or after belongs to the visit: he has waited at the gate, or come back for a paper. */
const SOON = 10 * MINUTE

type Span = { from: number; until: number }

/** When he may have come and left. These are spans if he has halted beside the customer just before or after, or has slept there. */
function timesOnGround(
  { arrivedAt, leftAt, place, morning }: Visit,
  week: Week,
): Record<'arrivals' | 'departures', Span> {
  const others = week.visits.filter((visit) => visit.place !== place)
  const near = week.halts.filter(
    ({ spot, came }) =>
      metersFrom(spot, place, week) < GROUND[week.edition] &&
      !others.some((visit) => visit.arrivedAt === came),
  )
  const arrivals = { from: arrivedAt, until: arrivedAt }
  const departures = { from: leftAt, until: leftAt }
  for (const { came, left } of near.toReversed())
    if (left && left <= arrivals.from && arrivals.from - left < SOON) arrivals.from = came
  for (const { came, left } of near)
    if (leftAt && left > departures.until && came - departures.until < SOON) departures.until = left
  // Nobody can tell when he began to unload before he was on duty.
  if (morning) arrivals.until = morning.until || leftAt
  // Who unloads where he then sleeps is done with his work, at midnight or in the morning.
  if (leftAt - arrivedAt > NIGHT) departures.from = arrivedAt
  return { arrivals, departures }
}

const NIGHT = 6 * HOUR

/**
 * A time that the driver hasn't said may lie anywhere in the period in which his phone saw nothing. Nor does it help what he
 * says only after that: the phone has seen him there by then.
 */
function isToldAs(held: number, lived: Span, said: number | undefined, week: Week): boolean {
  if (said && Math.abs(held - said) <= TAP) return true
  const blind = { from: blindAround(week, lived.from).from, until: blindAround(week, lived.until).until }
  const { from, until } = said && said <= blind.until ? lived : blind
  return from - TOLERANCE <= held && held <= until + TOLERANCE
}
