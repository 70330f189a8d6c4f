import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type LeDevice = {
  /** The device's address on Android, an id of the phone's own making on an iPhone. */
  id: string
  name: string
  signal: number
  /** The manufacturer's data of the advertisement; the first two bytes are the maker's number. */
  advertised: Uint8Array
}
export type LeFailure = 'not found' | 'not connected' | 'failed'
export type Characteristic = { service: string; characteristic: string }

export type BluetoothLe = {
  isEnabled(): Promise<boolean>
  /** `seen` may be called several times for a device. `services`: all that the app will use, as a browser lets it use no others. */
  scan(search: { seconds: number; services: string[] }, seen: (device: LeDevice) => void): Promise<void>
  /**
   * Only in a browser, which finds no other devices than those that the driver has picked in this list. It opens just after a tap only, and
   * shows devices whose names begin with one of `names`.
   */
  choose?(search: { names: string[]; services: string[] }): Promise<LeDevice | undefined>
  connect(id: string, lost: () => void): Promise<Tried<void, LeFailure>>
  /** Connects each time the device comes in range, until the returned function is called. */
  connectWhenNear(id: string, connected: () => void, lost: () => void): Stop
  disconnect(id: string): Promise<void>
  subscribe(
    id: string,
    at: Characteristic,
    received: (bytes: Uint8Array) => void,
  ): Promise<Tried<Stop, LeFailure>>
  read(id: string, at: Characteristic): Promise<Tried<Uint8Array, LeFailure>>
  write(
    id: string,
    at: Characteristic,
    bytes: Uint8Array,
    answer: 'answered' | 'unanswered',
  ): Promise<Tried<void, LeFailure>>
  signal(id: string): Promise<Tried<number, LeFailure>>
}
