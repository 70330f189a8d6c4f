// The stretch of a log day that the driver chooses. Both ends are instants: a day of 23 or 25 hours needs no second clock.

import { HOUR, MINUTE } from '../../core/text/units.ts'
import { calendarOf, dayDelta, instantOf } from '../../core/time/clock.ts'

export type Carets = { start: number; end: number }
export type Caret = keyof Carets

const QUARTER = 15 * MINUTE

const lastQuarter = (time: number) => Math.floor(time / QUARTER) * QUARTER
const nextQuarter = (time: number) => Math.ceil(time / QUARTER) * QUARTER

/** As the row has it, in its own minutes. */
export function caretsOf(
  { startTime, endTime }: { startTime: number; endTime: number },
  day: number,
): Carets {
  const nextDay = dayDelta(day, 1)
  const start = Math.min(Math.max(startTime, day), nextDay - QUARTER)
  return { start, end: Math.min(Math.max(endTime, start + MINUTE), nextDay) }
}

/** A caret goes to the nearest quarter of an hour, and stops one short of the other. */
export function dragged(carets: Carets, caret: Caret, time: number, day: number): Carets {
  const quarter = lastQuarter(time + QUARTER / 2)
  const { start, end } = carets
  if (caret === 'start') return { start: Math.max(Math.min(quarter, lastQuarter(end - QUARTER)), day), end }
  return { start, end: Math.min(Math.max(quarter, nextQuarter(start + QUARTER)), dayDelta(day, 1)) }
}

/** To the quarter before or behind. */
export function stepped(carets: Carets, caret: Caret, way: 'earlier' | 'later', day: number): Carets {
  const time = carets[caret]
  const quarter = way === 'earlier' ? nextQuarter(time) - QUARTER : lastQuarter(time) + QUARTER
  return dragged(carets, caret, quarter, day)
}

type Reading = { hour: number; minute: number }

/** 10:08 is 10:15, and 23:53 midnight. */
export function quarterOf({ hour, minute }: Reading): Reading {
  const quarters = Math.round((hour * 60 + minute) / 15) % 96
  return { hour: Math.floor(quarters / 4), minute: (quarters % 4) * 15 }
}

/** To any minute. The other caret makes room. */
export function picked(carets: Carets, caret: Caret, reading: Reading, day: number): Carets {
  const nextDay = dayDelta(day, 1)
  if (caret === 'start') {
    const start = nearestInstant(reading, day, carets.start)
    return { start, end: start < carets.end ? carets.end : Math.min(start + QUARTER, nextDay) }
  }
  // No clock shows 24:00.
  const isMidnight = reading.hour === 0 && reading.minute === 0
  const end = isMidnight ? nextDay : nearestInstant(reading, day, carets.end)
  return { start: carets.start < end ? carets.start : Math.max(end - QUARTER, day), end }
}

/** In autumn the clock shows an hour twice: the caret stays in the one where it is. */
function nearestInstant(reading: Reading, day: number, time: number): number {
  const first = instantOf({ ...calendarOf(day), ...reading })
  const second = first + HOUR
  const isTwice = calendarOf(second).hour === reading.hour
  return isTwice && Math.abs(second - time) < Math.abs(first - time) ? second : first
}

/** The clock has shown this time an hour ago already. */
export const isSecondTime = (time: number) => calendarOf(time - HOUR).hour === calendarOf(time).hour
