import {
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  MOVE_STATUS,
  type MoveType,
  NO_MOVE,
} from '../../records/log/duty.ts'
import { type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { countsAsIn } from '../rows/authority.ts'
import { mayGoOnIn } from '../rows/claim.ts'
import {
  byStart,
  type DayRow,
  hasSpan,
  isDutyRow,
  isInSameTruck,
  isOtherDrive,
  isRecordedDriving,
  overlap,
  truckOfBoth,
} from '../rows/dayRows.ts'

const MOVES = [IN_YARD_MOVE, IN_PERSONAL_CONVEYANCE] as const

/** Adds a duty to a day's rows. If it meets an equal one, that row grows instead. */
export function withDuty(rows: DayRow[], duty: NewElogRow, moveType?: MoveType): DayRow[] {
  if (isBarred(rows, duty)) return rows

  const touches = (row: DayRow, grown: DayRow) =>
    row.starttime <= grown.endtime &&
    grown.starttime <= row.endtime &&
    isSameRecord(rows, row, duty, moveType)
  // A row inside the new duty is joined whatever its truck or special move. Else the log would tell its time twice.
  const isInside = (row: DayRow, grown: DayRow) =>
    isSameDuty(row, duty) && grown.starttime < row.starttime && row.endtime < grown.endtime

  let grown: DayRow = duty
  const others: DayRow[] = []
  for (const row of rows.toSorted(byStart)) {
    if (touches(row, grown) || isInside(row, grown)) grown = joined(row, grown)
    else others.push(row)
  }
  return [...others, grown].sort(byStart)
}

/** The driver can't enter a duty over recorded driving, nor the same one twice. */
const isBarred = (rows: DayRow[], duty: NewElogRow) =>
  duty.eventstatus !== RECORDED &&
  rows.some(
    (row) =>
      (isRecordedDriving(row) && overlap(row, duty)) ||
      (row.status === duty.status && row.eventstatus === duty.eventstatus && hasSpan(row)(duty)),
  )

/** Whether row and duty may become one row. Never if the duty's special move isn't known (no `moveType`). */
export const isSameRecord = (rows: DayRow[], row: DayRow, duty: DayRow, moveType?: MoveType) =>
  moveType !== undefined &&
  isSameDuty(row, duty) &&
  mayGoOnIn(row, duty) &&
  !isOtherDrive(row, duty) &&
  moveTypeOf(rows, row) === moveType

const isSameDuty = (row: DayRow, duty: DayRow) =>
  isDutyRow(row) &&
  row.status === duty.status &&
  row.logdate === duty.logdate &&
  countsAsIn(row.authority) === countsAsIn(duty.authority)

/** The special move that begins with the duty. */
function moveTypeOf(rows: DayRow[], { starttime }: DayRow): MoveType {
  const begun = rows.filter((row) => row.starttime === starttime).map(({ status }) => status)
  return MOVES.find((type) => begun.includes(MOVE_STATUS[type])) ?? NO_MOVE
}

/** One row made of both. The earlier one keeps its `rowid` and what it says. */
function joined(row: DayRow, grown: DayRow): DayRow {
  const endtime = Math.max(row.endtime, grown.endtime)
  if (row.starttime > grown.starttime) return { ...grown, endtime }
  const reason = grown.reason ? `${grown.reason} ${row.reason.replace(grown.reason, '')}`.trim() : row.reason
  // The driver may have changed trucks meanwhile: then the later odometer is another truck's.
  const odometer = row.odometer || (isInSameTruck(row, grown) ? grown.odometer : null)
  return { ...row, endtime, reason, odometer, assetid: truckOfBoth(row, grown) }
}
