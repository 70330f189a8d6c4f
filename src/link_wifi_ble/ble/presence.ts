import { getCurrentEngineConnection, IOSIX_WIFI, NO_DEVICE } from '../../config/facts/engineDevice.ts'
import { getCurrentGpsPos } from '../../location/tracker.ts'
import type { LeDevice } from '../../platform/links/bluetoothLe.ts'
import { appState } from '../../records/app/appState.ts'
import { engineHeard, hearing } from '../../records/engine/engineHeard.ts'
import { IOSIX, PT30 } from '../../records/engine/engineLink.ts'
import { addressOf, type Device, isIoSixName } from '../devices/names.ts'
import {
  deviceNamed,
  dropGoneDevices,
  forgetModem,
  listHeard,
  mayBeOnBoard,
  storeModem,
} from '../devices/nearDevices.ts'
import { deviceOfDriver } from '../devices/ownPairing.ts'
import { isUpdateStarting } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { checkPluginPower } from './powerCheck.ts'
import { scan, scanFor } from './scan.ts'

/** Lists the devices near the phone, whether one is linked or not. One that is heard may become the chosen one. */
export async function listenForDevices(): Promise<void> {
  // The truck finder listens for itself, and chooses the device.
  if (isUpdateStarting() || appState.adminMode) return
  if (hearing.road === 'Bluetooth LE') switchToBluetoothFrom(IOSIX_WIFI)
  else forgetSilentOldDevice()
  checkPluginPower()
  dropGoneDevices()
  await scan(25, hear)
}

/**
 * A device with Wi-Fi stays chosen only while it is linked: the driver may have changed trucks. `findOldDevices` then chooses
 * the one that is near. One that the driver has paired himself stays.
 */
function forgetSilentOldDevice(): void {
  const isSilent = getCurrentEngineConnection() === IOSIX_WIFI && engineHeard() === 'none'
  if (isSilent && !deviceOfDriver()) forgetModem()
}

function hear(heard: LeDevice): void {
  const device = listHeard(heard)
  if (device.make === IOSIX) hearIoSix(device)
  // Headsets have "PT" in their names, too. Only the device's full name may turn on a link that was off.
  else if (device.make === PT30 && heard.name.includes('PT30_')) switchToBluetoothFrom(NO_DEVICE, IOSIX_WIFI)
}

function hearIoSix({ serial }: Device): void {
  const listed = deviceNamed(serial)
  if (!listed || deviceOfDriver()) return
  if (engineHeard() === 'none' && mayBeOnBoard(listed)) storeModem({ serial, address: addressOf(serial) })
  switchToBluetoothFrom(IOSIX_WIFI)
}

/**
 * From now on the phone links over Bluetooth LE, if the settings name one of these `families` now. Bluetooth serial is never
 * among them: a neighbour's device must not take the driver off his own.
 */
function switchToBluetoothFrom(...families: number[]): void {
  if (families.includes(getCurrentEngineConnection())) void takeRoad('Bluetooth LE')
}

/** 90 mph, and on purpose not 40: in slower traffic, the device may be that of a truck alongside. */
const FAST_MPS = 40

/** A device that is heard while the phone rides at this speed sits in the same truck. */
export async function findDeviceInFastTruck(): Promise<void> {
  if (getCurrentEngineConnection() !== NO_DEVICE) return
  const fix = await getCurrentGpsPos()
  const isFast = (fix?.speedMetersPerSecond ?? 0) > FAST_MPS
  if (isFast && (await scanFor(({ name }) => isIoSixName(name)))) switchToBluetoothFrom(NO_DEVICE)
}
