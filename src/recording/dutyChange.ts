import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { hasSleptWhileDriving } from '../elog/fillEldGaps.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { getFeatureDataFromPlugin } from '../engine/deviceFeatures.ts'
import { clearMotionTimers, startMotionTest, stopMotionTest } from '../engine/motion/motionTest.ts'
import { engineExtras } from '../location/post/postFields.ts'
import { setGPSConfig } from '../location/tracker.ts'
import { appState } from '../records/app/appState.ts'
import { engineTuning } from '../records/engine/engineTuning.ts'
import { duty, IN_YARD_MOVE, NO_MOVE } from '../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY, RECORDED, SLEEPER } from '../records/log/elogRow.ts'
import { changeNow } from './changeNow.ts'
import { clockDeviceIn, clockDeviceOut } from './day/dayClock.ts'
import { fitsDuty, presentDuty, type TodaysChange } from './todaysLog.ts'

const { after } = ownTimers()

export type DutyChoice = {
  /** `BY_DRIVER` when the driver chose to drive; else the device recorded it. */
  eventStatus?: number
  /** Oil-field waiting time. */
  waitTime?: boolean
  /** On-duty time that counts as the 30-minute break. */
  restBreakOnDuty?: boolean
  /** A yard's geofence begins a yard move with it. */
  inYard?: boolean
}

/** Changes the duty from the present minute on. The screen shows it at once; it resolves when it is stored. */
export async function setCurrentDuty(to: Duty, choice: DutyChoice = {}): Promise<TodaysChange> {
  const from = duty.currentDuty
  const before = presentDuty()
  const hasSlept = hasSleptWhileDriving()
  // A sleep that has ended doesn't count against the driving that begins now.
  appState.lastAwakeAt = Date.now()
  takeOver(to, choice)
  const stored = changeNow(before, { hasSlept })
  if (to !== from) goOver(from, to)
  uploadSoon()
  return stored
}

function takeOver(to: Duty, choice: DutyChoice): void {
  const { eventStatus = RECORDED, waitTime = false, restBreakOnDuty = false, inYard = false } = choice
  // Driving that the device records stays its own when the driver chooses it, too.
  if (to !== duty.currentDuty) duty.lastEventStatus = eventStatus
  Object.assign(duty, {
    currentDuty: to,
    currentDutyWait: waitTime,
    currentDutyRestBreakOnDuty: restBreakOnDuty,
  })
  if (inYard) Object.assign(duty, { moveType: IN_YARD_MOVE, moveTypeAuto: true, manualYardMove: false })
  if (!fitsDuty(duty.moveType))
    Object.assign(duty, { moveType: NO_MOVE, moveTypeAuto: false, manualYardMove: false })
}

function goOver(from: Duty, to: Duty): void {
  const { getFeatureDataFromPluginToDriving, getFeatureDataFromPluginFromDriving } = engineTuning
  if (to === DRIVING && getFeatureDataFromPluginToDriving) getFeatureDataFromPlugin()
  if (from === DRIVING && getFeatureDataFromPluginFromDriving) getFeatureDataFromPlugin()
  if (to === SLEEPER) stopMotionTest()
  else startMotionTest()
  if (to === ON_DUTY) clearMotionTimers()
  void setGPSConfig({ p: engineExtras() })
  if (from <= SLEEPER && to > SLEEPER) void clockDeviceIn()
  if (from > SLEEPER && to <= SLEEPER) void clockDeviceOut()
}

function uploadSoon(): void {
  const upload = (source: string) => () => logUploadWanted.emit({ source })
  after('upload of a duty change', 13 * SECOND, upload('addNewDuty'))
  after('second upload of a duty change', 10 * MINUTE, upload('addNewDuty after a minute'))
}
