import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type LeDevice = {
  /** An address on one system, another id on the other. */
  id: string
  name: string
  signal: number
  /** The manufacturer's data as sent, with the two bytes of the maker's number first. */
  advertised: Uint8Array
}
export type LeFailure = 'not found' | 'not connected' | 'failed'
export type Characteristic = { service: string; characteristic: string }

export type BluetoothLe = {
  isEnabled(): Promise<boolean>
  /** A device may be seen twice. `services`: those that the app will talk to. A browser lets it reach no others. */
  scan(search: { seconds: number; services: string[] }, seen: (device: LeDevice) => void): Promise<void>
  /** A browser's: it hears only the devices that the driver has picked here, straight after a tap. `names`: how theirs begin. */
  choose?(search: { names: string[]; services: string[] }): Promise<LeDevice | undefined>
  connect(id: string, lost: () => void): Promise<Tried<void, LeFailure>>
  /** Connects whenever the device comes in range, until it is told to stop; no time-out. */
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
