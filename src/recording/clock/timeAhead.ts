// A clock that ran ahead has left rows in the future. They are cut, or moved back to their true time.

import { MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { saidAt, withClaimOf } from '../../elog/rows/claim.ts'
import {
  certifiedDays,
  clearSpan,
  type DayRow,
  isDutyRow,
  isMoveRow,
  isViolationRow,
  outsideOf,
  tellsTime,
} from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, OFF_DUTY } from '../../records/log/elogRow.ts'
import { isDrivingPast, withoutFuture } from '../minute/runningDuty.ts'
import { layInto } from './layInto.ts'

/** To the app, the leap of a clock looks like a sleep, and driving goes on in the log for some minutes of a sleep. */
const BEGINNING_OF_LEAP = 10 * MINUTE

/**
 * Whether the driver has really lived the time after `now`. Then the clock is wrong now, and didn't run ahead before. A clock that runs
 * ahead leaps over time in which nothing happens. So it didn't leap if the log has driving right after `now`, or a change of duty on a
 * later day that has ended.
 */
export function isLivedTime(rows: DayRow[], now: number): boolean {
  const leaptFrom = now + BEGINNING_OF_LEAP
  const later = rows.filter((row) => isDutyRow(row) && row.endtime > Math.max(leaptFrom, row.starttime))
  const newestDay = Math.max(...later.map(({ logdate }) => logdate))
  return later.some(({ status, starttime, logdate }) =>
    starttime <= leaptFrom ? status === DRIVING : logdate < starttime && logdate < newestDay,
  )
}

/** Cuts the log at `now`. Driving and certified days stay. */
export const withoutTimeAhead = (rows: DayRow[], now: number) =>
  cutAhead(rows, now, (open) =>
    withoutFuture(open, now).map((row) => saidBefore(now, row, saidAt(row) - now)),
  )

/** The clock showed 13:00 at 10:00: what the driver said then about the morning would outweigh all that he says before 13:00. */
const saidBefore = (now: number, row: DayRow, aheadBy: number): DayRow =>
  saidAt(row) > now ? withClaimOf(row, row, aheadBy) : row

/** The clock was ahead by `aheadBy` until `now`. What the driver did by that clock moves back to its true time. */
export function withTimeMovedBack(rows: DayRow[], now: number, aheadBy: number): DayRow[] {
  const certified = certifiedDays(rows)
  const movable = rows.filter((row) => (tellsTime(row) || isMoveRow(row)) && !certified.has(row.logdate))
  const livedFrom = beginOfLivedTime(movable, now)
  const lived = movable
    .flatMap((row) => outsideOf(row, [{ starttime: 0, endtime: livedFrom }]))
    .map((row) => ({ ...row, starttime: row.starttime - aheadBy, endtime: row.endtime - aheadBy }))
    .map((row) => saidBefore(now, row, aheadBy))
  const cut = (open: DayRow[]) =>
    withoutFuture(clearSpan(open, { starttime: livedFrom, endtime: Infinity }), now).map((row) =>
      saidBefore(now, row, aheadBy),
    )
  return layInto(cutAhead(rows, now, cut), lived)
}

/** When the driver first drove or changed his duty by the wrong clock. Rows before that only fill the time that the clock leapt over. */
function beginOfLivedTime(rows: DayRow[], now: number): number {
  const endOfSleptDrive = rows.find(
    (row) => isDrivingPast(row, now) && row.endtime <= now + BEGINNING_OF_LEAP,
  )?.endtime
  const lived = rows.filter(({ status, starttime, endtime, logdate }) =>
    status === DRIVING
      ? endtime > (endOfSleptDrive ?? now)
      : starttime > Math.max(endOfSleptDrive ?? now, logdate),
  )
  return Math.max(now, Math.min(...lived.map(({ starttime }) => starttime)))
}

function cutAhead(rows: DayRow[], now: number, cut: (open: DayRow[]) => DayRow[]): DayRow[] {
  const certified = certifiedDays(rows)
  const open = rows.filter(({ logdate }) => !certified.has(logdate))
  const left = cut(open)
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

/** A day without rows is never sent, and the carrier would keep its old copy. This row without any length replaces that. */
const emptyDay = (day: number) => newRow({ status: OFF_DUTY, starttime: day, endtime: day })
