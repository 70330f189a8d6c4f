/*
 * Takes up the log after a sign-in and keeps it going. Some steps are awaited because later ones
 * build on them: the loops begin only behind the gate and the adopted rows, the minute update only
 * once today is ready. Requests and checks that can wait run unawaited or on timers, so they don't
 * hold up the log. The current duty and the settings, read at that moment, decide which of them
 * start.
 */
import { configNumber, isConfigTrue } from '../config/settings.ts'
import { todayMidnight } from '../core/clock.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { after } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { adoptRows } from '../elog/adoptRows.ts'
import { startMotionTest, stopMotionTest } from '../engine/motionTest.ts'
import { getViolations } from '../hos/violations.ts'
import { clockDeviceIn } from '../recording/dayClock.ts'
import { processMidnightAndReset } from '../recording/midnight.ts'
import { startUpdateElog } from '../recording/minuteUpdate.ts'
import { isTodayReady } from '../recording/todayReady.ts'
import { duty } from '../records/duty.ts'
import { SLEEPER } from '../records/elogRow.ts'
import { gateOpened } from '../records/gates.ts'
import { malfunctions } from '../records/malfunctions.ts'
import { getAssetList } from '../server/companyLists.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { startGetEldTimerCnt } from '../upload/logDownload.ts'
import { startLoopsOfDriver } from './loops.ts'

/** Once somebody is signed in, the log goes on: now, each minute, and over midnight. */
export async function workWithDriver(): Promise<void> {
  await gateOpened('deferredLogin')
  await adoptRows()
  processMidnightAndReset()
  startGetEldTimerCnt()
  startEngineLink()
  startLoopsOfDriver()
  after('events count from now on', 30 * SECOND, () => {
    malfunctions.startReportingEldEvents = true
  })
  after('best server after the start', 10 * SECOND, getApiServer)

  // Any duty above SLEEPER counts as work here. This isn't awaited, so the next step may begin
  // before the clocking in has ended.
  if (duty.currentDuty > SLEEPER && !duty.dayClockedIn) void clockDeviceIn()
  // If this fails, nothing below it starts, neither the minute update nor the motion test.
  await isTodayReady()
  void startUpdateElog()
  void getViolations(todayMidnight())
  watchMotion()
  if (!isConfigTrue('COURIER_MODE')) askForCompany()
}

function startEngineLink(): void {
  if (configNumber('ENABLE_ENGINE_CONNECTION') !== 0 && duty.currentDuty !== SLEEPER) notBuilt('startOBD')
  if (configNumber('RELOAD_PERIODIC_FROM_LOCAL') !== 0) notBuilt('checkAndLoadEngineBackupFile')
  if (configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0) notBuilt('reopenRoadsideInspection')
}

function watchMotion(): void {
  // The duty is read now, not when the timer fires. A sleeping driver's test stops at once, while
  // any other duty starts it 20 seconds later.
  if (duty.currentDuty === SLEEPER) stopMotionTest()
  else after('motion test after the start', 20 * SECOND, startMotionTest)
}

function askForCompany(): void {
  void getAssetList({ force: true })
  void loadMobileSettings({ force: true })
  after('missing engine link', MINUTE + 10 * SECOND, () => notBuilt('checkForEngineLink'))
}
