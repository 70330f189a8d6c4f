/*
 * Puts far ends chosen by a test behind the phone's serial Bluetooth, USB serial port and sockets.
 * Connecting calls the far end with a line to speak into, and keeps the function it returns as the
 * ear for what the phone writes. Bluetooth and USB hold at most one open connection for the whole
 * phone, sockets one for each socket made. A connect or write that can't be done comes back as a
 * refusal, not as a thrown error.
 */
import { signal } from '../../src/core/signal.ts'
import type { BluetoothSerial, SerialDevice } from '../../src/platform/links/bluetoothSerial.ts'
import type { Sockets } from '../../src/platform/links/socket.ts'
import type { UsbSerial } from '../../src/platform/links/usbSerial.ts'
import { done, refused } from '../../src/platform/tried.ts'
import { type FarEnd, toBytes } from './line.ts'
import type { SimulatedWifi } from './wifi.ts'

export type SimulatedBluetoothSerial = BluetoothSerial & {
  on: boolean
  devices: SerialFarDevice[]
}

/** A device in range, or `isAway`: a phone lists the devices that it is paired with wherever they are. */
export type SerialFarDevice = SerialDevice & { paired: boolean; isAway?: boolean; farEnd: FarEnd }

export function simulatedBluetoothSerial(): SimulatedBluetoothSerial {
  // One signal serves all connections in turn, so a listener from `onLine` or `onBytes` outlasts a
  // disconnect and hears the next device too.
  const heard = signal<Uint8Array>()
  // A new object for each connection, because `isOpen` compares identity: a line left over from an
  // earlier connection can't speak into a later one, even to the same device.
  type Open = { ear: ReturnType<FarEnd> }
  let open: Open | undefined

  const radio: SimulatedBluetoothSerial = {
    on: true,
    devices: [],
    isEnabled: async () => radio.on,
    async enable() {
      radio.on = true
      return done(undefined)
    },
    paired: async () => radio.devices.filter((device) => device.paired),
    discover: async () => radio.devices.filter((device) => !device.isAway),
    async connect(address, lost) {
      const device = radio.devices.find((one) => one.address === address)
      // While a connection is open, another connect fails, even to the same address, until
      // `disconnect` or `hangUp` has cleared it.
      if (!radio.on || !device || device.isAway || open) return refused('failed')
      const line: Open = { ear: () => undefined }
      // Set before the far end is called, since that may speak or hang up before it returns. Until
      // then the ear does nothing.
      open = line
      const isOpen = () => open === line
      line.ear = device.farEnd({
        say: (content) => isOpen() && heard.emit(toBytes(content)),
        hangUp() {
          if (!isOpen()) return
          // Cleared before `lost` is called, so that `lost` may connect again without being
          // refused.
          open = undefined
          lost()
        },
        isOpen,
      })
      return done(undefined)
    },
    // Leaving by the app's own wish doesn't call `lost`; only the far end's `hangUp` does.
    async disconnect() {
      open = undefined
    },
    onLine(end, received) {
      let rest = ''
      return heard.on((bytes) => {
        // The last piece has no end yet and waits in `rest` for more bytes. With '\r' as the end,
        // 'AB' and then 'C\rD' give the line 'ABC', and 'D' is kept.
        const lines = (rest + new TextDecoder().decode(bytes)).split(end)
        rest = lines.pop()!
        for (const line of lines) received(line)
      })
    },
    onBytes: heard.on,
    async write(content) {
      if (!open) return refused('failed')
      open.ear(toBytes(content))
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
      // Both are gone before the watchers hear `false`, so `open` and `write` are refused from
      // then on.
      device = ear = undefined
      plugged.emit(false)
    },
    onPlugged: plugged.on,
    async open(_baud, received) {
      if (!device) return refused('failed')
      ear = device({
        say: (content) => ear && received(toBytes(content)),
        hangUp: port.pullOut,
        isOpen: () => ear !== undefined,
      })
      return done(undefined)
    },
    async write(bytes) {
      if (!ear) return refused('failed')
      ear(bytes)
      return done(undefined)
    },
    // The device stays plugged in, so `open` works again without another `plugIn`.
    async close() {
      ear = undefined
    },
  }
  return port
}

/** `hosts`: devices that the phone reaches, by `address:port`. Those on the joined Wi-Fi are reached as well. */
export type SimulatedSockets = Sockets & { hosts: Record<string, FarEnd> }

/**
 * `hear` is missing as long as the far end is still being called, when it may speak already.
 */
type Connection = { hear?: ReturnType<FarEnd>; isReachable(): boolean }

export function simulatedSockets(wifi: SimulatedWifi): SimulatedSockets {
  const hosts: Record<string, FarEnd> = {}
  // Looked up at each call, so joining or leaving a Wi-Fi counts at once. An entry in `hosts` wins
  // over the network's own.
  const reach = (host: string) => hosts[host] ?? wifi.joinedNetwork()?.hosts?.[host]
  return {
    hosts,
    create({ data, closed }) {
      let connection: Connection | undefined
      // The app's close, the far end's and a lost network all end here. The check keeps `closed`
      // to one call for each connection.
      const close = () => {
        if (!connection) return
        connection = undefined
        closed()
      }
      return {
        async open(host, port) {
          const farEnd = reach(`${host}:${port}`)
          if (!farEnd || connection) return refused('failed')
          // Compares the far end and not just the address: if another network has a different
          // device at the same address and port, this connection can't reach it.
          const opened: Connection = { isReachable: () => reach(`${host}:${port}`) === farEnd }
          connection = opened
          const isOpen = () => connection === opened
          opened.hear = farEnd({
            // If the phone has left the network, the connection ends with the first text that can't arrive.
            say: (content) => isOpen() && (opened.isReachable() ? data(toBytes(content)) : close()),
            hangUp: () => isOpen() && close(),
            isOpen,
          })
          return done(undefined)
        },
        async write(bytes) {
          // A write that can't arrive is refused but leaves the connection open, unlike a failed
          // `say`.
          if (!connection?.isReachable()) return refused('failed')
          connection.hear?.(bytes)
          return done(undefined)
        },
        endSending: () => undefined,
        close: async () => close(),
      }
    },
  }
}
