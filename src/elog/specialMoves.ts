import { MOVE_STATUS, type MoveType } from '../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY, YARD_MOVE } from '../records/log/elogRow.ts'
import { byStart, covers, type DayRow, hasSpan, isAt, isDutyRow, isMoveRow, overlap } from './rows/dayRows.ts'
import { newRow } from './rows/newRow.ts'

/**
 * Gives each special move the bounds of its duty. A yard move 9:10-9:20 within on duty 9-10 becomes 9-10. A move over several duties
 * becomes a row for each.
 */
export function specialMoveMatchUp(rows: DayRow[]): DayRow[] {
  const duties = rows.filter(isDutyRow).sort(byStart)
  const laid = rows.filter(isMoveRow).flatMap((move) => layOver(duties, move))
  const moves = laid.filter((move, index) => index === laid.findIndex((other) => isSameMove(move, other)))
  return [...rows.filter((row) => !isMoveRow(row)), ...moves].sort(byStart)
}

function layOver(duties: DayRow[], move: DayRow): DayRow[] {
  const covered = coveredBy(move, duties)
  const under = duties.filter((duty) => isBegunIn(move, duty) || covered.includes(duty))
  if (under.length === 0) return [move]
  return under.map(({ starttime, endtime }, index) => {
    const row = { ...move, starttime, endtime }
    return index === 0 ? row : { ...row, rowid: undefined }
  })
}

/**
 * Cuts special moves at the bounds of their duties, and joins those that meet within one duty. Unlike `specialMoveMatchUp`, it lengthens
 * none: a yard move 9:10-9:20 stays so.
 */
export function movesByDuty(moves: DayRow[], duties: DayRow[]): DayRow[] {
  const laid: DayRow[] = []
  for (const piece of moves.flatMap((move) => cutAtDuties(move, duties)).sort(byStart)) {
    const earlier = laid.at(-1)
    const goesOn = earlier?.status === piece.status && piece.starttime <= earlier.endtime
    const isSameDuty = duties.some((duty) => earlier && isBegunIn(earlier, duty) && isBegunIn(piece, duty))
    if (goesOn && isSameDuty) earlier.endtime = Math.max(earlier.endtime, piece.endtime)
    else laid.push({ ...piece })
  }
  return laid
}

function cutAtDuties(move: DayRow, duties: DayRow[]): DayRow[] {
  const under = duties.filter((duty) => duty.status === dutyUnder(move.status) && overlap(duty, move))
  if (under.length === 0) return [move]
  return under.map((duty, index) => ({
    ...move,
    rowid: index === 0 ? move.rowid : undefined,
    starttime: Math.max(move.starttime, duty.starttime),
    endtime: Math.min(move.endtime, duty.endtime),
  }))
}

/** The duties that the move covers from beginning to end. */
export const coveredBy = (move: DayRow, duties: DayRow[]) =>
  duties.filter((duty) => duty.status === dutyUnder(move.status) && covers(move, duty))

const isBegunIn = (move: DayRow, duty: DayRow) =>
  duty.status === dutyUnder(move.status) && isAt(move.starttime)(duty)

export const dutyUnder = (moveStatus: number) => (moveStatus === YARD_MOVE ? ON_DUTY : OFF_DUTY)

const isSameMove = (move: DayRow, other: DayRow) => move.status === other.status && hasSpan(move)(other)

/** The row of the special move under which this duty runs, if there is one. */
export function movesOver(duty: DayRow, moveType: MoveType | undefined): DayRow[] {
  if (!moveType) return []
  const { starttime, endtime, lat, lon, city, state, odometer, assetid } = duty
  const place = { lat, lon, city, state, odometer, assetid }
  return [newRow({ status: MOVE_STATUS[moveType], starttime, endtime, ...place })]
}

/** Adds the special move of a duty. The duty may have become a part of an earlier row: the move gets the bounds of that row. */
export const addNewSpecialMove = (rows: DayRow[], duty: DayRow, moveType: MoveType | undefined) =>
  moveType ? specialMoveMatchUp([...rows, ...movesOver(duty, moveType)]) : rows
