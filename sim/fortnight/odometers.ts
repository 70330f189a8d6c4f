// The trucks' own odometers, against those of the log and of the carrier's days.
import { KM_CONV, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, homeZoneOf, todayMidnight } from '../../src/core/time/clock.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { summaryOf } from '../carrier/summaries.ts'
import { CLEARED_AT_KM } from '../truck/devices/serial/obdAdapter.ts'
import { timeText } from '../weeks/week.ts'
import { type Drive, milesAt } from './diary.ts'
import { readme } from './readme.ts'
import type { Person, World } from './world.ts'

/** Odometers are told in whole miles, and each engine a moment late. */
const MILES_OFF = 2
const SLACK = 2 * MINUTE

/** What the device may tell: some count since the fault codes were cleared, or in pieces of 5 metres. */
export function readings(make: World['make'], miles: number): number[] {
  if (make === 'OBD-II') return [miles, miles - CLEARED_AT_KM / KM_CONV]
  return make === 'J1939' ? [miles, miles * 0.999743] : [miles]
}

function isBetween({ make }: World, found: number, [least, most]: number[]): boolean {
  const highest = readings(make, most)
  return readings(make, least).some(
    (miles, place) => found >= miles - MILES_OFF && found <= highest[place] + MILES_OFF,
  )
}

/** The phone counts by itself. */
export const COUNTS = readme(
  "the phone counts the odometer on from the last one that the driver has entered or his log knows, or from 0. What others drive isn't in it until he enters the next one",
  'none',
)

export function rowOdometers(world: World, { name }: Person, rows: LogRow[]): string[] {
  const counted = new Map<string, number>()
  return rows.flatMap(({ STARTTIME, ASSETID, ODOMETER, DUTYSTATUS }) => {
    const truck = world.vehicles.find(({ id }) => id === ASSETID)
    const what = `${timeText(STARTTIME)} row ${DUTYSTATUS}`
    if (!truck || !ASSETID) return [`${what} names no truck`]
    const around = [-SLACK, SLACK].map((ms) => milesAt(world.diary, truck, STARTTIME + ms))
    const byOthers = world.diary.drives.filter(
      ({ who, vehicle, from }) => who !== name && vehicle === truck.name && from < STARTTIME,
    )
    const turn = `${ASSETID} ${byOthers.length}`
    if (world.make === COUNTS && !counted.has(turn)) counted.set(turn, around[0] - ODOMETER)
    return isBetween(world, ODOMETER + (counted.get(turn) ?? 0), around)
      ? []
      : [`${what} tells ${ODOMETER} in ${truck.name}, not ${around.map(Math.round)}`]
  })
}

const CENTRAL = homeZoneOf(-6)

/** What the carrier has of each day: its last truck, with the odometer at which he first drove it, and the last one. */
export function dayFigures(world: World, { driver }: Person, drives: Drive[], since: number): string[] {
  const found: string[] = []
  for (let day = dayDelta(since, 0); day <= todayMidnight(); day = dayDelta(day, 1)) {
    const driven = drives.filter(({ from, to }) => to > day && from < dayDelta(day, 1))
    if (driven.length === 0) continue
    const summary = summaryOf({ carrier: world.carrier.holdings, driver, zone: CENTRAL }, day)
    const truck = world.vehicles.find(({ name }) => name === driven.at(-1)!.vehicle)!
    const own = driven.filter(({ vehicle }) => vehicle === truck.name)
    const [first, last] = [own[0].miles[0], own.at(-1)!.miles[1]]
    const [begin, end] = [Number(summary.STARTODOMETER), Number(summary.ENDODOMETER)]
    const off = world.make === COUNTS ? first - begin : 0
    const isRight =
      isBetween(world, begin + off, [first, first]) &&
      // The present day tells the last one when it ends.
      isBetween(world, end + off, [day === todayMidnight() ? first : last, last])
    if (Number(summary.TRACTORID) !== truck.id)
      found.push(`${timeText(day)} has truck ${summary.TRACTORID} at the carrier, not ${truck.id}`)
    else if (!isRight) found.push(`${timeText(day)} has ${begin}-${end} at the carrier, not ${first}-${last}`)
  }
  return found
}
