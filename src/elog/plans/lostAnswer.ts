// The phone sent a log day, and the carrier's answer got lost. The carrier's copy of the day, downloaded later, shows whether it has arrived.
// An example: the phone sent on duty 7-9, and has deleted it since. If the copy has on duty 7-9, it arrived, and the carrier must hear of the
// deletion. If the copy lacks it, there is nothing to take back.
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import { type DayPlan, type DayRow, planTo, tellsTime } from '../rows/dayRows.ts'
import { HEARD, heardOf, heardUntil, isSameEvent, tellsBeginning } from '../rows/heard.ts'
import { isOffices } from './joinDay.ts'
import { isSaidAlike } from './joinSaid.ts'

/**
 * Changes nothing in the rows but `uploaded`, and notes what phone and carrier agree on by now. The carrier replaces whole days: it has all that was
 * `sent`, or nothing of it. What the copy says otherwise, without being the office's word, shows that nothing has arrived.
 */
export function planLostAnswer(rows: ElogRow[], copy: NewElogRow[], sent: DayRow[]): DayPlan {
  const isRepeated = (row: DayRow) =>
    copy.some(
      (other) =>
        tellsBeginning(other, row) &&
        other.endtime >= row.endtime &&
        (isOffices(other) || isSaidAlike(other, row)),
    )
  const isTakenBack = (row: DayRow) => !tellsTime(row) && !sent.some((other) => isSameEvent(other, row))
  if (!sent.every(isRepeated) || copy.some(isTakenBack)) return planTo(rows, rows)
  const heard = sent.map((row) => ({ ...row, uploaded: HEARD }))
  const marked = rows.map((row) => {
    const until = heardOf(row, heard)
    return until > heardUntil(row) ? { ...row, uploaded: until } : row
  })
  return { ...planTo(rows, marked), agreed: heard }
}
