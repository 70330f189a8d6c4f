import { storeSettings } from '../config/settings.ts'
import { duty } from '../records/log/duty.ts'
import { isClockBehind, rightTime } from './clock/trustedClock.ts'
import { isTodayReady } from './day/todayReady.ts'
import { carryOn, movedTo, type Present, runOut } from './minute/runningDuty.ts'
import { changeToday, presentDuty, type TodaysChange } from './todaysLog.ts'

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
    void rightTime().then((at) => tell(movedTo(before, at), movedTo(present, at), false))
    return 'no time'
  }
  const [outcome] = await Promise.all([tell(before, present, hasSlept), settings])
  return outcome
}

async function tell(before: Present, present: Present, hasSlept: boolean): Promise<TodaysChange> {
  await isTodayReady()
  return changeToday(present.row.endtime, (rows) => carryOn(runOut(rows, before, hasSlept), present))
}
