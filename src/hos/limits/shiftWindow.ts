import { HOUR } from '../../core/text/units.ts'
import type { DayRow, Span } from '../../elog/rows/dayRows.ts'
import { isDriving, isWork, timeIn } from '../duties.ts'
import type { Limits } from '../rules/allowances.ts'

export type Shift = {
  /** The end of a full rest, or of the first rest of a split. */
  starttime: number
  /** A split begins it only when the second rest is over. */
  countsFrom: number
  /** What its window leaves out, by start. Where two of them overlap, the time counts once. */
  leftOut: Span[]
}

/** Until when a driver may drive whose shift has run up to that time. */
export const windowEnd = ({ starttime, leftOut }: Shift, time: number, { window }: Limits) =>
  starttime + window + timeIn(leftOut, starttime, time)

/** What is left of a shift at that time, in ms. Below 0 there was too much. */
export const leftOf = (shift: Shift, time: number, duties: DayRow[], limits: Limits) => ({
  window: windowEnd(shift, time, limits) - time,
  driving: limits.driving * HOUR - timeIn(duties.filter(isDriving), shift.starttime, time),
  onDuty: limits.onDuty * HOUR - timeIn(duties.filter(isWork), shift.starttime, time),
})
