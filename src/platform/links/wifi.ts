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
  /** May come in quotes; empty when no network is joined. */
  joinedName(): Promise<string>
}

/** The phone's native side of a Wi-Fi Direct group, as `TessarinPlugin` drives it. */
export type WifiDirect = {
  init(): Promise<Tried<void, 'failed'>>
  onConnected(listener: (connected: boolean) => void): Stop
  createGroup(): Promise<Tried<GroupRecord, 'failed'>>
  removeGroup(): Promise<Tried<void, 'failed'>>
}

/** Routes the app's traffic for one address over the joined Wi-Fi network. */
export type NetworkBinder = {
  route(address: string): Promise<Tried<void, 'failed'>>
  release(): Promise<Tried<void, 'failed'>>
}
