import { MINUTE } from '../../core/text/units.ts'
import type { DayRow } from './dayRows.ts'
import { timeOf } from './heard.ts'

/** Cuts off the future. Rows of a file or of the server may have been written while a phone's clock ran ahead. */
export function untilNow<Row extends DayRow>(rows: Row[], now: number): Row[] {
  // The log tells the present minute up to its end.
  const end = now + MINUTE
  return rows
    .filter((row) => row.starttime <= now && timeOf(row) <= now)
    .map((row) => ({ ...row, endtime: Math.min(row.endtime, end) }))
}
