import { type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type NewElogRow } from '../../records/log/elogRow.ts'
import { setAuthority } from '../rows/authority.ts'
import { byStart, clearSpan, covers, type DayRow, isDutyRow, isMoveRow, overlap } from '../rows/dayRows.ts'
import { movesByDuty, movesOver } from '../specialMoves.ts'

/** Puts the duty in the place of whatever lies there. Whether recorded driving may give way, `changeDay` decides. */
export function spliceDuty(rows: DayRow[], duty: NewElogRow, moveType?: MoveType): DayRow[] {
  const spliced = { ...duty, odometer: odometerBefore(rows, duty) }
  const moves = movesByDuty(rows.filter(isMoveRow), rows.filter(isDutyRow).sort(byStart))
  const day = [...rows.filter((row) => !isMoveRow(row)), ...moves].sort(byStart)
  const cleared = clearSpan(day, duty, (row) => behind(row, spliced))
  return [...cleared, spliced, ...movesOver(spliced, moveType)].map((row) => ({
    ...row,
    forceoff: duty.forceoff,
  }))
}

/** What goes on after the new duty does so from its place, and keeps what the driver has said of it. A special move doesn't. */
function behind(row: DayRow, duty: NewElogRow): DayRow {
  const isEdited = duty.eventstatus === BY_DRIVER && row.status !== DRIVING
  const { lat, lon, city, state, odometer, forceoff } = duty
  return {
    ...row,
    ...{ lat, lon, city, state, odometer, forceoff },
    eventstatus: isEdited ? BY_DRIVER : row.eventstatus,
    authority: setAuthority(row.authority, { moveType: NO_MOVE }),
  }
}

/** As the row before the last one that gives way has it; for the first row of the day, its own. */
function odometerBefore(rows: DayRow[], duty: DayRow): number {
  const duties = rows.filter(isDutyRow).sort(byStart)
  const last = duties.findLastIndex((row) => overlap(row, duty) || covers(duty, row))
  return (last < 0 ? undefined : duties[Math.max(0, last - 1)].odometer) ?? 0
}
