import { MINUTE } from '../../core/text/units.ts'
import { joinDay } from '../../elog/plans/joinDay.ts'
import { type DayPlan, type DayRow, isDutyRow, isMoveRow, planTo } from '../../elog/rows/dayRows.ts'
import { goesAgain, heardOf, timeOf } from '../../elog/rows/heard.ts'
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'

/** `duty statuses`: certification, inspections and the like stay as they are. */
export type Restored = 'whole days' | 'duty statuses'

/** Puts the log days of a file back. A day of which the file tells nothing stays, and nothing comes back that hasn't happened yet. */
export function planRestore(rows: ElogRow[], file: NewElogRow[], restored: Restored, now: number): DayPlan {
  const isWhole = restored === 'whole days'
  const told = untilNow(isWhole ? file : file.filter((row) => isDutyRow(row) || isMoveRow(row)), now)
  const days = new Set(told.map(({ logdate }) => logdate))
  const source = isWhole ? 'earlier state' : 'accepted change'
  const back = [...days].flatMap((day) => {
    const [own, copy] = [rows, told].map((all) => all.filter(({ logdate }) => logdate === day))
    return joinDay(own, copy, { source })
  })
  const marked = back.map((row) => goesAgain({ ...row, uploaded: heardOf(row, rows) }))
  return planTo(rows, [...rows.filter(({ logdate }) => !days.has(logdate)), ...marked])
}

/** It may have been written by a clock that ran ahead. */
function untilNow(rows: NewElogRow[], now: number): DayRow[] {
  const end = now + MINUTE
  return rows
    .filter((row) => row.starttime <= now && timeOf(row) <= now)
    .map((row) => ({ ...row, endtime: Math.min(row.endtime, end) }))
}
