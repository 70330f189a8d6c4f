import { MOVE_STATUS, type MoveType } from '../records/duty.ts'
import { OFF_DUTY, ON_DUTY, YARD_MOVE } from '../records/elogRow.ts'
import { byStart, covers, type DayRow, hasSpan, isDutyRow, isMoveRow } from './dayRows.ts'
import { newRow } from './newRow.ts'

/**
 * Lays the special moves of a day over their duties: each duty in which one begins, or which one covers, has a row of its
 * own with the same bounds.
 */
export function specialMoveMatchUp(rows: DayRow[]): DayRow[] {
  const duties = rows.filter(isDutyRow).sort(byStart)
  const laid = rows.filter(isMoveRow).flatMap((move) => layOver(duties, move))
  const moves = laid.filter((move, index) => index === laid.findIndex((other) => isSameMove(move, other)))
  return [...rows.filter((row) => !isMoveRow(row)), ...moves].sort(byStart)
}

function layOver(duties: DayRow[], move: DayRow): DayRow[] {
  const under = duties.filter((duty) => isUnder(duty, move))
  if (under.length === 0) return [move]
  return under.map(({ starttime, endtime }, index) => {
    const row = { ...move, starttime, endtime }
    return index === 0 ? row : { ...row, rowid: undefined }
  })
}

const isUnder = (duty: DayRow, move: DayRow) =>
  duty.status === dutyUnder(move.status) &&
  (covers(move, duty) || (duty.starttime <= move.starttime && move.starttime < duty.endtime))

/** Yard moves are on duty, personal conveyance is off duty. */
export const dutyUnder = (moveStatus: number) => (moveStatus === YARD_MOVE ? ON_DUTY : OFF_DUTY)

const isSameMove = (move: DayRow, other: DayRow) => move.status === other.status && hasSpan(move)(other)

/** Records the special move under which this duty runs. */
export function addNewSpecialMove(rows: DayRow[], duty: DayRow, moveType: MoveType | undefined): DayRow[] {
  if (!moveType) return rows
  const { starttime, endtime, lat, lon, city, state, odometer, assetid } = duty
  const place = { lat, lon, city, state, odometer, assetid }
  const move = newRow({ status: MOVE_STATUS[moveType], starttime, endtime, ...place })
  return specialMoveMatchUp([...rows, move])
}
