import { tuning } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../changeDay.ts'
import { certifiedDays, covers, type DayPlan, hasSpan, lastDuty } from '../rows/dayRows.ts'

/** Lengthens a past day's last duty to midnight if it ends shortly before, as at 23:57: the phone had gone to sleep. */
export const cleanEndTimes = (): Promise<DayChange> =>
  changeDay(dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK), planToMidnight, {
    lastDay: dayDelta(todayMidnight(), -1),
    once: true,
  })

export function planToMidnight(rows: ElogRow[]): DayPlan {
  const certified = certifiedDays(rows)
  const open = new Set(rows.map(({ logdate }) => logdate).filter((day) => !certified.has(day)))
  return { ...NO_CHANGE, updates: [...open].flatMap((day) => stretched(rows, day)) }
}

function stretched(rows: ElogRow[], day: number): ElogRow[] {
  const midnight = dayDelta(day, 1)
  const isOfDay = (row: ElogRow) => row.logdate === day && covers({ starttime: day, endtime: midnight }, row)
  const last = lastDuty(rows.filter(isOfDay))
  if (!last || last.endtime === midnight || last.endtime < midnight - 5 * MINUTE) return []
  // A special move ends with the duty under it.
  return rows.filter(hasSpan(last)).map((row) => ({ ...row, endtime: midnight }))
}
