// The test of the connection: it has succeeded as soon as the engine tells its revolutions.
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
  /** As the driver types it. */
  fobidQS: '',
  attempt: 'none' as 'none' | 'running' | 'connected' | 'failed',
  wifiIsEnabled: true,
}))

/** The phone's Wi-Fi is the device's for so long. */
const trial = record<{ end?: Stop }>(() => ({}))

export const isVehicleIdentified = () => obdData.lastVIN !== ''

/** Tries for a minute. Only what the engine says from now on counts. */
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

/** However the page closes: the phone must not stay on the device's network, which leads to no server. */
export function leavePluginSetup(): void {
  cancelPluginConnection()
  trial.end?.()
  trial.end = undefined
}
