import { signal } from '../../src/core/signal.ts'
import type { BluetoothLe, Characteristic, LeDevice } from '../../src/platform/links/bluetoothLe.ts'
import type { BluetoothSerial, SerialDevice } from '../../src/platform/links/bluetoothSerial.ts'
import type { Sockets } from '../../src/platform/links/socket.ts'
import type { UsbSerial } from '../../src/platform/links/usbSerial.ts'
import { done, refused } from '../../src/platform/tried.ts'
import { type FarEnd, toBytes } from './line.ts'

/** A device that the phone may find: it answers reads, hears writes, and says something on its own when told to. */
export type SimulatedLeDevice = LeDevice & {
  read?(at: Characteristic): Uint8Array
  written?(at: Characteristic, bytes: Uint8Array): void
}

export type SimulatedBluetoothLe = BluetoothLe & {
  on: boolean
  comesNear(device: SimulatedLeDevice): void
  goesAway(id: string): void
  /** The device notifies whoever subscribed. */
  says(id: string, at: Characteristic, content: string | Uint8Array): void
}

export function simulatedBluetoothLe(): SimulatedBluetoothLe {
  const near = new Map<string, SimulatedLeDevice>()
  const lost = new Map<string, () => void>()
  const [came, said] = [signal<string>(), signal<{ from: string; bytes: Uint8Array }>()]
  const place = (id: string, at: Characteristic) => `${id} ${at.service} ${at.characteristic}`

  const radio: SimulatedBluetoothLe = {
    on: true,
    comesNear(device) {
      near.set(device.id, device)
      came.emit(device.id)
    },
    goesAway(id) {
      near.delete(id)
      const tell = lost.get(id)
      lost.delete(id)
      tell?.()
    },
    says: (id, at, content) => said.emit({ from: place(id, at), bytes: toBytes(content) }),
    isEnabled: async () => radio.on,
    async scan({ seconds }, seen) {
      for (const device of near.values()) seen(device)
      const stop = came.on((id) => seen(near.get(id)!))
      await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
      stop()
    },
    async connect(id, onLost) {
      if (!radio.on || !near.has(id)) return refused('not found')
      lost.set(id, onLost)
      return done(undefined)
    },
    connectWhenNear(id, connected, onLost) {
      const begin = () => {
        lost.set(id, onLost)
        connected()
      }
      if (near.has(id)) queueMicrotask(begin)
      return came.on((other) => other === id && begin())
    },
    async disconnect(id) {
      lost.delete(id)
    },
    async subscribe(id, at, received) {
      if (!lost.has(id)) return refused('not connected')
      return done(said.on(({ from, bytes }) => from === place(id, at) && received(bytes)))
    },
    async read(id, at) {
      if (!lost.has(id)) return refused('not connected')
      const value = near.get(id)?.read?.(at)
      return value ? done(value) : refused('failed')
    },
    async write(id, at, bytes) {
      if (!lost.has(id)) return refused('not connected')
      near.get(id)?.written?.(at, bytes)
      return done(undefined)
    },
    async signal(id) {
      return lost.has(id) ? done(near.get(id)!.signal) : refused('not connected')
    },
  }
  return radio
}

export type SimulatedBluetoothSerial = BluetoothSerial & {
  on: boolean
  /** The devices in range, and whether the phone is paired with them. */
  devices: (SerialDevice & { paired: boolean; farEnd: FarEnd })[]
}

export function simulatedBluetoothSerial(): SimulatedBluetoothSerial {
  const heard = signal<Uint8Array>()
  let ear: ReturnType<FarEnd> | undefined

  const radio: SimulatedBluetoothSerial = {
    on: true,
    devices: [],
    isEnabled: async () => radio.on,
    async enable() {
      radio.on = true
      return done(undefined)
    },
    paired: async () => radio.devices.filter((device) => device.paired),
    discover: async () => radio.devices,
    async connect(address, lost) {
      const device = radio.devices.find((one) => one.address === address)
      if (!radio.on || !device || ear) return refused('failed')
      ear = device.farEnd({
        say: (content) => heard.emit(toBytes(content)),
        hangUp() {
          ear = undefined
          lost()
        },
      })
      return done(undefined)
    },
    async disconnect() {
      ear = undefined
    },
    onLine(end, received) {
      let rest = ''
      return heard.on((bytes) => {
        const lines = (rest + new TextDecoder().decode(bytes)).split(end)
        rest = lines.pop()!
        for (const line of lines) received(line)
      })
    },
    onBytes: heard.on,
    async write(content) {
      if (!ear) return refused('failed')
      ear(toBytes(content))
      return done(undefined)
    },
  }
  return radio
}

export type SimulatedUsbSerial = UsbSerial & { plugIn(farEnd: FarEnd): void; pullOut(): void }

export function simulatedUsbSerial(): SimulatedUsbSerial {
  const plugged = signal<boolean>()
  let device: FarEnd | undefined
  let ear: ReturnType<FarEnd> | undefined

  const port: SimulatedUsbSerial = {
    plugIn(farEnd) {
      device = farEnd
      plugged.emit(true)
    },
    pullOut() {
      device = ear = undefined
      plugged.emit(false)
    },
    onPlugged: plugged.on,
    async open(_baud, received) {
      if (!device) return refused('failed')
      ear = device({ say: (content) => ear && received(toBytes(content)), hangUp: port.pullOut })
      return done(undefined)
    },
    async write(bytes) {
      if (!ear) return refused('failed')
      ear(bytes)
      return done(undefined)
    },
    async close() {
      ear = undefined
    },
  }
  return port
}

/** Hosts by `address:port`. */
export type SimulatedSockets = Sockets & { hosts: Record<string, FarEnd> }

export function simulatedSockets(): SimulatedSockets {
  const hosts: Record<string, FarEnd> = {}
  return {
    hosts,
    create({ data, closed }) {
      let ear: ReturnType<FarEnd> | undefined
      const close = () => {
        if (!ear) return
        ear = undefined
        closed()
      }
      return {
        async open(host, port) {
          const farEnd = hosts[`${host}:${port}`]
          if (!farEnd || ear) return refused('failed')
          ear = farEnd({ say: (content) => ear && data(toBytes(content)), hangUp: close })
          return done(undefined)
        },
        async write(bytes) {
          if (!ear) return refused('failed')
          ear(bytes)
          return done(undefined)
        },
        endSending: () => undefined,
        close: async () => close(),
      }
    },
  }
}
