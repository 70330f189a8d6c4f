import { watch } from 'vue'
import { databaseKeepsFailing } from '../config/db.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import { getLastSpeed, getPeopleID } from '../config/signIn.ts'
import { type LastRun, settingsLoaded } from '../config/store/loadSettings.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { after, every } from '../core/timers.ts'
import { MINUTE, MPS_TO_MPH, SECOND } from '../core/units.ts'
import { dayLoaded } from '../elog/day/shownDay.ts'
import { saveEldEvent } from '../elog/events/eldEvents.ts'
import { startMotionTest } from '../engine/motionTest.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { motion } from '../records/engine/motion.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty } from '../records/log/duty.ts'
import { RECORDED } from '../records/log/elogRow.ts'
import { clockFellBehind } from './clock/trustedClock.ts'
import { askAboutClock } from './clock/wrongClock.ts'
import { closeLeftClock } from './day/dayClock.ts'
import { isTodayReady } from './day/todayReady.ts'
import { noteAwake } from './minute/excessDriving.ts'
import { watchUpdateElog } from './minute/minuteUpdate.ts'
import { getTotalPCOdometerForDay } from './moves/personalConveyance.ts'
import { updateOnDutyToDrivingSinceStart } from './unidentified/unidentifiedDriving.ts'

/** Once a run, before the settings are loaded. */
export function startRecording(): void {
  settingsLoaded.on(({ lastTimeInApp, endedWhileDriving }: LastRun) => {
    void closeLeftClock(lastTimeInApp)
    motion.lastStartDriveCheck = endedWhileDriving ? Date.now() : 0
    watchUpdateElog()
    every('motion state', 30 * SECOND, noteMotion)
  })
  watch(getPeopleID, beginWithNextDriver, { flush: 'sync' })
  databaseKeepsFailing.on(reportFailingDatabase)
  dayLoaded.on(() => getTotalPCOdometerForDay())
  clockFellBehind.on(askAboutClock)
}

function noteMotion(): void {
  void noteAwake()
  void setConfigSettingsStr('LAST_MOTION_STATE', isMoving() ? 1 : 0)
  const { lastStartDriveCheck } = motion
  if (lastStartDriveCheck && Date.now() - lastStartDriveCheck < 10 * MINUTE) void goOnDriving()
}

/** His duty itself comes with his sign-in. */
function beginWithNextDriver(): void {
  Object.assign(duty, {
    todayIsReady: false,
    lastEventStatus: RECORDED,
    currentDutyWait: false,
    currentDutyRestBreakOnDuty: false,
  })
}

function isMoving(): boolean {
  if (obdData.speedBroadcasting) return obdData.lastTruckSpeed > motion.motionThreshHold
  return (getLastSpeed() ?? 0) * MPS_TO_MPH > motion.gpsMotionThreshHold
}

/** The app ended in a moving truck: it finds out whether the truck still drives, and has driven meanwhile. */
async function goOnDriving(): Promise<void> {
  const { speedBroadcasting } = obdData
  if (speedBroadcasting && !(engineLink.readyForContinuousDriveCheck && isMoving())) return
  await isTodayReady()
  startMotionTest()
  if (speedBroadcasting) await updateOnDutyToDrivingSinceStart()
  else linkEngineSoon()
}

function linkEngineSoon(): void {
  if (engineLink.intitialStartIoSixConnection) return
  engineLink.intitialStartIoSixConnection = true
  after('engine link of a moving truck', 10 * SECOND, () => notBuilt('startIoSixConnection'))
}

const reportFailingDatabase = () =>
  saveEldEvent('System is not able to record data', {
    diagCode: 3,
    eventCode: 'R',
    freq: malfunctions.eldEventReportFrequency,
  })
