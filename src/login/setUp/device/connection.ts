// The test of the connection: it has succeeded as soon as the engine tells its revolutions.
import { getCurrentEngineConnection, IOSIX_WIFI } from '../../../config/facts/engineDevice.ts'
import { record } from '../../../core/record.ts'
import { SECOND } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { startInternetRedirect } from '../../../link_wifi_ble/devices/deviceSearch.ts'
import { initializeIoSix } from '../../../link_wifi_ble/devices/nearDevices.ts'
import { linkState } from '../../../link_wifi_ble/linkState.ts'
import { KavrinWifiWizard } from '../../../link_wifi_ble/wifi/wifiControl.ts'
import {
  clearIoSixAPIConnectTimers,
  giveWifiToDevice,
  startIoSixConnectTimer,
} from '../../../link_wifi_ble/wifiTurns.ts'
import { engineHeard } from '../../../records/engine/engineHeard.ts'
import { obdData } from '../../../records/engine/obdData.ts'

const { every, cancel } = ownTimers()

const CHECK = 'check'
const RETRY = 'next try'
const LAST_CHECK = 31

export const deviceStep = record(() => ({
  /** As the driver types it. */
  fobidQS: '',
  attempt: 'none' as 'none' | 'running' | 'connected' | 'failed',
  wifiIsEnabled: true,
}))

export const isVehicleIdentified = () => obdData.lastVIN !== ''

/** Tries for a minute. Only what the engine says from now on counts. */
export function beginAttempt(): void {
  endAttempt('running')
  obdData.lastTruckRpm = 0
  linkState.triesAccessPoint = true
  // The internet's turn would end the link in the middle of it.
  clearIoSixAPIConnectTimers()
  let checks = 0
  every(CHECK, 2 * SECOND, () => {
    checks++
    void lookAtWifi()
    if (obdData.lastTruckRpm !== 0) endAttempt('connected')
    else if (checks === LAST_CHECK) endAttempt('failed')
  })
  every(RETRY, 5 * SECOND, () => void searchAndConnect())
  void searchAndConnect()
}

export const cancelPluginConnection = () => endAttempt('none')

function endAttempt(attempt: typeof deviceStep.attempt): void {
  cancel(CHECK)
  cancel(RETRY)
  deviceStep.attempt = attempt
}

async function lookAtWifi(): Promise<void> {
  deviceStep.wifiIsEnabled = await KavrinWifiWizard.isWifiEnabled()
}

async function searchAndConnect(): Promise<void> {
  await initializeIoSix()
  await startInternetRedirect()
  // The attempt may be over by now.
  if (deviceStep.attempt === 'running' && engineHeard() !== 'talks') await giveWifiToDevice()
}

/** However the page closes: the phone must not stay on the device's network, which leads to no server. */
export function leavePluginSetup(): void {
  cancelPluginConnection()
  linkState.triesAccessPoint = false
  if (getCurrentEngineConnection() === IOSIX_WIFI) startIoSixConnectTimer()
}
