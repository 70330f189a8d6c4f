// Drives the days of `trades.ts` past the part of the app that follows the stops: positions and plans in, times of the stops out.
import { vi } from 'vitest'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { processRoute } from '../../src/location/stops/processRoute.ts'
import { knownVisits, pastStops, setVisits } from '../../src/location/stops/routeDay.ts'
import { stopRules } from '../../src/location/stops/stopRules.ts'
import { sayArrival, sayDeparture } from '../../src/location/stops/visits.ts'
import {
  END_OF_ROUTE,
  jobList,
  NOT_LOCATION_BASED,
  type RouteItem,
  START_OF_ROUTE,
  YARD,
} from '../../src/records/route/jobList.ts'
import type { Random } from '../random.ts'
import { timeText } from '../weeks/week.ts'
import { between, HOME, metersApart, type Spot } from './roads.ts'
import { type Day, type Halt, type Place, TRADES, type Trade, type TradeName, yard } from './trades.ts'

/** A line of a route, and when he was there. `until`: where he parks, he may have left at any time until then. */
type Line = { item: RouteItem; came: number; left: number; until?: number }
/**
 * The `came` and `left` of a stay are the plan's reckoning. The times he really had are written on
 * its lines while the shift is lived.
 */
type Stay = Halt & { came: number; left: number; lines: Line[] }

/** Metres a second. */
const SPEED = 18
const CREEPING = 1.5
/** Metres. Near a door each few seconds count. */
const NEAR = 1500

/** Some working days in a row. Gives the stops that have false times, with their route day. */
export function faultsOfTrade(name: TradeName, random: Random, days: number) {
  setHomeTimeZone(-6, false)
  vi.setSystemTime(new Date('2026-06-08T18:00Z'))
  // This list is shared with the app's own modules, so whatever an earlier run left in it must go
  // before the first day.
  Object.assign(jobList, { joblistAll: [], visits: [], unfinishedDay: 0 })
  const first = dayDelta(todayMidnight(), 1)
  const trade = (TRADES[name] as Trade)(random)
  // All shifts are planned before the first is lived, because the phone hears of tomorrow's stops
  // as well as today's.
  const shifts = Array.from({ length: days }, (_, nth) => shiftOn(dayDelta(first, nth), trade(), random))
  const lines = shifts.flatMap(({ stays }) => stays.flatMap((stay) => stay.lines))
  for (const shift of shifts) works(shift, lines)
  jobList.unfinishedDay = 0
  // A last look at noon of the day after the last shift. With three days from the 9th, that is
  // noon on the 12th.
  hears(dayDelta(first, days) + 12 * HOUR, lines)
  return lines.filter(isFalse).map(({ item, came, left }) => ({
    routeDay: item.routeDay,
    told: `${item.JobName}, due ${timeText(item.ScheduleDate)}, has ${span(item.ItemArrive, item.ItemDepart)}, was ${span(came, left)}`,
  }))
}

const TOLERANCE = 5 * MINUTE
/**
 * An arrival of 0 is false, being far from `came`; a departure of 0 passes, as `until` stands in
 * for it. If he left at 15:00, 14:54 and 15:06 are false and 14:56 passes. At the last stay
 * `until` lies much later, so a late departure passes too.
 */
const isFalse = ({ item: { ItemArrive, ItemDepart }, came, left, until = left }: Line) =>
  Math.abs(ItemArrive - came) > TOLERANCE ||
  (ItemDepart || until) < left - TOLERANCE ||
  ItemDepart > until + TOLERANCE
const span = (...at: number[]) => at.map((time) => (time ? timeText(time) : 'none')).join(' - ')

type Shift = { day: number; begin: number; stays: Stay[] }

/**
 * Moves the clock along one shift and writes the true times on the same line objects that
 * `isFalse` reads afterwards.
 */
function works({ day, begin, stays }: Shift, lines: Line[]): void {
  hears(day, lines)
  if (begin > day + 12 * HOUR) hears(day + 12 * HOUR, lines)
  jobList.unfinishedDay = 0
  let [now, spot, waitedSince] = [begin, HOME, 0]
  const passes = (until: number, speed = 0, at = spot) => {
    now = until
    // The first position at or after midnight marks the day as unfinished and brings the new day's
    // plan. The mark also keeps this from happening twice in one shift.
    if (now >= dayDelta(day, 1) && !jobList.unfinishedDay) {
      jobList.unfinishedDay = day
      hears(now, lines)
    }
    tells(now, speed, at)
  }
  // These three minutes at home are the ones `shiftOn` adds before the first drive.
  for (let minute = 0; minute <= 3; minute++) passes(begin + minute * MINUTE)
  for (const stay of stays) {
    const { at, left, isGate, jumpsTo, taps } = stay
    const from = spot
    const way = metersApart(from, at.door)
    for (let gone = 0; gone < way; ) {
      // The distance to the nearer door, so that steps are short at both ends: 7.5 m within 40 m,
      // then 90 m, and 540 m from 1500 m on.
      const rest = Math.min(gone, way - gone)
      const [seconds, speed] = [rest < NEAR ? 5 : 30, rest < 40 ? CREEPING : SPEED]
      gone += seconds * speed
      spot = between(from, at.door, Math.min(1, gone / way))
      passes(now + seconds * SECOND, gone < way ? speed : 0)
    }
    spot = at.door
    // After a gate, the visit counts from the gate. If he stood there from 8:00 and reaches the
    // door at 8:40, its lines get 8:00.
    for (const line of stay.lines) line.came = waitedSince || now
    waitedSince = isGate ? now : 0
    passes(now + 10 * SECOND)
    // Creeping makes the drive longer than `shiftOn` reckoned, so the planned end may already be
    // past. He then still stays four minutes.
    const until = Math.max(left, now + 4 * MINUTE)
    const middle = (now + until) / 2
    if (jumpsTo) {
      // Eight positions, 5 seconds apart, lie at another door. `spot` is left alone, so the next
      // call has him back where he stands.
      for (let second = 0; second <= 35; second += 5) passes(middle + second * SECOND, 0, jumpsTo.door)
      passes(now + 5 * SECOND)
    }
    if (taps) tapsOnTwo(stay.lines, middle, until - MINUTE, spot)
    while (now < until) passes(Math.min(until, now + 5 * MINUTE))
    // Times that `tapsOnTwo` has set are kept; the other lines end with the stay.
    for (const line of stay.lines) line.left ||= now
  }
  for (const line of stays.at(-1)!.lines) line.until = day + 2 * DAY_UNIX
}

