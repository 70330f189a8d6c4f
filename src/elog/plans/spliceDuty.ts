import { type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type NewElogRow, SLEEPER } from '../../records/log/elogRow.ts'
import { setAuthority } from '../rows/authority.ts'
import { byStart, clearSpan, covers, type DayRow, isDutyRow, isMoveRow, overlap } from '../rows/dayRows.ts'
import { movesByDuty, movesOver } from '../specialMoves.ts'

/** Puts the duty in the place of whatever lies there. Whether recorded driving may give way, `changeDay` decides. */
export function spliceDuty(rows: DayRow[], duty: NewElogRow, moveType?: MoveType): DayRow[] {
  const first = rows
    .filter(isDutyRow)
    .sort(byStart)
    .find((row) => overlap(row, duty) || covers(duty, row))
  // The truck stands where the duty had begun in which this one begins.
  const spliced = { ...duty, odometer: first?.odometer ?? 0 }
  const moves = movesByDuty(rows.filter(isMoveRow), rows.filter(isDutyRow).sort(byStart))
  const day = [...rows.filter((row) => !isMoveRow(row)), ...moves].sort(byStart)
  const cleared = clearSpan(day, duty, (row) => behind(row, spliced, day))
  return [...cleared, spliced, ...movesOver(spliced, moveType)].map((row) => ({
    ...row,
    forceoff: duty.forceoff,
  }))
}

/** What goes on after the new duty does so from its place, and keeps what the driver has said of it. A special move doesn't. */
function behind(row: DayRow, duty: NewElogRow, day: DayRow[]): DayRow {
  // The row with which he took this phone goes on with the rest that it had assumed, and stays apart by its origin.
  const isAssumed =
    row.status <= SLEEPER &&
    day.some(
      ({ status, eventstatus, starttime }) =>
        starttime === row.endtime && status === row.status && eventstatus === BY_DRIVER,
    )
  const isEdited = duty.eventstatus === BY_DRIVER && row.status !== DRIVING && !isAssumed
  const { lat, lon, city, state, odometer, forceoff } = duty
  return {
    ...row,
    ...{ lat, lon, city, state, odometer, forceoff },
    eventstatus: isEdited ? BY_DRIVER : row.eventstatus,
    authority: setAuthority(row.authority, { moveType: NO_MOVE }),
  }
}
