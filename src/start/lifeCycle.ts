/*
 * Ties the app to the phone's events: back button, pause and resume. A pause notes the time and
 * writes the log out; the resume measures from that time, and from the last motion test, what has
 * to be caught up.
 */
import { todayMidnight } from '../core/clock.ts'
import { deviceLog, flushDeviceLog } from '../core/deviceLog.ts'
import { setConnection } from '../core/screen/connection.ts'
import { topPage } from '../core/screen/pageStack.ts'
import { MINUTE } from '../core/units.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { phone } from '../platform/phone.ts'
import { checkForExcessDriving } from '../recording/excessDriving.ts'
import { appState } from '../records/appState.ts'
import { motion } from '../records/motion.ts'
import { exitApp } from './exit.ts'

let pausedAt = Date.now()

/** What the phone tells the app while it runs. */
export function hearLifeCycle(): void {
  phone.lifeCycle.onBackButton(exitApp)
  phone.lifeCycle.onPause(() => {
    pausedAt = Date.now()
    deviceLog('APP STATE CHANGE: App has been Suspended (pause)')
    void flushDeviceLog()
  })
  phone.lifeCycle.onResume(resume)
  void phone.device.sim().then((sim) => {
    if (sim === 'not readable') return
    setConnection({ simState: sim.simState, hasCellConnection: sim.deviceId !== '' })
  })
}

function resume(): void {
  deviceLog('APP STATE CHANGE: App has Resumed')
  const now = Date.now()
  // Zero means that no motion test has started yet, which does not count as sleep.
  const hasSlept = motion.lastStartMotionTest > 0 && now - motion.lastStartMotionTest > 6 * MINUTE
  // Must come before `lastResume` is set anew, or the difference would be 0 and the check would
  // never run.
  if (now - appState.lastResume > MINUTE && hasSlept) void checkForExcessDriving()
  appState.lastResume = now
  if (now - pausedAt > 3 * MINUTE && topPage() !== 'login') void setCurrentLogDate(todayMidnight())
}