function tells(at: number, speed: number, { lat, lon }: Spot): void {
  vi.setSystemTime(at)
  const rules = { ...stopRules(todayMidnight()), isAtWork: true }
  const visits = processRoute(
    knownVisits(),
    { at, lat, lon, speedMetersPerSecond: speed, accuracyMeters: 8 },
    rules,
  )
  // Compared by identity: the visits are stored only if `processRoute` gives back another object.
  if (visits !== knownVisits()) setVisits(visits)
}

/** He ends the first order by a tap, and says of the second one when it began and ended. */
function tapsOnTwo([one, other]: Line[], at: number, until: number, spot: Spot): void {
  Object.assign(one, { left: at })
  Object.assign(other, { came: at + MINUTE, left: until })
  const taps = [
    { at, says: sayDeparture, item: one.item },
    { at: at + MINUTE, says: sayArrival, item: other.item },
    { at: until, says: sayDeparture, item: other.item },
  ]
  for (const { at, says, item } of taps) {
    vi.setSystemTime(at)
    setVisits(says(knownVisits(), item, at, spot))
  }
}

/** The office has planned today and tomorrow. Of the days before, the phone keeps what may still change. */
function hears(at: number, lines: Line[]): void {
  vi.setSystemTime(at)
  const today = todayMidnight()
  const known = lines.map(({ item }) => item).filter(({ routeDay }) => routeDay <= dayDelta(today, 1))
  const ahead = [...new Set(known.map(({ routeDay }) => routeDay))].filter((day) => day >= today)
  // The past stops are read from the app before the list is replaced, and the days ahead follow in
  // order.
  jobList.joblistAll = [...pastStops(1), ...ahead.toSorted().flatMap((day) => listOf(day, known))]
  setVisits(knownVisits())
}

function shiftOn(day: number, { begin, halts, due = 'when he comes' }: Day, random: Random): Shift {
  let [now, spot, last] = [day + begin * HOUR + 3 * MINUTE, HOME, 0]
  const stays = halts.map((halt): Stay => {
    const came = now + (metersApart(spot, halt.at.door) / SPEED) * SECOND
    const left = halt.until ? day + halt.until * HOUR : came + halt.minutes * MINUTE
    ;[now, spot] = [left, halt.at.door]
    const about = came + (random.below(30) - 15) * MINUTE
    // Who is due at midnight is due at any time.
    last = Math.max(last, about - (about % (15 * MINUTE)) + 5 * MINUTE)
    const at = {
      ...{ 'when he comes': last, 'an hour later': last + HOUR, '90 minutes later': last + 1.5 * HOUR },
      ...{ 'by 23:00': Math.min(last, day + 23 * HOUR), 'any time': day },
    }
    const ScheduleDate = typeof due === 'number' ? day + due * HOUR : at[due]
    const lines = Array.from({ length: halt.serves ?? 0 }, () => ({
      ...{ item: lineOf(halt.at, ScheduleDate), came: 0, left: 0 },
    }))
    return { ...halt, came, left, lines }
  })
  return { day, begin: day + begin * HOUR, stays }
}

const EMPTY = {
  ...{ ItemStart: 0, ItemArrive: 0, ItemDepart: 0, ItemEnd: 0, ForceArrive: 0, WorkName: '' },
  ...{ ArriveLAT: null, ArriveLONG: null, Polygon: [] as string[] },
}

/**
 * Goes on counting from run to run, so no two lines share a `RouteDetailID`.
 */
let ids = 0

/**
 * The route day comes from the due time, not from the shift: a stop due at 0:35 belongs to the
 * next day's route.
 */
const lineOf = ({ id: JobID, name: JobName, door }: Place, ScheduleDate: number) =>
  ({
    ...EMPTY,
    ...{ JobID, JobName, JobLat: door.lat, JobLon: door.lon, ScheduleDate, RouteDetailID: ++ids },
    routeDay: dayDelta(ScheduleDate, 0),
    JobLocationBased: JobID === yard.id ? YARD : 0,
  }) as RouteItem

function listOf(routeDay: number, known: RouteItem[]): RouteItem[] {
  const none = { ...EMPTY, JobID: 0, JobLat: 0, JobLon: 0, JobLocationBased: NOT_LOCATION_BASED, routeDay }
  const stops = known.filter((item) => item.routeDay === routeDay)
  return [
    { ...none, JobName: START_OF_ROUTE, ScheduleDate: routeDay },
    ...stops.toSorted((one, other) => one.ScheduleDate - other.ScheduleDate),
    { ...none, JobName: END_OF_ROUTE, ScheduleDate: dayDelta(routeDay, 1) - MINUTE },
  ] as RouteItem[]
}
