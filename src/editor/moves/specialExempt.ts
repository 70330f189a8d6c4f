import { cleanReason } from '../../core/text/texts.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { getViolations } from '../../hos/violations.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'
import { eLogData, type LogItem } from '../../records/log/eLogData.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { editDay } from '../exemptions/editDay.ts'
import { rewrittenNote } from '../notes/noteTexts.ts'

/**
 * Puts a duty of the shown day under the carrier's own exemption, or takes it out. `reason`: the duty's note on the screen.
 * Answers with the note as it is stored now.
 */
export async function setSpecialExempt(
  { startTime, reason }: Pick<LogItem, 'startTime' | 'reason'>,
  on: boolean,
): Promise<string> {
  const day = eLogData.currentLogDate
  const note = `|${specialExemption.specialExemptionDesc}|`
  // On the screen a note lacks some characters, so its text must be cleaned the same way to be found.
  const shown = reason.includes(note) ? note : cleanReason(note)
  const typed = reason.replace(shown, '').trim()
  const added = on ? note : ''
  const isStored = await editDay(day, (rows) => ({
    ...NO_CHANGE,
    updates: rows
      .filter((row) => isDutyRow(row) && row.starttime === startTime)
      .map((row) => ({ ...row, reason: rewrittenNote(row.reason, typed) + added })),
  }))
  if (!isStored) return reason
  await getViolations(day, { force: true })
  void getUnassignedDrivingFromLocal()
  return typed + added
}
