import { dayDelta } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { type ChangeOptions, changeDay } from '../../elog/changeDay.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { text } from '../../i18n/text.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'

export const tellLocked = (hint = '') => tellUnstored('locked', 'exemption', hint)

/** Changes a log day as the driver wants it. False if the log refused: he has been told why. */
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

/** The change may concern several days. Names the certified one, as the driver may see another one that is open. */
async function tellWhichIsLocked(day: number, { lastDay = day }: ChangeOptions): Promise<void> {
  let locked = day
  while (locked < lastDay && !(await checkElogLock(locked))) locked = dayDelta(locked, 1)
  await tellLocked(locked === day ? '' : text('First unlock that of {0}.', formatDate(locked, 'MM/DD/YYYY')))
}
