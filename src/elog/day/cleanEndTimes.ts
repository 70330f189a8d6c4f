import { tuning } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/clock.ts'
import { MINUTE } from '../../core/units.ts'
import type { ElogRow } from '../../records/elogRow.ts'
import { changeDay, type DayPlan, NO_CHANGE } from '../changeDay.ts'
import { byStart, covers, hasSpan, isDutyRow } from '../dayRows.ts'

/** A phone that went to sleep shortly before midnight has left the day's last duty a little short. */
export function cleanEndTimes(): void {
  const first = dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK)
  const lastDay = dayDelta(todayMidnight(), -1)
  void changeDay(first, planToMidnight, { lastDay, evenCertified: true, once: true })
}

export function planToMidnight(rows: ElogRow[]): DayPlan {
  const days = [...new Set(rows.map(({ logdate }) => logdate))]
  return { ...NO_CHANGE, updates: days.flatMap((day) => stretched(rows, day)) }
}

function stretched(rows: ElogRow[], day: number): ElogRow[] {
  const midnight = dayDelta(day, 1)
  const isOfDay = (row: ElogRow) => row.logdate === day && covers({ starttime: day, endtime: midnight }, row)
  const last = rows
    .filter((row) => isDutyRow(row) && isOfDay(row))
    .toSorted(byStart)
    .at(-1)
  if (!last || last.endtime === midnight || last.endtime < midnight - 5 * MINUTE) return []
  // A special move ends with the duty under it.
  return rows.filter(hasSpan(last)).map((row) => ({ ...row, endtime: midnight }))
}
