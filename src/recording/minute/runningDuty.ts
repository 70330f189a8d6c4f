import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin } from '../../core/time/clock.ts'
import { isSameRecord, withDuty } from '../../elog/plans/withDuty.ts'
import {
  clearSpan,
  type DayRow,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  lastDuty,
} from '../../elog/rows/dayRows.ts'
import { placeAt } from '../../elog/rows/dutyRow.ts'
import { addNewSpecialMove } from '../../elog/specialMoves.ts'
import type { MoveType } from '../../records/log/duty.ts'
import { DRIVING, type NewElogRow } from '../../records/log/elogRow.ts'

// All plans here get the rows of yesterday and today, because a duty may run over midnight.

/** The duty that runs, in a row that spans the present minute. */
export type Running = {
  row: NewElogRow
  moveType: MoveType
  /** When the duty began. Time that the log lacks before that is a hole, and left to the repair. */
  since?: number
}

/** The same duty in the minute of another instant. */
export function movedTo({ row, moveType }: Running, at: number): Running {
  const starttime = roundLastMin(at)
  return { row: { ...row, logdate: dayDelta(at, 0), starttime, endtime: starttime + MINUTE }, moveType }
}

/** Brings the log up to the end of the present minute. The time since its last row was the present duty, too. */
export function carryOn(rows: DayRow[], present: Running): DayRow[] {
  const { row, moveType } = present
  const last = lastDuty(rows)
  const starttime = Math.max(last ? beginAfter(rows, last, present) : row.logdate, beginOf(present))
  if (starttime >= row.endtime) return rows
  // By now, his phone may be elsewhere.
  const span = { ...row, ...(starttime < row.starttime ? placeAt(starttime, row.status) : {}), starttime }
  return spread(clearSpan(rows, span), span, moveType)
}

/** A begin in the future doesn't count: a clock that ran ahead has noted it. */
export const beginOf = ({ row, since = 0 }: Running) => (since <= row.starttime ? since : 0)

/** Another duty begins with the present minute, but takes no minute from driving that was recorded in it. */
function beginAfter(rows: DayRow[], last: DayRow, { row, moveType }: Running): number {
  const isDrivingOfThisMinute = isRecordedDriving(last) && last.starttime >= row.starttime
  if (isDrivingOfThisMinute || isSameRecord(rows, last, row, moveType)) return last.endtime
  return Math.min(last.endtime, row.starttime)
}

/** Tells the duty `before` a change up to the present minute. */
export function runOut(rows: DayRow[], before: Running): DayRow[] {
  const { row, moveType } = before
  const begin = Math.max(lastDuty(rows)?.endtime ?? row.logdate, beginOf(before))
  const end = row.starttime
  return begin < end ? spread(rows, { ...row, starttime: begin, endtime: end }, moveType) : rows
}

/** Cuts duties in the future, which a clock that ran ahead has left. Driving stays, and so does all that follows it. */
export function withoutFuture(rows: DayRow[], now: number): DayRow[] {
  const drivesAt = Math.min(
    ...rows.filter((row) => row.status === DRIVING && row.starttime >= now).map((row) => row.starttime),
  )
  return rows.flatMap((row) => {
    const stays = row.endtime <= now || row.starttime >= drivesAt || row.status === DRIVING
    if (stays || !(isDutyRow(row) || isMoveRow(row))) return [row]
    return row.starttime < now ? [{ ...row, endtime: now }] : []
  })
}

export const isDrivingPast = ({ status, starttime, endtime }: DayRow, time: number) =>
  status === DRIVING && starttime < time && time < endtime

/** Adds a duty, with a row for each log day that it touches. */
const spread = (rows: DayRow[], duty: DayRow, moveType: MoveType) =>
  byDays(duty).reduce((all, part) => addNewSpecialMove(withDuty(all, part, moveType), part, moveType), rows)

/** The row as new rows, one for each log day that it touches. */
export function byDays(row: DayRow): DayRow[] {
  const midnight = dayDelta(row.starttime, 1)
  const part = { ...row, rowid: undefined, logdate: dayDelta(row.starttime, 0) }
  if (row.endtime <= midnight) return [part]
  return [{ ...part, endtime: midnight }, ...byDays({ ...row, starttime: midnight })]
}
