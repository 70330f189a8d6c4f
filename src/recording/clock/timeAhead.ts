// What a clock that ran ahead has left in the log, as far as the driver's word can take it back.
import { dayDelta } from '../../core/clock.ts'
import { MINUTE } from '../../core/units.ts'
import { certifiedDays, type DayRow, isDutyRow, isViolationRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, OFF_DUTY } from '../../records/log/elogRow.ts'
import { withoutFuture } from '../minute/runningDuty.ts'

/** To the app the leap of a clock is a sleep, and driving goes on some minutes into that. */
const BEGINNING_OF_LEAP = 10 * MINUTE

/**
 * Nothing happens in the time that a clock leaps over. So it didn't where the log has the driver at the wheel just after
 * `now`, or has him change his duty on a day that is over by its own account.
 */
export function isLivedTime(rows: DayRow[], now: number): boolean {
  const leaptFrom = now + BEGINNING_OF_LEAP
  const later = rows.filter((row) => isDutyRow(row) && row.endtime > Math.max(leaptFrom, row.starttime))
  const newestDay = Math.max(...later.map(({ logdate }) => logdate))
  return later.some(({ status, starttime, logdate }) =>
    starttime <= leaptFrom ? status === DRIVING : logdate < starttime && logdate < newestDay,
  )
}

/** Driving and certified days stay. */
export function withoutTimeAhead(rows: DayRow[], now: number): DayRow[] {
  const certified = certifiedDays(rows)
  const open = rows.filter(({ logdate }) => !certified.has(logdate))
  const left = withoutFuture(open, now)
  const emptied = new Set(
    open
      .map(({ logdate }) => logdate)
      .filter((day) => day >= dayDelta(now, 1) && !left.some((row) => isDutyRow(row) && row.logdate === day)),
  )
  return [
    ...rows.filter(({ logdate }) => certified.has(logdate)),
    ...left.filter((row) => !(isViolationRow(row) && emptied.has(row.logdate))),
    ...[...emptied].map(emptyDay),
  ]
}

/** The server replaces a day by the rows that it is sent, and would never hear of one without any. This one tells no time. */
const emptyDay = (day: number) => newRow({ status: OFF_DUTY, starttime: day, endtime: day })
