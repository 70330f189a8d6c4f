import { dayDelta } from '../../core/time/clock.ts'
import { joinDay } from '../../elog/plans/joinDay.ts'
import { isAssumed, said, saidAt } from '../../elog/rows/claim.ts'
import { type DayRow, isDutyOrMove, isDutyRow } from '../../elog/rows/dayRows.ts'
import {
  CERTIFIED,
  HOURS_DEFERRED,
  type NewElogRow,
  NON_CDL_DAY,
  SHORT_HAUL_DAY,
} from '../../records/log/elogRow.ts'

/** Puts a log day back into an earlier state, up to the end of that state's last duty. */
export function planEarlierState(rows: DayRow[], earlier: NewElogRow[], day: number): DayRow[] {
  const nextDay = dayDelta(day, 1)
  const point = earlier
    .filter(({ status, starttime }) => mayComeBack(status) && day <= starttime && starttime < nextDay)
    .map((row) => (isDutyOrMove(row) ? { ...row, endtime: Math.min(row.endtime, nextDay) } : row))
    // What a phone had only assumed is the driver's word now. Else the carrier's copy would bring back what he takes back.
    .map((row) => (isAssumed(row) ? said(row, saidAt(row)) : row))
  if (!point.some((row) => isDutyRow(row) && row.endtime > day)) return rows
  return joinDay(rows.filter(isNoClaim), point, { source: 'earlier state' })
}

/** Certifications don't come back, and neither do deferred hours: these would also change the next day. */
const mayComeBack = (status: number) => status !== CERTIFIED && status < HOURS_DEFERRED

/** False for a short-haul exemption that the driver has claimed since: it is removed. */
const isNoClaim = ({ status }: DayRow) => ![SHORT_HAUL_DAY, NON_CDL_DAY].includes(status)
