import { showMessage } from '../../core/screen/prompts/messages.ts'
import { type ChangeOptions, changeDay } from '../../elog/changeDay.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'

export const tellLocked = () => showMessage('Cannot modify a log that is locked.', 'LOG IS LOCKED', 'Ok')

const NOT_STORED = 'The phone could not store your change. Please try again.'

/** What the driver asks for on a log day. False when it doesn't stand: he has been told why. */
export async function editDay(
  day: number,
  plan: (rows: ElogRow[]) => DayPlan,
  options: ChangeOptions = {},
): Promise<boolean> {
  const outcome = await changeDay(day, plan, { ...options, once: true })
  if (outcome === 'changed' || outcome === 'unchanged') return true
  await (outcome === 'locked' ? tellLocked() : showMessage(NOT_STORED, 'NOT STORED', 'Ok'))
  return false
}
