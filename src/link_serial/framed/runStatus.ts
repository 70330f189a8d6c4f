// The framed device's application runs while the engine's ignition is on, and waits while it is off.
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { engineIsOff } from '../../engine/values/ignition.ts'
import { deviceSpoke } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { sendRunCommand } from '../connection/commandQueue.ts'

const { every, cancel, isRunning } = ownTimers()

const RUNS = 0
const WAITS = 9

/** Since when the application waits; 0 while it runs. */
const status = record(() => ({ ignitionOffTimer: 0 }))

export function takeStatus(byte: number): void {
  // With the engine off the device tells nothing but its status. That is enough to count as heard.
  deviceSpoke()
  if (byte === RUNS) noteRunning()
  else if (byte === WAITS) noteWaiting()
}

export function noteRunning(): void {
  if (!obdData.ignitionOn) deviceLog('vehiclePowerChange: state ON')
  obdData.ignitionOn = true
  forgetStatus()
}

function noteWaiting(): void {
  if (!isRunning('run command')) every('run command', 10 * SECOND, issueRunCommand)
  status.ignitionOffTimer ||= Date.now()
  // The device also waits while its engine starts, until it is told to run. The driver may have tapped Driving just then.
  if (!isDue(Math.max(status.ignitionOffTimer, duty.chosenAt), 20 * SECOND)) return
  if (obdData.ignitionOn) deviceLog('vehiclePowerChange: state OFF')
  engineIsOff('HEG')
}

function issueRunCommand(): void {
  deviceLog('Issue Run Command 0x09')
  sendRunCommand()
}

/** Call also when the link closes: the device can't be told to run then, and its old status means nothing any more. */
export function forgetStatus(): void {
  status.ignitionOffTimer = 0
  cancel('run command')
}
