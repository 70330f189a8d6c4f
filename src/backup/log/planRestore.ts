import { joinDay } from '../../elog/plans/joinDay.ts'
import { isAssumed } from '../../elog/rows/claim.ts'
import {
  type DayPlan,
  type DayRow,
  isDutyOrMove,
  isMoveRow,
  isRecordedDriving,
  isSameRow,
  outsideOf,
  planTo,
  tellsTime,
} from '../../elog/rows/dayRows.ts'
import { goesAgain, heardOf } from '../../elog/rows/heard.ts'
import { untilNow } from '../../elog/rows/untilNow.ts'
import { CERTIFIED, DRIVING, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'

/** With `duty statuses`, certification, inspections and the like stay as they are. */
export type Restored = 'whole days' | 'duty statuses'

const isUnsigned = ({ status }: DayRow) => status !== CERTIFIED

/** Brings back the days that the file tells, without their certification. Rows from the future are left out. */
export function planRestore(rows: ElogRow[], file: NewElogRow[], restored: Restored, now: number): DayPlan {
  const isWhole = restored === 'whole days'
  const fileRows = untilNow(isWhole ? file.filter(isUnsigned) : file.filter(isDutyOrMove), now)
  const days = new Set(fileRows.map(({ logdate }) => logdate))
  const source = isWhole ? 'earlier state' : 'accepted change'
  const back = [...days].flatMap((day) => {
    const [own, copy] = [rows, fileRows].map((all) => all.filter(({ logdate }) => logdate === day))
    const open = own.filter(isUnsigned)
    const joined = joinDay(open, isWhole ? copy : besideDriving(copy, open), { source })
    // A day that stays the same keeps its certification. One that changes isn't what the driver has signed.
    return isSameDay(open, joined) ? own : joined
  })
  const marked = back.map((row) => goesAgain({ ...row, uploaded: heardOf(row, rows) }))
  return planTo(rows, [...rows.filter(({ logdate }) => !days.has(logdate)), ...marked])
}

/**
 * The office's proposal without those duties for which the phone has recorded driving. The office may make a special move of that, or name another
 * truck. Where it wants plain work instead, the truck would have moved without a driver.
 */
function besideDriving(proposed: DayRow[], own: DayRow[]): DayRow[] {
  const moves = proposed.filter(isMoveRow)
  const driven = own.filter(isRecordedDriving).flatMap((row) => outsideOf(row, moves))
  return proposed.flatMap((row) =>
    isMoveRow(row) || row.status === DRIVING ? [row] : outsideOf(row, driven),
  )
}

const isSameDay = (own: DayRow[], joined: DayRow[]) =>
  own.length === joined.length && joined.every((row) => own.some((other) => isSameRow(row, other)))

/** Whether the phone knew nothing of the day: then all that it holds is the file's, and so the file's certification still counts. */
export const isLost = (day: number, rows: ElogRow[]) =>
  !rows.some((row) => row.logdate === day && tellsTime(row) && !isAssumed(row))
