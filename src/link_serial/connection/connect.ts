import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { forgetEngineValues } from '../../link_wifi_ble/ble/afterLoss.ts'
import { isIos } from '../../link_wifi_ble/linkState.ts'
import type { SerialDevice } from '../../platform/links/bluetoothSerial.ts'
import { phone } from '../../platform/phone.ts'
import type { Stop } from '../../platform/stop.ts'
import { linkEnded, linkOpened } from '../../records/engine/engineHeard.ts'
import { addToLog, engineLink } from '../../records/engine/engineLink.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { adaptersInTurn, pairedAdapters, rememberAdapter } from './adapters.ts'
import { emptyQueue } from './commandQueue.ts'
import { startPump, stopPump } from './pump.ts'
import { isTaken, listenAnew, type SerialFamily, serial } from './serialState.ts'

const { every, cancel, isRunning } = ownTimers()

const families: Partial<Record<number, SerialFamily>> = {}

/** The kinds of device that can speak over the link, each by its value of `ENABLE_ENGINE_CONNECTION`. */
export function useSerialFamilies(known: Record<number, SerialFamily>): void {
  Object.assign(families, known)
}

const run = record(() => ({
  /** Goes up when the link is closed. A connection that was asked for under an older number is given up again. */
  attempt: 0,
  connecting: undefined as Promise<void> | undefined,
  closing: undefined as Promise<void> | undefined,
}))

/** The phone's means for Bluetooth serial. An iPhone has none, whatever it offers. */
export const serialClient = async () => ((await isIos()) ? undefined : phone.bluetoothSerial)

/** Opens the link, and again every 5 s while it is down. Resolves after the first try. */
export async function start(): Promise<void> {
  if (!families[getCurrentEngineConnection()]) return
  if (!isRunning('reconnect')) every('reconnect', 5 * SECOND, keepUp)
  await connectToDevice()
}

/** Ends the link that was opened, whatever device the settings name by now. */
export function stop(): void {
  cancel('reconnect')
  disconnectDevice()
}

function keepUp(): void {
  if (families[getCurrentEngineConnection()]) void connectToDevice()
  else stop()
}

function connectToDevice(): Promise<void> {
  if (isTaken() || routeData.coDriverNotDriving || !families[getCurrentEngineConnection()])
    return Promise.resolve()
  run.connecting ??= connectInTime().finally(() => {
    run.connecting = undefined
  })
  return run.connecting
}

/** Some phones never answer an attempt: after 3 minutes the next one may begin. */
async function connectInTime(): Promise<void> {
  const hasAnswered = await Promise.race([connect().then(() => true), wait(3 * MINUTE)])
  if (hasAnswered) return
  run.attempt++
  run.closing = undefined
}

async function connect(): Promise<void> {
  const { attempt } = run
  const isWanted = () => attempt === run.attempt
  await run.closing
  const client = await serialClient()
  if (!client) return
  const remembered = configText('MODEM_ADDRESS')
  if (!remembered) return takeFirstAdapter()
  // The driver isn't asked to switch Bluetooth on: this attempt comes again every 5 s.
  if (!(await client.isEnabled())) return addToLog('Blue Tooth is not enabled')
  if (!isWanted() || (await open({ address: remembered, name: configText('MODEM_NAME') }, isWanted))) return

  addToLog('BLUETOOTH: ConnectToDevice(): Failed to connect to the device: ')
  for (const adapter of await adaptersInTurn()) if (!isWanted() || (await open(adapter, isWanted))) return
  if (!isWanted()) return
  addToLog('BLUETOOTH: Failed to Discover a device that we could connect to')
  obdData.lastVIN = ''
  stop()
}

async function takeFirstAdapter(): Promise<void> {
  addToLog('Missing Device Name')
  const adapters = await pairedAdapters()
  if (adapters?.[0]) await rememberAdapter(adapters[0])
  else if (!adapters) stop()
}

/** False when another adapter may be tried. */
async function open(adapter: SerialDevice, isWanted: () => boolean): Promise<boolean> {
  addToLog(`${adapter.name}, ${adapter.address}`)
  const client = phone.bluetoothSerial!
  const connected = await client.connect(adapter.address, () => isWanted() && markDown())
  if (isWanted()) {
    if (connected.ok) begin(adapter)
    return connected.ok
  }
  if (connected.ok) await client.disconnect()
  return true
}

let stopReading: Stop = () => undefined

function begin(adapter: SerialDevice): void {
  const family = getCurrentEngineConnection()
  const device = families[family]
  // Meanwhile the settings have changed to a device over another road.
  if (!device) {
    void phone.bluetoothSerial!.disconnect()
    return
  }
  const isSame = configText('MODEM_ADDRESS') === adapter.address
  void rememberAdapter(adapter)
  emptyQueue()
  serial.openFor = family
  listenAnew()
  linkOpened('Bluetooth serial', engineTuning.modemReadFrequency)
  engineLink.broadcastMsgCnt = 0
  // The engine is known by this serial. Until the device tells it again, its odometer would seem to be another engine's.
  const lastOBDLinkSN = isSame ? configText('MODEM_SN') : ''
  Object.assign(obdData, { ...NOTHING_HEARD, lastOBDLinkSN, lastVIN: '' })
  if (!isSame) Object.assign(obdData, { engineHours: 0, currEngineHours: 0 })
  obdData.protocol = configText('OBD_PROTOCOL')
  stopReading = read(device)
  addToLog('BLUETOOTH: We are connected to the device')
  device.begin()
  startPump(device)
}

const NOTHING_HEARD = { odometerBroadcasting: false, lastEngineSpeedTime: 0 }

function read(device: SerialFamily): Stop {
  const client = phone.bluetoothSerial!
  const note = () => (serial.lastCommandResponse = Date.now())
  if ('hearBytes' in device)
    return client.onBytes((bytes) => {
      note()
      device.hearBytes(bytes)
    })
  return client.onLine('\r', (line) => {
    note()
    device.hearLine(line)
  })
}

function disconnectDevice(): void {
  run.attempt++
  if (!serial.openFor) return
  markDown()
  run.closing = phone.bluetoothSerial?.disconnect().then(
    () => addToLog('BLUETOOTH: Device Disconnected'),
    () => undefined,
  )
}

function markDown(): void {
  stopReading()
  stopPump()
  families[serial.openFor]?.end()
  serial.openFor = 0
  linkEnded('Bluetooth serial')
  engineLink.broadcastMsgCnt = 0
  Object.assign(obdData, { ...NOTHING_HEARD, lastTruckSpeed: 0 })
  forgetEngineValues()
}

/** Whether Bluetooth is on. If it is off, the driver is asked to switch it on. */
export async function askForBluetooth(): Promise<boolean> {
  const client = await serialClient()
  if (!client) return false
  if ((await client.isEnabled()) || (await client.enable()).ok) return true
  void showMessage('Bluetooth must be enabled to use the engine connection', 'ENGINE CONNECTOR', 'Ok')
  return false
}

/**
 * The phone can hold one Bluetooth-serial connection at a time. This closes the engine link, so that an accessory can have
 * it. Call the returned function to give it back.
 */
export async function borrowClient(): Promise<Stop> {
  serial.isLent = true
  stop()
  await run.connecting
  await run.closing
  return () => {
    serial.isLent = false
    void start()
  }
}
