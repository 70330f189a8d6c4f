// A page for the developers of the engine link. It is in the driver's menu only while the carrier's support traces his phone.
import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { bootloader, toggleUpdateOrder } from '../../link_serial/bootloader/plan.ts'
import { togglePolling } from '../../link_serial/obd/adapter.ts'
import { connectToWeightDevice, disconnectWeightDevice } from '../../link_serial/scale/weightScale.ts'
import { resetByWebServer } from '../../link_wifi_ble/accessPoint/webReset.ts'
import { disconnectCurrent } from '../../link_wifi_ble/ble/connection.ts'
import { linkOverBle } from '../../link_wifi_ble/ble/iosixLink.ts'
import { listenForDevices } from '../../link_wifi_ble/ble/presence.ts'
import { isFirmwareDue } from '../../link_wifi_ble/devices/firmwareDue.ts'
import { findOldDevices } from '../../link_wifi_ble/devices/nearDevices.ts'
import { startWiFiDirect } from '../../link_wifi_ble/direct/group.ts'
import { updateOverWifi } from '../../link_wifi_ble/firmware/webServer.ts'
import { connectOverUsb } from '../../link_wifi_ble/usb/serial.ts'
import { beginDevicesTurn, giveWifiToDevice } from '../../link_wifi_ble/wifiTurns.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'

const { after, cancel } = ownTimers()

export function openEngineLinkTest(): void {
  addToLog('Start Log')
  void listenForDevices()
}

export function leaveOBDPage(): void {
  cancel('connection')
  cancel('firmware')
  disconnectWeightDevice()
}

const shown = (value: unknown) => (value === undefined || value === '' ? 'N/A' : String(value))

export const liveValues = () => ({
  Speed: shown(obdData.lastTruckSpeed),
  RPM: shown(obdData.lastTruckRpm),
  Odometer: obdData.lastTruckDistance < 0 ? 'N/A' : String(Math.round(obdData.lastTruckDistance)),
  ECU: shown(obdData.lastECUName),
  Ignition: shown(obdData.ignitionOn),
  Connected: engineHeard(),
  'Engine Connection': String(getCurrentEngineConnection()),
  'Boot Mode': String(bootloader.isUpdateOrdered),
})

export const ACTIONS: Record<string, () => unknown> = {
  VIN: () => showMessage(`VIN  = ${obdData.lastVIN}`, 'VIN', 'Ok'),
  'Connect over Wi-Fi': giveWifiToDevice,
  'Start Wi-Fi Direct': startWiFiDirect,
  'Connect over USB': connectOverUsb,
  'Connect over Bluetooth LE': linkPt30,
  'Reset Plugin': resetByWebServer,
  'Check Firmware': writeToDevice,
  'Toggle Boot Mode': toggleUpdateOrder,
  'Connect Weight Scale': connectToWeightDevice,
  'Toggle Speed Polling': togglePolling,
}

/** Ends the link, and connects to the same device again. */
function linkPt30(): void {
  disconnectCurrent()
  after('connection', 2 * SECOND, linkOverBle)
}

/** Does at once what the link does by itself every half hour. */
async function writeToDevice(): Promise<void> {
  beginDevicesTurn()
  await findOldDevices()
  await giveWifiToDevice()
  after('firmware', 2 * SECOND, () => {
    if (isFirmwareDue()) void updateOverWifi()
    else addToLog('No firmware is due')
  })
}
