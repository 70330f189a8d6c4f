import { HOUR } from '../../core/text/units.ts'
import type { DayRow, Span } from '../../elog/rows/dayRows.ts'
import { isDriving, isWork, timeIn } from '../duties.ts'
import type { Limits } from '../rules/allowances.ts'

export type Shift = {
  /** The end of a full rest, or of the first rest of a split. */
  starttime: number
  /** When the shift takes effect. After a split that is the end of the second rest, although its hours count from the end of the first. */
  countsFrom: number
  /** Rests that don't count towards the window, sorted by start. Where two of them overlap, the time counts once. */
  leftOut: Span[]
}

/** When the window ends for a shift that has run until `time`. Each rest that it leaves out puts the end off. */
export const windowEnd = ({ starttime, leftOut }: Shift, time: number, { window }: Limits) =>
  starttime + window + timeIn(leftOut, starttime, time)

/** In ms. Negative where the driver has had more than the shift allows. */
export const leftOf = (shift: Shift, time: number, duties: DayRow[], limits: Limits) => ({
  window: windowEnd(shift, time, limits) - time,
  driving: limits.driving * HOUR - timeIn(duties.filter(isDriving), shift.starttime, time),
  onDuty: limits.onDuty * HOUR - timeIn(duties.filter(isWork), shift.starttime, time),
})
