/*
 * Helpers that put log rows into comparable form and check a day's duties for gaps. Rows from the
 * phone and from the carrier both fit `Span`, so the same checks serve either.
 */
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { CERTIFIED, type ElogRow, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { timeText, type Week } from './week.ts'

export type Span = Pick<ElogRow, 'status' | 'starttime' | 'endtime'>

export const isDuty = ({ status }: Span) => status <= ON_DUTY

/**
 * Sorts a copy by start, status and end, so equal rows give equal text whatever their order.
 */
export const rowsText = (rows: Span[]) =>
  rows
    .toSorted(
      (one, other) =>
        one.starttime - other.starttime || one.status - other.status || one.endtime - other.endtime,
    )
    .map(({ status, starttime, endtime }) => `${status} ${timeText(starttime)}-${timeText(endtime)}`)
    .join(', ')

/**
 * A row counts for the day it starts in, even if it ends later.
 */
export const serverDay = ({ carrier, driver }: Pick<Week, 'carrier' | 'driver'>, day: number): Span[] =>
  carrier.holdings.logs[driver.id]
    .filter(({ STARTTIME }) => dayDelta(STARTTIME, 0) === day)
    .map(({ DUTYSTATUS, STARTTIME, ENDTIME }) => ({
      status: DUTYSTATUS,
      starttime: STARTTIME,
      endtime: ENDTIME,
    }))

export const isSigned = (week: Pick<Week, 'carrier' | 'driver'>, day: number) =>
  serverDay(week, day).some(({ status }) => status === CERTIFIED)

/**
 * Needs duties in order of time. Each must start where the one before ended: after 0:00-6:00, a
 * start at 7:00 is reported. Today may end within a minute of now.
 */
export function holeIn(duties: Span[], day: number): string | undefined {
  const ends = [day, ...duties.map(({ endtime }) => endtime)]
  const broken = duties.find(({ starttime }, place) => starttime !== ends[place])
  if (broken) return `A hole or an overlap before ${timeText(broken.starttime)}`
  const end = ends.at(-1)!
  const isWhole = day < todayMidnight() ? end === dayDelta(day, 1) : Math.abs(end - Date.now()) <= MINUTE
  return isWhole ? undefined : `The day ends at ${timeText(end)}`
}
