// The stretch of a log day that the driver chooses. Both ends are instants, so days of 23 or 25 hours need no special case.

import { HOUR, MINUTE } from '../../core/text/units.ts'
import { calendarOf, dayDelta, instantOf } from '../../core/time/clock.ts'

export type Carets = { start: number; end: number }
export type Caret = keyof Carets

const QUARTER = 15 * MINUTE

const lastQuarter = (time: number) => Math.floor(time / QUARTER) * QUARTER
export const nextQuarter = (time: number) => Math.ceil(time / QUARTER) * QUARTER

/** The carets at the row's start and end, to the minute. */
export function caretsOf(
  { startTime, endTime }: { startTime: number; endTime: number },
  day: number,
): Carets {
  const nextDay = dayDelta(day, 1)
  const start = Math.min(Math.max(startTime, day), nextDay - MINUTE)
  return { start, end: Math.min(Math.max(endTime, start + MINUTE), nextDay) }
}

/** A dragged caret jumps to the nearest quarter of an hour. It stops at the last one before the other caret: with a start at 10:04, the end comes down to 10:15. */
export function dragged({ start, end }: Carets, caret: Caret, time: number, day: number): Carets {
  const quarter = lastQuarter(time + QUARTER / 2)
  if (caret === 'start') return { start: Math.max(Math.min(quarter, nextQuarter(end) - QUARTER), day), end }
  return { start, end: Math.min(Math.max(quarter, lastQuarter(start) + QUARTER), dayDelta(day, 1)) }
}

/** Moves a caret to the previous or next quarter of an hour. */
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

/** Sets a caret to any minute. If it passes the other one, that one moves, too. */
export function picked(carets: Carets, caret: Caret, reading: Reading, day: number): Carets {
  const nextDay = dayDelta(day, 1)
  if (caret === 'start') {
    const start = nearestInstant(reading, day, carets.start)
    return { start, end: start < carets.end ? carets.end : Math.min(start + QUARTER, nextDay) }
  }
  // The end of the day is picked as 0:00, as no clock shows 24:00.
  const isMidnight = reading.hour === 0 && reading.minute === 0
  const end = isMidnight ? nextDay : nearestInstant(reading, day, carets.end)
  return { start: carets.start < end ? carets.start : Math.max(end - QUARTER, day), end }
}

/** When the clocks go back, 1:30 comes twice. Takes the one that is nearer to where the caret is. */
function nearestInstant(reading: Reading, day: number, time: number): number {
  const first = instantOf({ ...calendarOf(day), ...reading })
  const second = first + HOUR
  const isTwice = calendarOf(second).hour === reading.hour
  return isTwice && Math.abs(second - time) < Math.abs(first - time) ? second : first
}

/** True for the second of two equal hours, when the clocks have gone back. */
export const isSecondTime = (time: number) => calendarOf(time - HOUR).hour === calendarOf(time).hour
