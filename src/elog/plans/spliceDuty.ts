import { type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type NewElogRow } from '../../records/log/elogRow.ts'
import { setAuthority } from '../rows/authority.ts'
import { isAssumed, isSaidByOffice, said, saidAt } from '../rows/claim.ts'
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
  const cleared = clearSpan(day, duty, (rest, whole) => behind(rest, whole, spliced))
  return [...cleared, spliced, ...movesOver(spliced, moveType)].map((row) => ({
    ...row,
    forceoff: duty.forceoff,
  }))
}

/** What goes on after the new duty does so from its place, and keeps what the driver has said of it. A special move doesn't. */
function behind(rest: DayRow, whole: DayRow, duty: NewElogRow): DayRow {
  const { lat, lon, city, state, odometer, forceoff } = duty
  const authority = setAuthority(rest.authority, { moveType: NO_MOVE })
  const goesOn = { ...rest, lat, lon, city, state, odometer, forceoff, authority }
  if (isAssumed(whole)) return goesOn
  const isEdited = duty.eventstatus === BY_DRIVER && whole.status !== DRIVING
  // What the office has said there is his word now, too.
  const at = saidAt(isSaidByOffice(whole) ? duty : whole)
  return said({ ...goesOn, eventstatus: isEdited ? BY_DRIVER : rest.eventstatus }, at)
}
