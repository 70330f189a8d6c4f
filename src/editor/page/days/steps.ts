import { record } from '../../../core/record.ts'
import { showToast } from '../../../core/screen/prompts/messages.ts'
import { SECOND } from '../../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../core/time/clock.ts'
import { timeSince } from '../../../core/time/timeSince.ts'
import { missingCerts } from '../../../elog/day/missingCerts.ts'
import { currentLogDate, setCurrentLogDate } from '../../../elog/day/shownDay.ts'
import { fillEldGaps } from '../../../elog/fillEldGaps.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { getViolations, recalculateViolations } from '../../../hos/violations.ts'
import { hoursLeft } from '../../../records/log/hoursLeft.ts'
import { editMissingDuty } from '../../duty/editDuty.ts'
import { closePanel } from '../../panels.ts'

/** The arrows reach the days that the phone always holds. */
const ARROW_DAYS = 14

const lastStep = record(() => ({ at: 0 }))

export const logIsToday = () => currentLogDate() >= todayMidnight()
export const logIsBeginning = () => currentLogDate() === dayDelta(todayMidnight(), -ARROW_DAYS)

/** Shows another log day, today at the latest. What a panel holds belongs to the day before, so that is stored first. */
export async function showDay(day: number): Promise<void> {
  const next = Math.min(day, todayMidnight())
  // Who comes back to the day that he left finds what he was typing.
  if (next !== currentLogDate()) await closePanel()
  await setCurrentLogDate(next)
  void missingCerts()
  void getViolations(currentLogDate())
}

export async function setPrevLogDate(): Promise<void> {
  if (mustWait() || logIsBeginning()) return
  lastStep.at = Date.now()
  await showDay(dayDelta(currentLogDate(), -1))
}

/** The second tap of a double tap doesn't count. */
export async function setNextLogDate(): Promise<void> {
  if (mustWait() || logIsToday() || timeSince(lastStep.at) < SECOND) return
  lastStep.at = Date.now()
  await showDay(dayDelta(currentLogDate(), 1))
}

/** With `force` also in a moving truck: the driver has left the page alone. */
export async function goToTodayLog({ force = false } = {}): Promise<void> {
  if (force || !mustWait()) await showDay(todayMidnight())
}

/** Shows the first day of the cycle that lacks a duty, and fills its hole. What only the server knows, the driver tells. */
export async function goToDateWithMissing(): Promise<void> {
  const day = hoursLeft.missingDutyDate
  if (mustWait() || !day) return
  await showDay(day)
  const isFixed = (await fillEldGaps(day, { force: true })) === 'filled'
  // The hours of each later day count it.
  void recalculateViolations(day)
  if (isFixed) showToast('A missing entry has been fixed!', 'long')
  else await editMissingDuty()
}
