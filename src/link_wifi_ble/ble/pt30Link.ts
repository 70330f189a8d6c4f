/*
 * Admits a PT30, connects to it over Bluetooth LE and starts the exchange of text with it. The
 * steps are spaced by timers on the connection: disconnect, connect, subscribe, then the first
 * question. What arrives goes to `onDataProcessPT` along with the same `line` that carries the
 * answers back.
 */
import { getAssetIDFromFob } from '../../config/lookups/assets.ts'
import { stringToBytes } from '../../core/bytes/bytes.ts'
import { SECOND } from '../../core/text/units.ts'
import type { DeviceLine } from '../../engine/deviceLine.ts'
import { beginDeviceRecords, onDataProcessPT } from '../../engine/deviceText.ts'
import type { BluetoothLe } from '../../platform/links/bluetoothLe.ts'
import { engineLink, PT30 } from '../../records/engine/engineLink.ts'
import type { Device } from '../devices/names.ts'
import { mayRideAlong, noteLinked, storeModem, whoseNamed } from '../devices/nearDevices.ts'
import { linkState } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { forgetEngineValues } from './afterLoss.ts'
import { BleConnection, PT30_SERVICE } from './connection.ts'

const TO_DEVICE = { service: PT30_SERVICE, characteristic: '6e400002-b5a3-f393-e0a9-e50e24dcca9e' }
const FROM_DEVICE = { service: PT30_SERVICE, characteristic: '6e400003-b5a3-f393-e0a9-e50e24dcca9e' }

/**
 * Links a PT30. Any device may call itself that, so only one is linked that the driver has picked or a pairing names: that of his truck, or of
 * another one if it rides along.
 */
export function linkPt30(radio: BluetoothLe, device: Device): void {
  if (!isChosen(device)) return
  const connection = new BleConnection(radio, device.id)
  void takeRoad('Bluetooth LE')
  void radio.disconnect(device.id)
  // The disconnect above isn't awaited; these 2 seconds give it time to end an earlier link to the
  // same id.
  connection.later(2 * SECOND, () =>
    connection.connect({ connected: () => beginLink(connection, device), ended: forgetEngineValues }),
  )
}

/**
 * Riding along isn't enough by itself, since `mayRideAlong` is true for any device while the phone
 * has no position. The serial must therefore also lead to a truck in the carrier's list.
 */
const isChosen = ({ id, serial }: Device) =>
  linkState.chosenByDriver?.id === id ||
  whoseNamed(serial) === 'his' ||
  (getAssetIDFromFob(serial) > 0 && mayRideAlong(serial))

function beginLink(connection: BleConnection, { id, serial }: Device): void {
  storeModem({ name: serial, serial, address: id })
  engineLink.pluginDeviceType = PT30
  noteLinked(serial, { id, make: PT30 })
  beginDeviceRecords()

  const writeToPt30 = (text: string) => connection.write(TO_DEVICE, stringToBytes(text), 'answered')
  const line: DeviceLine = { road: 'Bluetooth LE', write: writeToPt30 }
  connection.line = line
  connection.later(200, async () => {
    // The subscription is awaited before the question is sent, or the reply could come while
    // nobody listens.
    await connection.subscribe(FROM_DEVICE, (bytes) => onDataProcessPT(line, String.fromCharCode(...bytes)))
    // This device wants LF before CR.
    connection.later(200, () => writeToPt30('AT$INFO=?\n\r'))
  })
}
