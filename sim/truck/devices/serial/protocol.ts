import type { SimulatedBluetoothLe } from '../../../phone/bluetoothLe.ts'
import type { SimulatedBluetoothSerial, SimulatedSockets, SimulatedUsbSerial } from '../../../phone/links.ts'
import type { SimulatedWifi, SimulatedWifiDirect } from '../../../phone/wifi.ts'
import type { Happening, History, Sample } from '../iosix/history.ts'

export type SetUp = {
  firmware: string
  seesSatellites: boolean
  /** False: the truck's bus is silent about what the engine does. */
  hearsEngine: boolean
  clockAheadBy: number
  /** The device tells this odometer instead of the engine's. */
  slipsToKm?: number
  /** What a phone has written into its program memory, by address. */
  program?: ReadonlyMap<number, number>
  /** The device refuses new firmware. */
  refusesProgram?: boolean
}

/** What every make of device is built on. */
export type Hardware = {
  serial: string
  history: History
  /** A test may change these. The device's time is the phone's plus `clockAheadBy`. */
  setUp: SetUp
  sample(): Sample
  isHeard(): boolean
  notify(packet: Uint8Array): void
  /** A command has come whole. It is answered a moment later, if the connection lasts. */
  took(command: string, answer: () => void): void
  restart(): void
}

export type PhoneNearby = {
  bluetoothLe: SimulatedBluetoothLe
  bluetoothSerial?: SimulatedBluetoothSerial
  wifi?: SimulatedWifi
  wifiDirect?: SimulatedWifiDirect
  sockets?: SimulatedSockets
  usbSerial?: SimulatedUsbSerial
}

/** How a phone reaches the device: by Bluetooth, Wi-Fi or a cable. */
export type Antenna = {
  meets(phone: PhoneNearby): void
  appears(): void
  vanishes(): void
  isHeard(): boolean
  sends(bytes: Uint8Array): void
  /** The connection breaks, though the device stays in range. */
  drops(): void
}

/** The antenna calls these when a phone links to the device or writes to it. */
export type Ears = { linkBegins(): void; written(bytes: Uint8Array): void }

/** How one make speaks. */
export type Protocol = {
  firmware: string
  antenna(ears: Ears): Antenna
  happened(kind: Happening, sample: Sample): void
  /** Begins a new conversation. Each connection has its own. */
  converse(): Conversation
}

export type Conversation = {
  /** Called each second while a phone listens. */
  eachSecond(): void
  written(bytes: Uint8Array): void
  /** Says any text, in the packets of this make. */
  say(text: string): void
}

export const bytesOf = (text: string) => Uint8Array.from(text, (character) => character.charCodeAt(0))
export const textOf = (bytes: Uint8Array) => String.fromCharCode(...bytes)

export const piecesOf = (text: string, length: number) =>
  Array.from({ length: Math.ceil(text.length / length) }, (_, n) => text.slice(n * length, (n + 1) * length))

/** Commands end with a CR and come cut anywhere: each is handed on once it is whole. */
export function wholeCommands(hear: (command: string) => void, end: string | RegExp = '\r') {
  let unfinished = ''
  return (bytes: Uint8Array): void => {
    const commands = (unfinished + textOf(bytes)).split(end)
    unfinished = commands.pop()!
    for (const command of commands) hear(command)
  }
}

/** In UTC, each with its leading zeros. */
export function calendarOf(at: number) {
  const [year, month, day, hour, minute, second] = new Date(at).toISOString().split(/\D/)
  return { year, month, day, hour, minute, second }
}

/** A serial number of six bytes is the device's Bluetooth address. */
export const addressOf = (serial: string) => serial.match(/../g)!.join(':')
