import { record } from '../../../core/record.ts'
import { showToast } from '../../../core/screen/prompts/messages.ts'
import { SECOND } from '../../../core/text/units.ts'
import { dateDiffInDays, dayDelta, todayMidnight } from '../../../core/time/clock.ts'
import { timeSince } from '../../../core/time/timeSince.ts'
import { missingCerts } from '../../../elog/day/missingCerts.ts'
import { currentLogDate, setCurrentLogDate } from '../../../elog/day/shownDay.ts'
import { fillEldGaps } from '../../../elog/fillEldGaps.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { getViolations } from '../../../hos/violations.ts'
import { hoursLeft } from '../../../records/log/hoursLeft.ts'
import { editMissingDuty } from '../../duty/editDuty.ts'
import { closePanel } from '../../panels.ts'

/** The arrows go back as far as the phone always holds the log. */
const ARROW_DAYS = 14

const lastStep = record(() => ({ at: 0 }))

export const logIsToday = () => currentLogDate() >= todayMidnight()
export const logIsBeginning = () => currentLogDate() === dayDelta(todayMidnight(), -ARROW_DAYS)
/** Whether the log day is so old that the phone has no summary of it. */
export const isPastEdit = (day = currentLogDate()) => dateDiffInDays(day, todayMidnight()) > ARROW_DAYS

/** Shows another log day, today at the latest. An open panel belongs to the last one, so it is stored and closed first. */
export async function showDay(day: number): Promise<void> {
  const next = Math.min(day, todayMidnight())
  // For the same day the panel stays open, with what the driver is typing.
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

/** Ignores the second tap of a double tap. */
export async function setNextLogDate(): Promise<void> {
  if (mustWait() || logIsToday() || timeSince(lastStep.at) < SECOND) return
  lastStep.at = Date.now()
  await showDay(dayDelta(currentLogDate(), 1))
}

/** `force`: also in a moving truck. For the return to today that happens by itself. */
export async function goToTodayLog({ force = false } = {}): Promise<void> {
  if (force || !mustWait()) await showDay(todayMidnight())
}

/** Shows the first day of the cycle that has a gap, and fills it. If the phone can't, the driver is told what to do. */
export async function goToDateWithMissing(): Promise<void> {
  const day = hoursLeft.missingDutyDate
  if (mustWait() || !day) return
  await showDay(day)
  const isFixed = (await fillEldGaps(day, { force: true })) === 'filled'
  if (isFixed) showToast('A missing entry has been fixed!', 'long')
  else await editMissingDuty()
}
