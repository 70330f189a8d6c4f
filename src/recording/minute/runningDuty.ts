import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin } from '../../core/time/clock.ts'
import { isSameRecord, withDuty } from '../../elog/plans/withDuty.ts'
import { said } from '../../elog/rows/claim.ts'
import {
  byStart,
  clearSpan,
  type DayRow,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  tellsTime,
} from '../../elog/rows/dayRows.ts'
import { addNewSpecialMove } from '../../elog/specialMoves.ts'
import { type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import type { AfterDriving } from '../../records/log/hisWord.ts'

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

/** If the phone has slept, driving goes on in the log for so long after its last minute. */
export const DRIVES_ON = 6 * MINUTE

/** Brings the log up to the end of the present minute. The time since its last row was the present duty, too. */
export function carryOn(rows: DayRow[], present: Running): DayRow[] {
  const { row, moveType } = present
  const last = lastDuty(rows)
  const isRunning = last && (isJustBefore(last, row) || hasNoRowYet(present, last))
  const starttime = Math.max(isRunning ? beginAfter(rows, last, present) : row.logdate, beginOf(present))
  if (starttime >= row.endtime) return rows
  const span = { ...row, starttime }
  return spread(clearSpan(rows, span), span, moveType)
}

const isJustBefore = (last: DayRow, row: NewElogRow) =>
  last.logdate === row.logdate || row.endtime - last.endtime <= DRIVES_ON

/** The driver chose his present duty in the last minute of recorded driving. Driving keeps that minute, so the new duty has no row yet. */
const hasNoRowYet = ({ row, since }: Running, last: DayRow) =>
  isRecordedDriving(last) && last.starttime === since && row.status !== last.status

/** A begin in the future doesn't count: a clock that ran ahead has noted it. */
const beginOf = ({ row, since = 0 }: Running) => (since <= row.starttime ? since : 0)

/** Another duty begins with the present minute, but takes no minute from driving that was recorded in it. */
function beginAfter(rows: DayRow[], last: DayRow, { row, moveType }: Running): number {
  const isDrivingOfThisMinute = isRecordedDriving(last) && last.starttime >= row.starttime
  if (isDrivingOfThisMinute || isSameRecord(rows, last, row, moveType)) return last.endtime
  return Math.min(last.endtime, row.starttime)
}

/**
 * Tells the duty `before` a change up to the present minute. If the phone `slept` while the driver drove, the driving ends some minutes
 * into the sleep, and the duty that follows it fills the rest.
 */
export function runOut(rows: DayRow[], before: Running, slept?: AfterDriving): DayRow[] {
  const { row, moveType } = before
  const last = lastDuty(rows)
  const begin = Math.max(last?.endtime ?? row.logdate, beginOf(before))
  const end = row.starttime
  const ranUntil = slept ? Math.min(last && !slept.isChosen ? begin + DRIVES_ON : begin, end) : end
  const extended =
    begin < ranUntil ? spread(rows, { ...row, starttime: begin, endtime: ranUntil }, moveType) : rows
  if (!slept || ranUntil === end) return extended
  const stood = { ...row, status: slept.duty, eventstatus: RECORDED, starttime: ranUntil, endtime: end }
  // Nobody has said that the driver stopped. His last word is of the time before the drive.
  return spread(extended, slept.isChosen ? stood : said(stood, before.since ?? ranUntil), NO_MOVE)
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

export const lastDuty = (rows: DayRow[]) => rows.filter(tellsTime).sort(byStart).at(-1)

/** Adds a duty, with a row for each log day that it touches. */
function spread(rows: DayRow[], duty: DayRow, moveType: MoveType): DayRow[] {
  const midnight = dayDelta(duty.starttime, 1)
  const part = { ...duty, logdate: dayDelta(duty.starttime, 0), endtime: Math.min(duty.endtime, midnight) }
  const extended = addNewSpecialMove(withDuty(rows, part, moveType), part, moveType)
  return duty.endtime <= midnight ? extended : spread(extended, { ...duty, starttime: midnight }, moveType)
}
