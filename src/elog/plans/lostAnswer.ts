// The phone sent a log day, and the carrier's answer got lost. The carrier's copy of the day, downloaded later, shows whether it has arrived.
// An example: the phone sent on duty 7-9, and has deleted it since. If the copy has on duty 7-9, it arrived, and the carrier must hear of the
// deletion. If the copy lacks it, there is nothing to take back.
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import { type DayPlan, type DayRow, planTo } from '../rows/dayRows.ts'
import { HEARD, heardOf, heardUntil, tellsBeginning } from '../rows/heard.ts'

/**
 * Changes nothing in the rows but `uploaded`, and notes what phone and carrier agree on by now. The carrier replaces whole days: it has all that was
 * `sent`, or nothing of it.
 */
export function planLostAnswer(rows: ElogRow[], copy: NewElogRow[], sent: DayRow[]): DayPlan {
  const hasArrived = sent.every((row) =>
    copy.some((other) => tellsBeginning(other, row) && other.endtime >= row.endtime),
  )
  if (!hasArrived) return planTo(rows, rows)
  const heard = sent.map((row) => ({ ...row, uploaded: HEARD }))
  const marked = rows.map((row) => {
    const until = heardOf(row, heard)
    return until > heardUntil(row) ? { ...row, uploaded: until } : row
  })
  return { ...planTo(rows, marked), agreed: heard }
}
