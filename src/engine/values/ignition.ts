import { MOVING_PHONE_MPH } from '../../config/facts/drivingSpeeds.ts'
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { dutyAfterDriving, startMotionTest, stopMotionTest } from '../motion/motionTest.ts'
import { dutyWished, sampleUploadWished } from '../wishes.ts'
import { askAboutMove, endUnansweredMove } from './moveQuestion.ts'

const { after } = ownTimers()

const ignition = record(() => ({
  /** When the device first said "off" since the engine last ran; 0 while it runs. */
  ignitionOffTimer: 0,
  /** False for 20 seconds after an engine stop has ended the driving: the device says "off" again and again. */
  setDutyToDrive: true,
}))

/** `state`: 0 is off, 1 is on. Any other value only shows that the device sends records. */
export function storeEngineStateAscii(state: number): void {
  engineLink.broadcastMsgCnt++
  if (state === 1) {
    obdData.ignitionOn = true
    ignition.ignitionOffTimer = 0
  } else if (state === 0) {
    ignition.ignitionOffTimer ||= Date.now()
    if (isDue(ignition.ignitionOffTimer, 5 * SECOND)) {
      if (obdData.ignitionOn && build.canadaSpecific) void askAboutMove()
      engineIsOff('IOSix')
    }
  }
  endUnansweredMove()
}

/**
 * Call it when the engine is off. That ends driving, unless the phone's own speed shows a moving truck. In Canada it ends it anyway.
 * "HEG" is the J1939 device on a Bluetooth serial link.
 */
export function engineIsOff(device: 'IOSix' | 'HEG'): void {
  obdData.ignitionOn = false
  obdData.lastTruckSpeed = 0
  obdData.rawSpeed = 0
  malfunctions.synchronizeError = 0

  const stands = build.canadaSpecific || obdData.gpsLastTruckSpeed <= MOVING_PHONE_MPH
  const mayChange = ignition.setDutyToDrive && !logLoading.getElogActive
  if (stands && mayChange && duty.currentDuty === DRIVING) endDriving(device)
}

function endDriving(device: string): void {
  ignition.setDutyToDrive = false
  after('next change of duty', 20 * SECOND, () => (ignition.setDutyToDrive = true))

  // The driver has tapped Driving himself. Without a word, his tap would seem to have been lost.
  if (duty.lastEventStatus === BY_DRIVER)
    showToast('The engine is off: you are On Duty, not Driving.', 'long', 'center')
  const { duty: to, isChosen } = dutyAfterDriving()
  dutyWished.emit({ to, isChosen })
  // The motion test begins anew, without the speed and the halt of the drive that has ended.
  stopMotionTest()
  sampleUploadWished.emit()
  void saveEldEdits(`SetCurrentDuty: ${device} duty set to ${to} due to ignition off`, { type: AUDIT_NOTE })
  startMotionTest()
}
