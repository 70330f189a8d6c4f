import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type WifiFailure = 'not allowed' | 'failed'
export type WifiNetwork = { name: string; signal: number }
export type GroupRecord = { ssid: string; passphrase: string }

export type Wifi = {
  isOn(): Promise<boolean>
  turn(on: boolean): Promise<Tried<void, WifiFailure>>
  scan(): Promise<Tried<WifiNetwork[], WifiFailure>>
  saved(): Promise<Tried<string[], WifiFailure>>
  add(name: string, passphrase: string): Promise<Tried<void, WifiFailure>>
  join(name: string): Promise<Tried<void, WifiFailure>>
  leave(): Promise<Tried<void, WifiFailure>>
  forget(name: string): Promise<Tried<void, WifiFailure>>
  /** Some phones put the name in quotes. Empty if the phone is on no Wi-Fi. */
  joinedName(): Promise<string>
}

/** A Wi-Fi network that the phone itself opens for one device. */
export type WifiDirect = {
  init(): Promise<Tried<void, 'failed'>>
  onConnected(listener: (connected: boolean) => void): Stop
  createGroup(): Promise<Tried<GroupRecord, 'failed'>>
  removeGroup(): Promise<Tried<void, 'failed'>>
}

/** Sends what goes to one address over the phone's Wi-Fi, and everything else over the cellular network. */
export type NetworkBinder = {
  route(address: string): Promise<Tried<void, 'failed'>>
  release(): Promise<Tried<void, 'failed'>>
}
