// A second-generation device on the phone's USB socket. It only talks: nothing is ever asked of it.

import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import type { DeviceLine } from '../../engine/deviceLine.ts'
import { beginDeviceRecords, onDataProcess } from '../../engine/deviceText.ts'
import { cableNoticed } from '../../location/coDriver.ts'
import { phone } from '../../platform/phone.ts'
import type { Stop } from '../../platform/stop.ts'
import { engineHeard, hearing, linkEnded, linkOpened } from '../../records/engine/engineHeard.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { isPairedOverUsb } from '../../records/engine/tabletPair.ts'
import { forgetEngineValues } from '../ble/afterLoss.ts'
import { disconnectCurrent } from '../ble/connection.ts'
import { addressOf, isSameDevice, nameOf } from '../devices/names.ts'
import { noteLinked, storeModem } from '../devices/nearDevices.ts'
import { closeLinks } from '../keepLink.ts'
import { takeRoad } from '../road.ts'
import { readSerial } from './serialText.ts'

const BAUD = 115_200

export const usb = record<{
  serialDeviceID: string
  notedAt: number
  isOpen: boolean
  /** The beginning of a line whose end hasn't come yet. */
  rest: string
  stopWatching?: Stop
}>(() => ({ serialDeviceID: '', notedAt: 0, isOpen: false, rest: '' }))

/** Opens the port, now or as soon as a device is plugged in. */
export async function startSerialConnection(): Promise<void> {
  usb.stopWatching ??= phone.usbSerial?.onPlugged((isPlugged) => (isPlugged ? void open() : pulledOut()))
  await open()
}

export async function connectOverUsb(): Promise<void> {
  await phone.usbSerial?.choose?.()
  await startSerialConnection()
}

async function open(): Promise<void> {
  if (!phone.usbSerial || usb.isOpen) return
  usb.isOpen = true
  const line: DeviceLine = { road: 'USB', write: async () => false }
  usb.rest = ''
  if (engineHeard() === 'none') beginDeviceRecords()
  const opened = await phone.usbSerial.open(BAUD, (bytes) => hear(line, bytes))
  if (opened.ok) return
  usb.isOpen = false
  deviceLog(`Error: USB serial: ${opened.why}`)
}

function hear(line: DeviceLine, bytes: Uint8Array): void {
  engineLink.lastSerialMsg = Date.now()
  if (engineHeard() === 'none') linkOpened('USB')
  const { heard, rest } = readSerial(usb.rest, String.fromCharCode(...bytes))
  usb.rest = rest
  for (const { record, deviceID } of heard) {
    if (isPairedOverUsb()) {
      cableNoticed.emit('talks')
      engineLink.lastPluginCheck = Date.now()
    }
    if (record) onDataProcess(line, `${record}\r\n`)
    if (deviceID) noteDevice(deviceID)
  }
}

function noteDevice(deviceID: string): void {
  usb.serialDeviceID = deviceID
  if (!isDue(usb.notedAt, MINUTE)) return
  usb.notedAt = Date.now()
  // The device on the truck's own cable comes before a neighbour's over Bluetooth.
  if (!isSameDevice(configText('MODEM_SN'), deviceID)) disconnectCurrent()
  storeModem({ name: nameOf(deviceID), serial: deviceID, address: addressOf(deviceID) })
  void takeRoad('USB')
  engineLink.pluginDeviceType = IOSIX
  noteLinked(deviceID, { make: IOSIX })
}

function pulledOut(): void {
  usb.isOpen = false
  // The device can't tell any more that the truck has stopped.
  if (hearing.road === 'USB') forgetEngineValues()
  linkEnded('USB')
  if (!isPairedOverUsb()) return
  leaveTruck()
  Object.assign(engineLink, { lastSerialMsg: 0, lastPluginCheck: Date.now() })
  Object.assign(hearing, { spokeAt: 0, silentSince: 0 })
}

/** A tablet that is paired by its cable is in the truck only while the device talks. */
export function leaveTruck(): void {
  cableNoticed.emit('silent')
  closeLinks()
}
