import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { isDue } from '../../engine/signsOfLife.ts'
import { getCurrentGpsPos } from '../../location/tracker.ts'
import type { LeDevice } from '../../platform/links/bluetoothLe.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { addressOf, type Device, deviceOf, isIoSixName, nameOf, serialOf } from '../devices/names.ts'
import { forgetModem, listDevice, storeModem } from '../devices/nearDevices.ts'
import { deviceOfDriver } from '../devices/ownPairing.ts'
import {
  hasOwnIds,
  IOSIX_BLE,
  IOSIX_WIFI,
  isBleBarred,
  isUpdateStarting,
  linkState,
  NO_DEVICE,
} from '../linkState.ts'
import { hasDevice } from './connection.ts'
import { checkPluginPower } from './powerCheck.ts'
import { goBLE, isPt30Name } from './pt30Link.ts'
import { scan, scanFor } from './scan.ts'

/** Listens for the devices around, whether a link is up or not. */
export async function checkForV2InRange(): Promise<void> {
  // The truck finder listens for itself, and chooses the device.
  if (isUpdateStarting() || appState.adminMode) return
  if (engineLink.bleConnectTime !== Infinity) promote([IOSIX_WIFI])
  else if (getCurrentEngineConnection() === IOSIX_WIFI && !hasDevice() && !deviceOfDriver()) forgetModem()
  checkPluginPower()
  if (!(await hasOwnIds())) listLastDevice()
  engineLink.IOSixBLEInRangeList = connectedDevice()
  await scan(25, hear)
}

/** A device that is connected doesn't advertise: without it, a neighbour's would seem to be the only one near. */
function connectedDevice(): string[] {
  const serial = obdData.lastOBDLinkSN
  const isConnected = engineLink.bleConnectTime !== Infinity && engineLink.pluginDeviceType === IOSIX
  return isConnected && serial ? [nameOf(serial)] : []
}

function listLastDevice(): void {
  const addresses = [configText('LAST_MODEM_ADDRESS_DRIVING'), configText('LAST_MODEM_ADDRESS')]
  const id = addresses.find((address) => address.length >= 17)
  if (id && !linkState.pt30Heard.includes(id)) listDevice({ id, serial: serialOf(id) })
}

function hear(heard: LeDevice): void {
  const device = deviceOf(heard)
  if (isIoSixName(heard.name)) hearIoSix(device)
  else if (isPt30Name(heard.name) && build.pacificTrackEnabled) hearPt30(device, heard.name)
}

function hearIoSix(device: Device): void {
  const { serial } = device
  if (!serial) return
  noteInRange(nameOf(serial))
  listDevice(device)
  if (deviceOfDriver()) return
  if (!hasDevice()) storeModem({ serial, address: addressOf(serial) })
  promote([IOSIX_WIFI])
}

function hearPt30(device: Device, name: string): void {
  if (!linkState.pt30Heard.includes(device.id)) linkState.pt30Heard.push(device.id)
  if (isDue(obdData.lastStreamResponseBLE, 5 * SECOND)) goBLE(device)
  if (!name.includes('PT30_')) return
  noteInRange(`PT30_${serialOf(device.id)}`)
  promote([NO_DEVICE, IOSIX_WIFI])
}

function noteInRange(name: string): void {
  if (!engineLink.IOSixBLEInRangeList.includes(name)) engineLink.IOSixBLEInRangeList.push(name)
}

/** A neighbour's device never takes a driver off his Bluetooth-serial one. */
function promote(families: number[]): void {
  if (families.includes(getCurrentEngineConnection()) && !isBleBarred())
    void setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', IOSIX_BLE)
}

const isThereBLEDevice = () => scanFor(({ name }) => isIoSixName(name))

const FAST_MPS = 40

/** A device that keeps up with a phone at speed rides in the same truck. */
export async function findDeviceInFastTruck(): Promise<void> {
  if (getCurrentEngineConnection() !== NO_DEVICE) return
  const fix = await getCurrentGpsPos()
  if (!fix || fix.at - Date.now() >= 365 * 24 * HOUR || (fix.speedMetersPerSecond ?? 0) <= FAST_MPS) return
  if (await isThereBLEDevice()) promote([NO_DEVICE])
}
