import { storeSettings } from '../config/settings.ts'
import { duty } from '../records/log/duty.ts'
import { isClockBehind } from './clock/trustedClock.ts'
import { tellWhenClockIsRight } from './clock/waitingChanges.ts'
import { isTodayReady } from './day/todayReady.ts'
import type { Present } from './minute/runningDuty.ts'
import { presentDuty, type TodaysChange, tellChange } from './todaysLog.ts'

/**
 * The driver's duty or special move has just changed: the log tells the new one from the present minute on, and what was
 * `before` until then. An app that is killed in between finds the new one in its settings and goes on with it.
 */
export async function changeNow(before: Present, { hasSlept = false } = {}): Promise<TodaysChange> {
  const present = presentDuty()
  const settings = storeSettings({
    CURRENT_DUTY: duty.currentDuty,
    SPECIAL_MOVE_TYPE: duty.moveType,
    CURRENT_DUTY_SINCE: present.row.starttime,
  })
  if (isClockBehind()) {
    void tellWhenClockIsRight(before, present)
    return 'no time'
  }
  if (!duty.todayIsReady) await isTodayReady()
  const [outcome] = await Promise.all([tellChange(before, present, { hasSlept }), settings])
  return outcome
}
