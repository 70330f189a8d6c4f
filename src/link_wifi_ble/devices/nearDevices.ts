// The one list of the engine devices that the phone knows of.
import { getAssetIDFromFob } from '../../config/lookups/assets.ts'
import { configText, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isNear, isUnderWay, ridesAlong } from '../../engine/motion/truck/ride.ts'
import type { LeDevice } from '../../platform/links/bluetoothLe.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { engineLink, IOSIX, type NearbyDevice } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import { linkState } from '../linkState.ts'
import { unquoted, wifiControl } from '../wifi/wifiControl.ts'
import { whoseDevice } from './fobCheck.ts'
import { type Device, deviceOf, isIoSixName, isSameDevice, nameOf, serialOf } from './names.ts'

export const deviceNamed = (name: string) =>
  engineLink.devices.find(({ serial }) => isSameDevice(serial, name))

/** Whose truck the device sits in, also if the phone hasn't heard it yet. */
export const whoseNamed = (name: string) => whoseDevice(deviceNamed(name) ?? { serial: serialOf(name) })

const UNHEARD = { id: '', heardAt: 0, heardSince: 0, wasLinked: false, saved: false }

function add(serial: string): NearbyDevice {
  engineLink.devices.push({ ...UNHEARD, serial })
  return engineLink.devices.at(-1)!
}

/** The device is heard now. */
function enter(serial: string, news: Partial<NearbyDevice>): void {
  const heardAt = Date.now()
  const known = deviceNamed(serial) ?? add(serial)
  // A phone that saves power listens every other minute.
  const heardSince = heardAt - known.heardAt < 150 * SECOND ? known.heardSince : heardAt
  Object.assign(known, news, { heardAt, heardSince })
}

/** Lists a device that a search over Bluetooth LE has heard, unless it can't be an engine device. */
export function listHeard(heard: LeDevice): Device {
  const device = deviceOf(heard)
  const { serial, make } = device
  const isKind = make !== undefined || getAssetIDFromFob(serial) > 0
  if (serial && isKind) enter(serial, { ...device, saved: true, rssi: heard.signal })
  return device
}

/** The phone has linked to this device. It counts as the last one from now on, even when the link has ended. */
export function noteLinked(serial: string, known: Partial<NearbyDevice>): void {
  // This engine may never tell its VIN: the last engine's must not stand for it.
  if (serial !== obdData.lastOBDLinkSN) obdData.lastVIN = ''
  forgetLastLink()
  obdData.lastOBDLinkSN = serial
  if (serial) enter(serial, { ...known, wasLinked: true, saved: true, rssi: undefined })
}

export function forgetLastLink(): void {
  obdData.lastOBDLinkSN = ''
  deviceTalk.wifiDirectIP = ''
  for (const device of engineLink.devices) device.wasLinked = false
}

/** Call with each record. A linked device doesn't advertise, so no search hears it: its records tell that it is near. */
export function hearLinked(): void {
  const device = engineLink.devices.find(({ wasLinked }) => wasLinked)
  if (device) device.heardAt = Date.now()
}

export function dropGoneDevices(): void {
  engineLink.devices = engineLink.devices.filter(
    ({ heardAt, wasLinked }) => wasLinked || !isDue(heardAt, HOUR),
  )
}

export const iosixNear = () => engineLink.devices.filter((device) => device.make === IOSIX && isNear(device))

/** Whether the device may sit in the driver's truck. The list can be old: another truck's device may, if it rides along. */
export function mayBeOnBoard(device: NearbyDevice): boolean {
  return device.wasLinked || whoseDevice(device) !== 'other' || mayRideAlong(device.serial)
}

/**
 * Whether the device moves as the phone does. A phone without a position can't tell, so any device may. A browser's device
 * may have no serial, and so be missing from the list. It is linked: once the phone has driven for half a minute, it
 * must be on board.
 */
export function mayRideAlong(serial: string): boolean {
  const device = deviceNamed(serial)
  return positionLoss.locationError || (device ? ridesAlong(device) : isUnderWay())
}

/** Looks for the Wi-Fi of older devices. If none is chosen and only one is known near the phone, that one is chosen. */
export async function findOldDevices(): Promise<void> {
  const scanned = await wifiControl.getScanResults()
  if (scanned.ok) {
    // The signal of a Wi-Fi is a level from 0 up, not dBm.
    for (const { name, signal } of scanned.value)
      if (isIoSixName(name) && signal >= 0) enter(serialOf(name), { make: IOSIX })
    await markSavedNetworks()
  }
  const saved = iosixNear().filter((device) => device.saved && mayBeOnBoard(device))
  if (saved.length !== 1 || configText('MODEM_NAME')) return
  const [{ serial }] = saved
  deviceLog(`initializeIoSix: set MODEM_NAME to ${nameOf(serial)}`)
  deviceLog(`initializeIoSix: set MODEM_SN to ${serial}`)
  await storeSettings({ MODEM_NAME: nameOf(serial), MODEM_SN: serial })
}

async function markSavedNetworks(): Promise<void> {
  const names = await wifiControl.listNetworks()
  if (!names.ok) return deviceLog(`getWifiList: listNetworks failed: ${names.why}`)
  const saved = names.value.map(unquoted)
  for (const device of engineLink.devices) device.saved ||= saved.includes(nameOf(device.serial))
}

/** Stores which device is the chosen one. A part that isn't given stays as it was. */
export function storeModem(modem: { name?: string; serial?: string; address?: string }): void {
  void setConfigSettingsStr('MODEM_NAME', modem.name)
  void setConfigSettingsStr('MODEM_SN', modem.serial)
  void setConfigSettingsStr('MODEM_ADDRESS', modem.address)
}

/** Forgets the chosen device, and the last ones too, which a search falls back on when it hears nothing. */
export function forgetLastDevice(): void {
  forgetModem()
  forgetLastLink()
  linkState.chosenByDriver = undefined
  void storeSettings({ LAST_MODEM_ADDRESS: '', LAST_MODEM_ADDRESS_DRIVING: '', LAST_IOS_BLE_CONNECTED: '' })
}

export const forgetModem = () => storeModem({ name: '', serial: '', address: '' })
export const chosenSerialLength = () => configText('MODEM_SN').length
