import { isConfigTrue, storeSettings } from '../../config/settings.ts'
import { MINUTE } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { hasSleptWhileDriving } from '../../elog/fillEldGaps.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { dutyAfterDriving, startMotionTest } from '../../engine/motion/motionTest.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { isClockBehind, waitForClock } from '../clock/trustedClock.ts'
import { askAfterPause } from '../day/askUntold.ts'
import { endLongSleep } from '../day/longSleep.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { findUnidentifiedDriving } from '../unidentified/unidentifiedDriving.ts'

const { after } = ownTimers()

/** Notes that the app is awake; its timers call this. If the phone has slept while its driver drove, that driving ends first. */
export async function noteAwake(): Promise<void> {
  if (isClockBehind()) return waitForClock()
  endLongSleep()
  if (hasSleptWhileDriving()) await checkForExcessDriving()
  else appState.lastAwakeAt = Date.now()
}

/** The phone has slept. Driving doesn't go on in the log for as long: it ends some minutes after the app last saw it. */
export async function checkForExcessDriving(): Promise<void> {
  if (appState.adminMode || isClockBehind()) return
  endLongSleep()
  if (hasSleptWhileDriving()) await endDriving()
  else if (duty.currentDuty !== SLEEPER) startMotionTest()

  if (isConfigTrue('RESTART_APP_ON_EXTENDED_SLEEP')) phone.lifeCycle.reload()
  else after('driving while the phone slept', MINUTE, findUnidentifiedDriving)
}

async function endDriving(): Promise<void> {
  const now = Date.now()
  const { lastAwakeAt } = appState
  const minutes = Math.floor((now - lastAwakeAt) / MINUTE)
  // If the truck moves now, the driver may have driven all the time. If it stands, he has arrived, and the phone slept there.
  after('rest of the drive', MINUTE, () => {
    if (isTruckMoving()) void askAfterPause(lastAwakeAt, true)
    void storeSettings({ DRIVE_LEFT_AT: 0 })
  })
  // If the app ends within that minute, the next run asks, as after a drive in which the app ended.
  void storeSettings({ DRIVE_LEFT_AT: lastAwakeAt })
  const { duty: to } = dutyAfterDriving()
  const text = `App went to sleep for ${minutes} minutes and resumed at ${formatDate(now, 'MM/DD/YYYY')}, updating to ${getStatusDesc(to)?.toLowerCase()}`
  await setCurrentDuty(to, { isNoticed: true })
  await saveEldEdits(text, { type: AUDIT_NOTE })
}
