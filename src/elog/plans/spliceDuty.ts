import { type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type NewElogRow } from '../../records/log/elogRow.ts'
import { setAuthority } from '../rows/authority.ts'
import { isAssumed, isSaidByOffice, said, saidAt } from '../rows/claim.ts'
import {
  byStart,
  clearSpan,
  type DayRow,
  isDutyRow,
  isInSameTruck,
  isMoveRow,
  overlap,
} from '../rows/dayRows.ts'
import { movesByDuty, movesOver } from '../specialMoves.ts'

/**
 * Puts a duty in the place of all that the day tells of its time. Whether recorded driving may give way, `changeDay` decides. The odometer of `duty` is
 * that with which the day ended.
 */
export function spliceDuty(rows: DayRow[], duty: NewElogRow, moveType?: MoveType): DayRow[] {
  const own = rows.filter((row) => isDutyRow(row) && isInSameTruck(row, duty)).sort(byStart)
  const place = own.findIndex((row) => overlap(row, duty))
  // The truck's odometer is still that of the first duty that gives way. Where only the end of a drive does, the truck has come as far as that led.
  const stood = isEndOfDrive(own[place], duty) ? (own[place + 1] ?? duty) : own[place]
  const spliced = { ...duty, odometer: stood?.odometer ?? 0 }
  const moves = movesByDuty(rows.filter(isMoveRow), rows.filter(isDutyRow).sort(byStart))
  const day = [...rows.filter((row) => !isMoveRow(row)), ...moves].sort(byStart)
  const cleared = clearSpan(day, duty, (rest, whole) => behind(rest, whole, spliced))
  return [...cleared, spliced, ...movesOver(spliced, moveType)].map((row) => ({
    ...row,
    forceoff: duty.forceoff,
  }))
}

const isEndOfDrive = (row: DayRow | undefined, duty: NewElogRow) =>
  row?.status === DRIVING && row.starttime < duty.starttime && row.endtime <= duty.endtime

/**
 * The rest of a duty into which the new one was put: on duty 9-10 put into a rest 7-12 leaves off duty 10-12. It keeps its note and who said
 * it, but no special move. It begins where the new one was: since 7:00, the driver may have come home.
 */
function behind(rest: DayRow, whole: DayRow, duty: NewElogRow): DayRow {
  const { lat, lon, city, state, citydist, forceoff } = duty
  const authority = setAuthority(rest.authority, { moveType: NO_MOVE })
  const goesOn = { ...rest, lat, lon, city, state, citydist, forceoff, authority }
  if (isAssumed(whole)) return goesOn
  const isEdited = duty.eventstatus === BY_DRIVER && whole.status !== DRIVING
  // The driver has just edited the office's duty: the rest of it is his word now, too.
  const at = saidAt(isSaidByOffice(whole) ? duty : whole)
  return said({ ...goesOn, eventstatus: isEdited ? BY_DRIVER : rest.eventstatus }, at)
}
