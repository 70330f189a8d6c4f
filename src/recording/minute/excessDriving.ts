import { dutySince } from '../../config/facts/dutySince.ts'
import { isConfigTrue, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { hasSlept } from '../../elog/fillEldGaps.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { lastMovedAt } from '../../engine/motion/motionTest.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { afterPause } from '../../records/log/pause.ts'
import { isClockBehind, waitForClock } from '../clock/trustedClock.ts'
import { askAfterPause } from '../day/askUntold.ts'
import { become } from '../dutyChange.ts'
import { findUnidentifiedDriving } from '../unidentified/unidentifiedDriving.ts'

const { after } = ownTimers()

/** Notes that the app is awake. Its timers call this, and whoever changes what the driver does. */
export async function noteAwake(): Promise<void> {
  if (isClockBehind()) return waitForClock()
  const { lastAwakeAt } = appState
  const isSleepOver = hasSlept() && getPeopleID() > 0
  appState.lastAwakeAt = Date.now()
  if (!isSleepOver) return
  await endSleep(lastAwakeAt)
  if (isConfigTrue('RESTART_APP_ON_EXTENDED_SLEEP')) phone.lifeCycle.reload()
}

async function endSleep(sleptAt: number): Promise<void> {
  const did = { ...duty, duty: duty.currentDuty, since: dutySince() ?? 0, movedAt: lastMovedAt() }
  const hasDriven = did.duty === DRIVING
  after('what the truck did', MINUTE, () => {
    if (hasDriven) void storeSettings({ DRIVE_LEFT_AT: 0 })
    // If the truck stands, he has arrived, and the phone slept there.
    void askAfterPause(sleptAt, hasDriven && isTruckMoving())
    void findUnidentifiedDriving()
  })
  // The log tells whole minutes.
  const doing = afterPause(did, { from: roundLastMin(sleptAt) + MINUTE, to: Date.now(), isSleep: true })
  if (doing === did) return
  const logged = become({ afterPause: doing }, { at: doing.since })
  // If the clock had only leapt ahead, and is put right, this rest is taken back.
  if (isRestAssumed()) void storeSettings({ SLEPT_SINCE: sleptAt })
  if (hasDriven) await noteEndOfDrive(sleptAt)
  await logged
}

async function noteEndOfDrive(sleptAt: number): Promise<void> {
  // If the app ends within the next minute, the next run asks, as after a drive in which the app ended.
  void storeSettings({ DRIVE_LEFT_AT: sleptAt })
  const minutes = Math.floor((Date.now() - sleptAt) / MINUTE)
  const text = `App went to sleep for ${minutes} minutes and resumed at ${formatDate(Date.now(), 'MM/DD/YYYY')}, updating to ${getStatusDesc(duty.currentDuty)?.toLowerCase()}`
  await saveEldEdits(text, { type: AUDIT_NOTE })
}
