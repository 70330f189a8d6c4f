import { tuning } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { certifiedDays, type DayPlan, isDutyRow } from '../../elog/rows/dayRows.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'

/** A duty without a town takes the town of the duty before it. */
export const fillBlankCityStates = (): Promise<DayChange> =>
  changeDay(dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK), planTowns, {
    lastDay: todayMidnight(),
  })

export function planTowns(rows: ElogRow[]): DayPlan {
  const certified = certifiedDays(rows)
  const updates: ElogRow[] = []
  let town: Pick<ElogRow, 'city' | 'state'> | undefined
  for (const row of rows.filter(isDutyRow)) {
    if (row.city && row.state) town = { city: row.city, state: row.state }
    else if (town && !certified.has(row.logdate)) updates.push({ ...row, ...town })
  }
  return { ...NO_CHANGE, updates }
}
