import { dayDelta } from '../../core/time/clock.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { type DayPlan, type DayRow, isRecordedDriving, outsideOf } from '../rows/dayRows.ts'

/** Whether a plan takes away time that was recorded as driving. It may join, split and annotate the rows of that time. */
export function cutsDriving(rows: ElogRow[], { inserts, updates, deletes }: DayPlan): boolean {
  const touched = new Set([...updates, ...deletes].map(({ rowid }) => rowid))
  const isTouched = ({ rowid }: ElogRow) => touched.has(rowid)
  const staying = [...rows.filter((row) => !isTouched(row)), ...updates, ...inserts].filter(isRecordedDriving)
  return rows
    .filter((row) => isTouched(row) && isRecordedDriving(row))
    .flatMap((row) => outsideOf(withinItsDay(row), staying))
    .some(({ starttime, endtime }) => starttime < endtime)
}

/** The part of the row within its own log day. */
const withinItsDay = (row: DayRow): DayRow => ({
  ...row,
  starttime: Math.max(row.starttime, row.logdate),
  endtime: Math.min(row.endtime, dayDelta(row.logdate, 1)),
})
