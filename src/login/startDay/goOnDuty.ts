import { showToast } from '../../core/screen/prompts/messages.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { setCurrentDuty } from '../../recording/dutyChange.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'

const isAtWork = () => duty.currentDuty === DRIVING || (duty.currentDuty > SLEEPER && duty.dayClockedIn)

/** Starting the day is work: sets On Duty, unless the driver is at work already. */
export async function goOnDuty(): Promise<void> {
  if (isAtWork()) return
  await fillEldGaps(todayMidnight(), { force: true })
  await wait(1750)
  // Meanwhile the truck may have set off, and the duty have become Driving.
  if (isAtWork()) return
  // The time during which the engine device may be silent, without a warning, begins now.
  engineLink.lastPluginCheck = Date.now()
  const stored = setCurrentDuty(ON_DUTY)
  void saveEldEdits('Start My Day, Duty Status set to On Duty', { type: APP_EVENT })
  showToast('Duty Status set to On-Duty.', 'long', 'top')
  await tellUnstored(await stored)
}
