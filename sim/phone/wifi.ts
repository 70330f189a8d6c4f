/*
 * Simulates the phone's Wi-Fi, Wi-Fi Direct, the binding to a network and a USB drive, each as an
 * object whose fields are its whole state. The app's functions change or read those fields, and a
 * test may set them directly. A network has to be in range and added before it can be joined. The
 * simulated sockets ask for the joined network at each use, so a change here decides what they
 * reach.
 */
import { reactive } from 'vue'
import { signal } from '../../src/core/signal.ts'
import type { UsbDrive } from '../../src/platform/links/usbDrive.ts'
import type {
  GroupRecord,
  NetworkBinder,
  Wifi,
  WifiDirect,
  WifiNetwork,
} from '../../src/platform/links/wifi.ts'
import { done, refused } from '../../src/platform/tried.ts'
import type { FarEnd } from './line.ts'

/** With `hosts` it is an engine device's own network: the device by `address:port`, and no internet. */
export type SimulatedWifiNetwork = WifiNetwork & { hosts?: Record<string, FarEnd> }
export type SimulatedWifi = Wifi & {
  on: boolean
  inRange: SimulatedWifiNetwork[]
  /**
   * Names only, and apart from `inRange`: a known network may be far away, and one in range may be
   * unknown.
   */
  known: Set<string>
  /** The name of the joined network. Empty: no engine device's, but one with internet, or none. */
  joined: string
  joinedNetwork(): SimulatedWifiNetwork | undefined
  comesNear(network: SimulatedWifiNetwork): void
  goesAway(name: string): void
}

export function simulatedWifi(): SimulatedWifi {
  const wifi: SimulatedWifi = {
    on: true,
    inRange: [],
    known: new Set(),
    joined: '',
    // Only the name is remembered, and the network is looked up each time. One that goes out of
    // range, or a Wi-Fi turned off, gives undefined; when it is back, it counts as joined without
    // another `join`.
    joinedNetwork: () => (wifi.on ? wifi.inRange.find(({ name }) => name === wifi.joined) : undefined),
    comesNear(network) {
      // Takes out an entry of the same name first, so a name is in range once and the newer
      // network, with its own hosts, replaces the older.
      wifi.goesAway(network.name)
      wifi.inRange.push(network)
    },
    goesAway(gone) {
      // Makes a new array, so the list that an earlier `scan` gave out doesn't change.
      wifi.inRange = wifi.inRange.filter(({ name }) => name !== gone)
    },
    isOn: async () => wifi.on,
    async turn(on) {
      wifi.on = on
      return done(undefined)
    },
    scan: async () => (wifi.on ? done(wifi.inRange) : refused('failed')),
    // A copy: changing the list doesn't change what the phone knows.
    saved: async () => done([...wifi.known]),
    async add(name) {
      wifi.known.add(name)
      return done(undefined)
    },
    async join(name) {
      // Both are needed, so `add` comes before `join`. A refusal leaves the network joined before
      // as it was.
      if (!wifi.known.has(name) || !wifi.inRange.some((network) => network.name === name)) {
        return refused('failed')
      }
      wifi.joined = name
      return done(undefined)
    },
    async leave() {
      wifi.joined = ''
      return done(undefined)
    },
    async forget(name) {
      // Refuses later joins only; a network joined at the moment stays joined.
      wifi.known.delete(name)
      return done(undefined)
    },
    // Some phones put the name in quotes.
    joinedName: async () => (wifi.joined ? `"${wifi.joined}"` : ''),
  }
  return wifi
}

export type SimulatedWifiDirect = WifiDirect & { group?: GroupRecord }

export function simulatedWifiDirect(): SimulatedWifiDirect {
  const connected = signal<boolean>()
  const direct: SimulatedWifiDirect = {
    init: async () => done(undefined),
    onConnected: connected.on,
    async createGroup() {
      // Set before the signal, so whoever hears `true` finds the group there already.
      // `removeGroup` keeps the same order.
      direct.group = { ssid: 'DIRECT-7c-Pixel', passphrase: 'k3wT9xQa' }
      connected.emit(true)
      return done(direct.group)
    },
    async removeGroup() {
      direct.group = undefined
      connected.emit(false)
      return done(undefined)
    },
  }
  return direct
}

export type SimulatedNetworkBinder = NetworkBinder & { routed?: string }

export function simulatedNetworkBinder(): SimulatedNetworkBinder {
  const binder: SimulatedNetworkBinder = {
    async route(address) {
      // Holds one address: a second `route` replaces the first, and a test reads here where the
      // app has bound itself.
      binder.routed = address
      return done(undefined)
    },
    async release() {
      binder.routed = undefined
      return done(undefined)
    },
  }
  return binder
}

export type SimulatedUsbDrive = UsbDrive & { plugged: boolean; files: Record<string, string> }

export function simulatedUsbDrive(): SimulatedUsbDrive {
  const drive: SimulatedUsbDrive = {
    plugged: true,
    files: reactive({}),
    // Both succeed without a drive too; that it is missing shows only when `list` or `save` is
    // refused.
    init: async () => done(undefined),
    isSupported: async () => done(true),
    async list() {
      return drive.plugged ? done(Object.keys(drive.files)) : refused('failed')
    },
    async save(fileName, content) {
      if (!drive.plugged) return refused('failed')
      // A file saved under the same name is replaced. As `files` is reactive, a view that shows it
      // follows.
      drive.files[fileName] = content
      return done(undefined)
    },
  }
  return drive
}
