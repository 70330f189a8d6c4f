// Tests the connection to the engine device. It works once the device tells the engine's revolutions.
import { record } from '../../../core/record.ts'
import { SECOND } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { wifiControl } from '../../../link_wifi_ble/wifi/wifiControl.ts'
import { tryAccessPoint } from '../../../link_wifi_ble/wifiTurns.ts'
import type { Stop } from '../../../platform/stop.ts'
import { obdData } from '../../../records/engine/obdData.ts'

const { every, cancel } = ownTimers()

const CHECK = 'check'
const LAST_CHECK = 31

export const deviceStep = record(() => ({
  deviceID: '',
  attempt: 'none' as 'none' | 'running' | 'connected' | 'failed',
  wifiIsEnabled: true,
}))

/** `end` gives the phone's Wi-Fi back, which the engine device has during a test. */
const trial = record<{ end?: Stop }>(() => ({}))

export const isVehicleIdentified = () => obdData.lastVIN !== ''

/** Tries for a minute. What the engine has said before doesn't count. */
export function beginAttempt(): void {
  endAttempt('running')
  obdData.lastTruckRpm = 0
  trial.end ??= tryAccessPoint()
  let checks = 0
  every(CHECK, 2 * SECOND, () => {
    checks++
    void lookAtWifi()
    if (obdData.lastTruckRpm !== 0) endAttempt('connected')
    else if (checks === LAST_CHECK) endAttempt('failed')
  })
}

export const cancelPluginConnection = () => endAttempt('none')

function endAttempt(attempt: typeof deviceStep.attempt): void {
  cancel(CHECK)
  deviceStep.attempt = attempt
}

async function lookAtWifi(): Promise<void> {
  deviceStep.wifiIsEnabled = await wifiControl.isWifiEnabled()
}

/** Call whenever the page closes: the device's Wi-Fi leads to no server, so the phone must leave it. */
export function leavePluginSetup(): void {
  cancelPluginConnection()
  trial.end?.()
  trial.end = undefined
}
