import { configNumber, configText, setConfigSettingsStr } from '../../config/settings.ts'
import { stringToBytes } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import type { DeviceLine } from '../../engine/deviceLine.ts'
import { beginDeviceRecords, onDataProcess } from '../../engine/deviceText.ts'
import type { BluetoothLe } from '../../platform/links/bluetoothLe.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { deviceSpoke } from '../../records/engine/engineHeard.ts'
import { engineLink, IOSIX, PT30 } from '../../records/engine/engineLink.ts'
import { isHeldToTruck } from '../devices/fobCheck.ts'
import { addressOf, type Device, isSameDevice, nameOf } from '../devices/names.ts'
import { deviceNamed, listHeard, noteLinked, storeModem } from '../devices/nearDevices.ts'
import { deviceToTry } from '../devices/triedFirst.ts'
import { hasOwnIds, isWifiNeeded, linkState } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { leaveEngineNetwork } from '../wifi/deviceNetwork.ts'
import { initialReset } from '../wifi/initialReset.ts'
import { forgetEngineValues } from './afterLoss.ts'
import { checkBluetoothIsOn } from './bluetoothNotice.ts'
import { BleConnection, ble, disconnectCurrent, IOSIX_DATA, releaseHeldDevice } from './connection.ts'
import { switchDeviceWifi } from './featureStreams.ts'
import { refusePick, watchForOtherTruck } from './otherTruck.ts'
import { NO_PACKETS, takePacket } from './packetOrder.ts'
import { linkPt30 } from './pt30Link.ts'
import { scanFor } from './scan.ts'

const { after, isRunning } = ownTimers()

/** One attempt to reach the device; safe to call at any time. */
export async function linkOverBle(): Promise<void> {
  const radio = phone.bluetoothLe
  if (!radio || ble.connection || isWifiNeeded() || isOtherMakers()) return
  if (!isDue(linkState.bleTriedAt, 5 * SECOND)) return
  linkState.bleTriedAt = Date.now()
  const { openings } = ble
  await checkBluetoothIsOn(radio)
  const device = await findDevice()
  // The search may have taken 10 s. Meanwhile another link was opened, or all were closed.
  if (!device || ble.openings !== openings) return
  if (device.make === PT30) linkPt30(radio, device)
  else await connect(radio, device)
}

/** The carrier's list may pair the truck with another maker's device, which tells nothing of the engine. */
const isOtherMakers = () =>
  engineLink.devices.some(({ make, serial }) => make === undefined && isSameDevice(serial, deviceToTry()))

async function findDevice(): Promise<Device | undefined> {
  if (await hasOwnIds()) return findById()
  const serial = deviceToTry()
  return serial ? { id: addressOf(serial), serial, make: deviceNamed(serial)?.make } : undefined
}

/**
 * An iPhone and a browser can't connect by a serial: they must have heard the device, or the driver must have picked it.
 */
async function findById(): Promise<Device | undefined> {
  const { chosenByDriver: chosen } = linkState
  if (chosen && !appState.adminMode) return chosen
  const heard = () => {
    const device = deviceNamed(deviceToTry())
    return device?.id ? device : undefined
  }
  if (heard()) return heard()
  releaseHeldDevice()
  await scanFor((device) => {
    listHeard(device)
    return heard() !== undefined
  })
  return heard() ?? lastById()
}

/** The last device, though it wasn't heard now. Only if the phone may link to any device. */
function lastById(): Device | undefined {
  const id = configText('LAST_IOS_BLE_CONNECTED')
  if (!id || isHeldToTruck() || appState.adminMode) return undefined
  return { id, serial: engineLink.devices.find((device) => device.id === id)?.serial ?? '' }
}

function connect(radio: BluetoothLe, device: Device): Promise<void> {
  const connection = new BleConnection(radio, device.id)
  void takeRoad('Bluetooth LE')
  return connection.connect({
    connected() {
      beginLink(device)
      connection.later(5 * SECOND, () => listen(radio, connection, device))
    },
    ended: recover,
  })
}

function beginLink({ id, serial }: Device): void {
  storeModem({ name: serial && nameOf(serial), serial, address: id })
  Object.assign(engineLink, { timeOfFailedConnection: 0, pluginDeviceType: IOSIX })
  if (!appState.adminMode) rememberDevice({ id, serial })
  beginDeviceRecords()
  void leaveEngineNetwork('startIOSixBLE')
}

/** The next search prefers this device. Not for one that the truck finder inspects: it isn't the driver's. */
function rememberDevice({ id, serial }: Device): void {
  noteLinked(serial, { id, make: IOSIX })
  if (id !== addressOf(serial)) void setConfigSettingsStr('LAST_IOS_BLE_CONNECTED', id)
}

async function listen(radio: BluetoothLe, connection: BleConnection, device: Device): Promise<void> {
  const line = lineOver(connection)
  connection.line = line
  const isHeard = await connection.subscribe(IOSIX_DATA, notificationReader(line, device))
  if (!isHeard) engineLink.timeOfFailedConnection = Date.now()
  // A restart and a firmware update may go through the device's web server, and so over its own Wi-Fi.
  switchDeviceWifi(true)
  const signal = await radio.signal(connection.id)
  if (signal.ok) deviceLog(`BLE: signal ${signal.value}`)
}

const lineOver = (connection: BleConnection): DeviceLine => ({
  road: 'Bluetooth LE',
  write(command) {
    deviceLog(`SOCKET: BLE: Write:${command}`)
    // A device that restarts answers nothing.
    const answer = command === 'RESET' ? 'unanswered' : 'answered'
    // The first byte is the packet's number. A command is a single packet, number 0.
    return connection.write(IOSIX_DATA, stringToBytes(`\0${command}\r\n`), answer)
  },
})

function notificationReader(line: DeviceLine, device: Device): (packet: Uint8Array) => void {
  let order = NO_PACKETS
  const isOtherTruck = watchForOtherTruck(device.serial)
  const missingPacketMax = configNumber('MISSING_PACKET_MAX')
  return (packet) => {
    deviceSpoke()
    const taken = takePacket(order, packet, missingPacketMax)
    order = taken.order
    if (!taken.lines) return
    if (isOtherTruck(taken.lines)) leaveOtherTruck(device)
    else onDataProcess(line, taken.lines)
  }
}

function leaveOtherTruck(device: Device): void {
  deviceLog(`BLE: ${device.id} is in another truck`)
  disconnectCurrent()
  forgetEngineValues()
  if (linkState.chosenByDriver?.id === device.id) refusePick()
}

function recover(how: 'failed' | 'lost'): void {
  engineLink.timeOfFailedConnection = Date.now()
  forgetEngineValues()
  storeModem({ address: '' })
  // -1: the carrier wants the device restarted after each loss.
  if (how === 'lost' && configNumber('ENABLE_WATCH_DOG') === -1) void initialReset()
  if (engineLink.devices.length === 0) engineLink.initialResetComplete = 1
  // If the device is still silent after 30 s, it is restarted once, and again when the server asks for it.
  if (engineLink.initialResetComplete <= 0 && !isRunning('reset'))
    after('reset', 30 * SECOND, () => ble.connection?.hasSpoken || initialReset())
}
