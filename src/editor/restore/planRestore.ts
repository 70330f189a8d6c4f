import { dayDelta } from '../../core/time/clock.ts'
import {
  besides,
  type DayRow,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  isViolationRow,
  overlap,
  type Span,
} from '../../elog/rows/dayRows.ts'
import {
  CERTIFIED,
  HOURS_DEFERRED,
  type NewElogRow,
  NON_CDL_DAY,
  SHORT_HAUL_DAY,
} from '../../records/log/elogRow.ts'

/**
 * Puts a log day back into an earlier state, up to the end of that state's last duty. What has happened since stays: recorded
 * driving, around which the earlier duties are laid, inspections, fuel stops, and what the device noted.
 */
export function planRestore(rows: DayRow[], earlier: NewElogRow[], day: number): DayRow[] {
  const nextDay = dayDelta(day, 1)
  const point = earlier
    .filter(({ status, starttime }) => mayComeBack(status) && day <= starttime && starttime < nextDay)
    .map((row) => ({ ...row, endtime: hasLength(row) ? Math.min(row.endtime, nextDay) : row.endtime }))
  const end = Math.max(...point.filter(isDutyRow).map(({ endtime }) => endtime))
  if (!(end > day)) return rows

  const restored = { starttime: day, endtime: end }
  const driving = rows.filter((row) => isRecordedDriving(row) && overlap(row, restored))
  const staying = rows.flatMap((row) => {
    if (driving.includes(row) || isEvent(row) || row.starttime >= end) return [row]
    return hasLength(row) ? besides(row, [restored]) : []
  })
  const back = point.flatMap((row) => {
    if (hasLength(row)) return besides(row, driving).filter(lasts)
    return rows.some((own) => isEvent(own) && isSameEvent(row, own)) ? [] : [row]
  })
  return [...staying, ...back]
}

/** Deferred hours bind the next day, too: they stay as they are. */
const mayComeBack = (status: number) => status !== CERTIFIED && status < HOURS_DEFERRED

/** A duty, or the special move over it. Everything else is an event, or marks the day as a whole. */
const hasLength = (row: DayRow) => isDutyRow(row) || isMoveRow(row)
const lasts = ({ starttime, endtime }: Span) => starttime < endtime

/** Neither a duty of the driver, nor the radius that he claimed, nor what the rules made of it. */
const isEvent = (row: DayRow) =>
  !hasLength(row) && !isViolationRow(row) && ![SHORT_HAUL_DAY, NON_CDL_DAY].includes(row.status)
const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status &&
  (row.inspectionassetid || 0) === (other.inspectionassetid || 0) &&
  timeOf(row) === timeOf(other)
/** The row of an inspection has the bounds of its duty. */
const timeOf = ({ inspectiontime, starttime }: DayRow) => Number(inspectiontime) || starttime
