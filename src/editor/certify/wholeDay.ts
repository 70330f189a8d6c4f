import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { withDuty } from '../../elog/plans/withDuty.ts'
import { byStart, type DayRow, tellsTime } from '../../elog/rows/dayRows.ts'
import { dutyRow, truckOf } from '../../elog/rows/dutyRow.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { OFF_DUTY, SLEEPER } from '../../records/log/elogRow.ts'

/** Whether the duties cover the day from midnight to midnight. */
function isWhole(rows: DayRow[], day: number): boolean {
  const duties = rows.filter(tellsTime).sort(byStart)
  const starts = [...duties.map(({ starttime }) => starttime), dayDelta(day, 1)]
  return duties.length > 0 && starts[0] === day && duties.every(({ endtime }, i) => endtime === starts[i + 1])
}

export const isTodayOpen = (rows: DayRow[], day: number) =>
  day === todayMidnight() && !rows.some((row) => tellsTime(row) && row.endtime === dayDelta(day, 1))

/** The rest that fills today until midnight when the driver certifies it: sleeping if he sleeps, else off duty. */
export const restOfToday = () =>
  duty.currentDuty === SLEEPER
    ? ({ status: SLEEPER, name: 'sleeping' } as const)
    : ({ status: OFF_DUTY, name: 'off duty' } as const)

/** The day's rows, with today's rest extended to midnight. Undefined if the log has a gap. */
export function wholeDay(rows: DayRow[], day: number): DayRow[] | undefined {
  const isResting = duty.currentDuty <= SLEEPER
  const whole = isTodayOpen(rows, day) && isResting ? restedUntilMidnight(rows, day) : rows
  return isWhole(whole, day) ? whole : undefined
}

function restedUntilMidnight(rows: DayRow[], day: number): DayRow[] {
  const ends = rows.filter(tellsTime).map(({ endtime }) => endtime)
  if (ends.length === 0) return rows
  const rest = dutyRow({
    status: restOfToday().status,
    starttime: Math.max(...ends),
    endtime: dayDelta(day, 1),
    assetid: truckOf(day),
  })
  return withDuty(rows, rest, NO_MOVE)
}
