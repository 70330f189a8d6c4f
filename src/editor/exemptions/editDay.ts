import { dayDelta } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { type ChangeOptions, changeDay } from '../../elog/changeDay.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { text } from '../../i18n/text.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'

export const tellLocked = (hint = '') => tellUnstored('locked', 'exemption', hint)

/** What the driver asks for on a log day. False when it doesn't stand: he has been told why. */
export async function editDay(
  day: number,
  plan: (rows: ElogRow[]) => DayPlan,
  options: ChangeOptions = {},
): Promise<boolean> {
  const outcome = await changeDay(day, plan, { ...options, once: true })
  if (outcome === 'changed' || outcome === 'unchanged') return true
  await (outcome === 'locked' ? tellWhichIsLocked(day, options) : tellUnstored(outcome, 'exemption'))
  return false
}

/** The day that he sees may be open, and one behind it certified. */
async function tellWhichIsLocked(day: number, { lastDay = day }: ChangeOptions): Promise<void> {
  let locked = day
  while (locked < lastDay && !(await checkElogLock(locked))) locked = dayDelta(locked, 1)
  await tellLocked(locked === day ? '' : text('First unlock that of {0}.', formatDate(locked, 5)))
}
