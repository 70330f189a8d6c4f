import { build } from '../../core/build.ts'
import { CERTIFIED, type ElogRow } from '../../records/log/elogRow.ts'
import { changeDay, NO_CHANGE } from '../changeDay.ts'
import { type DayPlan, isDutyRow } from '../rows/dayRows.ts'
import { hasNote, OIL_FIELD, withNote } from '../rows/notes.ts'

/** Adds the oil-field note to each duty that lacks it, as rows from the server may. Only in the build for oil-field carriers. */
export function noteOilField(day: number, rows: ElogRow[]): void {
  const isCertified = rows.some(({ status }) => status === CERTIFIED)
  if (build.ogm && !isCertified && planNotes(rows).updates.length > 0) void changeDay(day, planNotes)
}

function planNotes(rows: ElogRow[]): DayPlan {
  const lacking = rows.filter((row) => isDutyRow(row) && !hasNote(row.reason, OIL_FIELD))
  const updates = lacking.map((row) => ({ ...row, reason: withNote(row.reason, OIL_FIELD) }))
  return { ...NO_CHANGE, updates }
}
