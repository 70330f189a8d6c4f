// The trucks' own odometers, against those of the log and of the carrier's days.
import { HOUR, KM_CONV, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, homeZoneOf, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, OFF_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { summaryOf } from '../carrier/summaries.ts'
import { CLEARED_AT_KM } from '../truck/devices/serial/obdAdapter.ts'
import { timeText } from '../weeks/week.ts'
import { type Drive, daysSince, milesAt, type Word } from './diary.ts'
import {
  FORGETS,
  hasNoTruck,
  isOfTeam,
  isSleptThrough,
  MAY_BE_OFF,
  partOf,
  seenAround,
  shared,
} from './dueLog.ts'
import { limit } from './limits.ts'
import type { Person, Vehicle, World } from './world.ts'

const CLEARED_AT = limit('OBD-II adapter', CLEARED_AT_KM / KM_CONV)
const isStillOld = limit('OBD-II adapter', (day: number) => day === todayMidnight())

/** What the device may tell: some count since the fault codes were cleared, in whole km, or in pieces of 5 metres. */
function readings(make: World['make'], miles: number): number[] {
  if (make === 'OBD-II') return [miles, Math.floor((miles - CLEARED_AT) * KM_CONV) / KM_CONV]
  return make === 'J1939' ? [miles, miles * 0.999743] : [miles]
}

export function isBetween(make: World['make'], found: number, [least, most]: number[]): boolean {
  const highest = readings(make, most)
  return readings(make, least).some(
    (miles, place) => found >= miles - MAY_BE_OFF.miles && found <= highest[place] + MAY_BE_OFF.miles,
  )
}

/** The phone counts by itself. */
const COUNTS = limit('no device', 'none')
const COUNTS_BESIDE = limit('second phone', ['J1939', 'OBD-II'])
const TOLD_WITHIN = limit('second phone', HOUR)

/** No engine tells his phone the odometer of this truck, nor does the carrier. */
export const counts = ({ make, diary }: World, person: Person, { name }: Vehicle) =>
  make === COUNTS ||
  (isOfTeam(person) && COUNTS_BESIDE.includes(make)) ||
  diary.mute.some(({ vehicle, to }) => vehicle === name && to === Infinity)

/** The truck's odometers that his phone may tell at that time. */
export function milesAround({ diary }: World, person: Person, truck: Vehicle, at: number): number[] {
  const since = isOfTeam(person) ? TOLD_WITHIN : MAY_BE_OFF.ms
  return [at - since, at + MAY_BE_OFF.ms].map((time) => milesAt(diary, truck, time))
}

const OFF_BESIDE = limit('rest beside the co-driver', OFF_DUTY)

/** When he said that he rests, and that he works again, if he was off duty at that time. */
function restAround({ diary }: World, { name }: Person, at: number): number[] {
  const words = diary.words.filter(({ who }) => who === name)
  const isWork = ({ duty }: Word) => duty !== OFF_BESIDE
  const rest = words.findLastIndex((word) => word.at < at + MINUTE && isWork(word)) + 1
  return words[rest]?.at < at + MINUTE ? [words[rest].at, words.slice(rest).find(isWork)?.at ?? at] : []
}

const COUNTS_ON = limit('no device', true)

/** The same for a row of his log. While he is away others may drive the truck: it tells the odometer with which he left or found it, or one between. */
function milesOfRow(world: World, person: Person, truck: Vehicle, at: number): number[] {
  const around = milesAround(world, person, truck, at)
  const rides = world.diary.drives.filter(
    ({ vehicle, riders }) => vehicle.startsWith('Truck') && riders.includes(person.name),
  )
  // Of what the phone slept through, only some devices tell the odometers.
  const isUntold = counts(world, person, truck) || FORGETS.includes(world.make)
  const seen = isUntold ? seenAround(world.diary, person.name, at) : []
  const times: number[] = []
  if (!rides.some(({ from, to }) => from <= at && at < to)) {
    const [last, next] = [rides.findLast(({ to }) => to <= at), rides.find(({ from }) => from > at)]
    const isUncounted =
      last && counts(world, person, truck) && COUNTS_ON && isSleptThrough(world.diary, person.name, last)
    times.push(last?.to ?? at, next?.from ?? at, ...restAround(world, person, at))
    if (isUncounted) times.push(last.from)
  }
  const miles = [...around, ...[...seen, ...times].map((time) => milesAt(world.diary, truck, time))]
  return [Math.min(...miles), Math.max(...miles)]
}

/** By how much his truck's present odometer may differ from that of the row. */
export function milesSince(world: World, person: Person, { ASSETID, STARTTIME }: LogRow): number[] {
  const truck = world.vehicles.find(({ id }) => id === ASSETID)
  if (!truck) return [0, 0]
  const [then, now] = [STARTTIME, Date.now()].map((at) => milesAround(world, person, truck, at))
  return [Math.min(0, now[0] - then[1]), now[1] - then[0]]
}

const UNCOUNTED = limit('ride off duty', 'none')

const ridesAsSleeper = limit(
  'rest beside the co-driver',
  ({ make, diary: { drives, words } }: World, person: Person): Drive[] => {
    if (!isOfTeam(person) || (make !== COUNTS && !COUNTS_BESIDE.includes(make))) return []
    const rides = drives.filter(({ riders }) => riders.includes(person.name))
    const isInOwnCar = ({ vehicle }: Drive) => vehicle.startsWith(`${person.name}'s `)
    const sleeps = ({ from }: Drive) =>
      words.findLast(({ who, at }) => who === person.name && at <= from)?.duty === SLEEPER
    const ridesHome = (ride?: Drive) => ride && isInOwnCar(ride) && sleeps(ride)
    return rides.filter((ride, place) => isInOwnCar(ride) && [ride, rides[place - 1]].some(ridesHome))
  },
)

/** Which of his phones has counted. In the minute in which he takes the next one, it may be either. */
const phoneAt = limit(
  'no device',
  ({ diary }: World, { name }: Person, time: number) =>
    diary.handovers
      .filter(({ who }) => who === name)
      .flatMap(({ from, to }) => [from - MINUTE, to])
      .filter((at) => at < time).length,
)

/** `unclaimed`: what he drove while he rested by his own word. */
export function rowOdometers(world: World, person: Person, rows: LogRow[], unclaimed: Drive[]): string[] {
  /** By how many miles his phone is off since the last drive that it hasn't counted, and before that. Once he drives on, the earlier number holds again. */
  const counted = new Map<string, number[]>()
  const latest = new Map<number, number>()
  const driven = new Set<string>()
  return rows.flatMap(({ STARTTIME, ASSETID, ODOMETER, DUTYSTATUS }, place) => {
    const truck = world.vehicles.find(({ id }) => id === ASSETID)
    const what = `${timeText(STARTTIME)} row ${DUTYSTATUS}`
    const hasNone = person.driver.truck === 0 && (DUTYSTATUS !== DRIVING || hasNoTruck(world, person))
    if (!truck || !ASSETID) return hasNone ? [] : [`${what} names no truck`]
    const around = milesOfRow(world, person, truck, STARTTIME)
    const byOthers = world.diary.drives.filter(({ who }) => who !== person.name)
    // A row begins with the minute in which he tapped.
    const uncounted = [...byOthers, ...(world.make === UNCOUNTED ? unclaimed : [])].filter(
      ({ vehicle, to }) => vehicle === truck.name && to < STARTTIME + MINUTE,
    )
    const ridden = ridesAsSleeper(world, person).filter(({ from }) => from < STARTTIME + MINUTE)
    const turn = `${ASSETID} ${uncounted.length} ${ridden.length} ${phoneAt(world, person, STARTTIME)}`
    const off = milesAt(world.diary, truck, STARTTIME) - ODOMETER
    if (counts(world, person, truck)) {
      // If he rode along on such a drive, its miles are in his log once he drives on, and in what he has done there before.
      const hasRidden = COUNTS_ON && uncounted.at(-1)?.riders.includes(person.name)
      const next = rows.slice(place).find((row) => row.ASSETID === ASSETID && row.DUTYSTATUS === DRIVING)
      const isFirst = !counted.has(turn) || (next?.ODOMETER === ODOMETER && hasRidden && !driven.has(turn))
      if (DUTYSTATUS === DRIVING) driven.add(turn)
      if (isFirst) counted.set(turn, [off, latest.get(ASSETID) ?? 0])
      if (isFirst || DUTYSTATUS === DRIVING) latest.set(ASSETID, off)
    }
    return [0, ...(counted.get(turn) ?? [])].some((off) => isBetween(world.make, ODOMETER + off, around))
      ? []
      : [`${what} tells ${ODOMETER} in ${truck.name}, not ${around.map(Math.round)}`]
  })
}

export const CENTRAL = homeZoneOf(-6)

/** What he drives while he rests by his log is nobody's until he takes it: his day in this truck may begin behind it, and end before it. */
const inHisLog = limit('truck moves while he rests', (claimed: Drive[], truck: Vehicle) => {
  const own = claimed.filter(({ vehicle }) => vehicle === truck.name)
  return own.length > 0 ? { from: own[0].from, to: own.at(-1)!.to } : undefined
})

const isTakenLate = limit('OBD-II adapter', ({ diary }: World, { name }: Person, day: number, drive: Drive) =>
  diary.corrections.some(
    (one) => one.who === name && (one.at ?? 0) >= dayDelta(day, 1) && shared(one, drive) > 0,
  ),
)

/**
 * What the carrier has of each day: the last truck that he drove by his log, with the odometer at which he first sat in it, and the last one. If he
 * has named another one since, and drove it while he rested by his log, it is that one.
 */
export function dayFigures(
  world: World,
  person: Person,
  drives: Drive[],
  since: number,
  unclaimed: Drive[],
  rows: LogRow[],
): string[] {
  const { make, diary, carrier, vehicles } = world
  const found: string[] = []
  const idOf = (truck: string) => vehicles.find(({ name }) => name === truck)?.id
  for (const day of daysSince(since)) {
    const ofDay = { from: day, to: dayDelta(day, 1) }
    const isOfDay = (drive: Drive) => shared(drive, ofDay) > 0
    const driven = drives.filter(isOfDay).map((drive) => partOf(drive, ofDay))
    if (driven.length === 0) continue
    const summary = summaryOf({ carrier: carrier.holdings, driver: person.driver, zone: CENTRAL }, day)
    const last = driven.at(-1)!
    const isNamedSince = ({ vehicle, from }: Drive) =>
      diary.named.some(
        (one) => one.who === person.name && one.vehicle === vehicle && one.at > last.to && one.at <= from,
      )
    // Or his phone has known that truck's engine.
    const isHeardSince = ({ vehicle, from }: Drive) =>
      from >= last.to && idOf(vehicle) === Number(summary.TRACTORID)
    const present =
      unclaimed.findLast((one) => isOfDay(one) && (isNamedSince(one) || isHeardSince(one))) ?? last
    const truck = vehicles.find(({ name }) => name === present.vehicle)!
    const rides = diary.drives
      .filter((one) => isOfDay(one) && one.vehicle === truck.name && one.riders.includes(person.name))
      .map((ride) => partOf(ride, ofDay))
    const boarded = diary.boardings.filter(
      ({ who, vehicle, at }) =>
        who === person.name && vehicle === truck.name && at > day && at < dayDelta(day, 1),
    )
    const sat = Math.min(rides[0].from, boarded[0]?.at ?? Infinity)
    // By his log, who sleeps or works beside his co-driver is in their truck, also if he taps that at home.
    const words = diary.words.filter(({ who, at }) => who === person.name && at < dayDelta(day, 1))
    const said = words.findLast(({ duty }) => duty !== OFF_BESIDE)
    const saidAt = isOfTeam(person) ? (said?.at ?? 0) : 0
    const restedAt = words[words.indexOf(said!) + 1]?.at ?? Infinity
    // Others may have moved it while he stood beside it.
    const left = Math.max(rides.at(-1)!.to, boarded.at(-1)?.at ?? 0, saidAt)
    const [first, most] = [milesAt(diary, truck, sat), milesAt(diary, truck, left)]
    const [begin, end] = [Number(summary.STARTODOMETER), Number(summary.ENDODOMETER)]
    // Where his phone counts, the log has been held against the truth: the carrier may have its odometers.
    const logged = rows.filter(
      ({ STARTTIME: at, ASSETID }) => at >= day && at < dayDelta(day, 1) && ASSETID === truck.id,
    )
    const isOfLog = (miles: number, those: LogRow[]) =>
      counts(world, person, truck) &&
      those.some(({ ODOMETER }) => isBetween(make, miles, [ODOMETER, ODOMETER]))
    const own = inHisLog(driven, truck) ?? { from: left, to: sat }
    const inTime = driven.filter((drive) => !isTakenLate(world, person, day, drive))
    const named = hasNoTruck(world, person) ? left : (inHisLog(inTime, truck)?.from ?? left)
    // By his log, who rests Off Duty isn't in the truck yet.
    const slept = words.findLast(({ at }) => at <= day)?.duty === SLEEPER
    const began = slept ? 0 : (words.find(({ at, duty }) => at > day && duty !== OFF_BESIDE)?.at ?? 0)
    const knownBy = Math.max(rides[0].from, began) + TOLD_WITHIN
    const heard = milesAt(diary, truck, isOfTeam(person) ? knownBy : named)
    const toldBy = Math.min(rides.at(-1)!.to - TOLD_WITHIN, restedAt)
    const told = milesAt(diary, truck, isOfTeam(person) ? toldBy : own.to)
    const due = [isStillOld(day) ? first : told, most]
    // A day that was counted from 0 keeps that count at the carrier, also if an engine has told the odometer since.
    const isCounted = counts(world, person, truck) && isBetween(make, end + first - begin, due)
    const isRight =
      isCounted ||
      ((isBetween(make, begin, [first, heard]) || isOfLog(begin, logged)) &&
        (isBetween(make, end, due) || isOfLog(end, isStillOld(day) ? logged : logged.slice(-1))))
    const next = diary.named.findLast(({ who }) => who === person.name)
    // He has named the next one, and not driven it yet.
    const isNext = next && next.at > last.to && idOf(next.vehicle) === Number(summary.TRACTORID)
    if (isNext && isStillOld(day)) continue
    if (Number(summary.TRACTORID) !== truck.id)
      found.push(`${timeText(day)} has truck ${summary.TRACTORID} at the carrier, not ${truck.id}`)
    else if (!isRight)
      found.push(
        `${timeText(day)} has ${begin}-${end} at the carrier, not ${Math.round(first)}-${Math.round(most)}`,
      )
  }
  return found
}
