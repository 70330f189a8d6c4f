import { markRaw } from 'vue'
import { configNumber, configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { ownTimers } from '../../core/time/timers.ts'
import type { DeviceLine } from '../../engine/deviceLine.ts'
import type { BluetoothLe, Characteristic } from '../../platform/links/bluetoothLe.ts'
import { phone } from '../../platform/phone.ts'
import type { Stop } from '../../platform/stop.ts'
import { linkEnded, linkOpened } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { isIos } from '../linkState.ts'

const { after, cancel } = ownTimers()

export const IOSIX_DATA = { service: '0001', characteristic: '0001' }
export const PT30_SERVICE = '6e400001-b5a3-f393-e0a9-e50e24dcca9e'
export const SERVICES = [IOSIX_DATA.service, PT30_SERVICE]

type Listener = {
  connected(): void
  /** `failed`: it never came about. `lost`: the device went away. Not called when the app itself closes the connection. */
  ended(how: 'failed' | 'lost'): void
}

/** The app has one connection at most. It stands here from the moment it is asked for. */
export const ble = record<{
  connection?: BleConnection
  askedAt: number
  /** Goes up when a link is opened, or all are closed. An attempt that began before that is given up. */
  openings: number
  stopWaiting?: Stop
}>(() => ({ askedAt: 0, openings: 0 }))

/** One connection over Bluetooth LE. Answers, timers and notifications that come after its end are ignored. */
export class BleConnection {
  readonly id: string
  /** How to write to the device. Absent until its records are listened to. */
  line?: DeviceLine
  hasSpoken = false
  private readonly radio: BluetoothLe
  private stopHearing?: Stop

  /** Closes the connection that there was, and takes its place. */
  constructor(radio: BluetoothLe, id: string) {
    this.radio = radio
    this.id = id
    ble.connection?.close()
    ble.stopWaiting?.()
    ble.stopWaiting = undefined
    ble.openings++
    ble.askedAt = Date.now()
    ble.connection = markRaw(this)
  }

  get isCurrent(): boolean {
    return ble.connection === this
  }

  async connect(listener: Listener): Promise<void> {
    const end = (how: 'failed' | 'lost') => {
      if (!this.isCurrent) return
      deviceLog(`BLE: ${this.id} ${how}`)
      this.forget()
      listener.ended(how)
    }
    const made = await this.radio.connect(this.id, () => end('lost'))
    if (!made.ok) return end('failed')
    // The app has closed it meanwhile, and lets go of the device.
    if (!this.isCurrent) return disconnectLater(this.id, 0)
    linkOpened('Bluetooth LE')
    listener.connected()
  }

  /** Runs the next step of the set-up after a while, unless the connection has ended by then. */
  later(ms: number, step: () => unknown): void {
    if (this.isCurrent) after('next step', ms, step)
  }

  async subscribe(at: Characteristic, received: (bytes: Uint8Array) => void): Promise<boolean> {
    const subscribed = await this.radio.subscribe(this.id, at, (bytes) => {
      if (!this.isCurrent) return
      this.hasSpoken = true
      received(bytes)
    })
    if (subscribed.ok) this.stopHearing = subscribed.value
    else deviceLog(`BLE: no subscription: ${subscribed.why}`)
    return subscribed.ok
  }

  async write(at: Characteristic, bytes: Uint8Array, answer: 'answered' | 'unanswered'): Promise<boolean> {
    if (!this.isCurrent) return false
    const written = await this.radio.write(this.id, at, bytes, answer)
    if (!written.ok) deviceLog(`BLE: write failed: ${written.why}`)
    engineLink.timeOfFailedWrite = written.ok ? 0 : Date.now()
    return written.ok
  }

  close(): void {
    this.forget()
    void this.radio.disconnect(this.id)
  }

  private forget(): void {
    cancel('next step')
    this.stopHearing?.()
    ble.connection = undefined
    linkEnded('Bluetooth LE')
    engineLink.troubleAllIsWell = false
  }
}

/** Some phones let go only when asked several times. */
export function disconnectBLE(id = ''): void {
  if (!id) return
  deviceLog(`disconnectBLE: ${id}`)
  if (ble.connection?.id === id) ble.connection.close()
  for (const ms of [10, 200, 400, 600, 800]) disconnectLater(id, ms)
  after('wait for the last device', 100, connectWhenNear)
}

export const disconnectCurrent = () => disconnectBLE(ble.connection?.id)

/** Disconnects the device after `ms`, unless the app has asked for a new connection by then. */
export function disconnectLater(id: string, ms: number): void {
  const { openings } = ble
  after(`disconnect ${id} ${ms}`, ms, () => {
    if (ble.openings === openings && ble.connection?.id !== id) void phone.bluetoothLe?.disconnect(id)
  })
}

/** Ends `connectWhenNear`. A device that the iPhone holds by itself doesn't advertise, so no search would find it. */
export function releaseHeldDevice(): void {
  if (!ble.stopWaiting) return
  ble.stopWaiting()
  ble.stopWaiting = undefined
  void phone.bluetoothLe?.disconnect(configText('LAST_IOS_BLE_CONNECTED'))
}

/** Has an iPhone connect to its last device by itself. That keeps the app awake when the driver comes back to the truck. */
export async function connectWhenNear(): Promise<void> {
  const id = configText('LAST_IOS_BLE_CONNECTED')
  if (!id || configNumber('ENABLE_BLE_AUTO_CONNECT_IOS') !== 1 || !(await isIos())) return
  ble.stopWaiting?.()
  ble.stopWaiting = phone.bluetoothLe?.connectWhenNear(
    id,
    () => deviceLog(`BLE: Initial Start: setauto: ${id}`),
    () => deviceLog(`BLE: Initial Start: disconnect auto: ${id}`),
  )
}
