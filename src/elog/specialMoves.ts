import { MOVE_STATUS, type MoveType } from '../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY, YARD_MOVE } from '../records/log/elogRow.ts'
import { byStart, covers, type DayRow, isAt, isDutyRow, isMoveRow, overlap } from './rows/dayRows.ts'
import { newRow } from './rows/newRow.ts'

/** The rows, with a special move for each duty over which one runs. */
export const withMovesByDuty = (rows: DayRow[]): DayRow[] => [
  ...rows.filter((row) => !isMoveRow(row)),
  ...movesByDuty(rows.filter(isMoveRow), rows.filter(isDutyRow).sort(byStart)),
]

/** Cuts special moves at the bounds of their duties, and joins those that meet within one duty. */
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

/** The row of the special move under which this duty runs, if there is one. */
export function movesOver(duty: DayRow, moveType: MoveType | undefined): DayRow[] {
  if (!moveType) return []
  const { starttime, endtime, lat, lon, city, state, odometer, assetid } = duty
  const place = { lat, lon, city, state, odometer, assetid }
  return [newRow({ status: MOVE_STATUS[moveType], starttime, endtime, ...place })]
}

/** Adds the special move of a duty. The duty may have become a part of an earlier row, over which the move runs already: then that goes on. */
export const addNewSpecialMove = (rows: DayRow[], duty: DayRow, moveType: MoveType | undefined) =>
  moveType ? withMovesByDuty([...rows, ...movesOver(duty, moveType)]).sort(byStart) : rows
