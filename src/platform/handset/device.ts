/**
 * What the app can learn about the phone it runs on. SIM and battery may answer 'not readable'
 * instead of an object.
 */
export type DeviceDetails = {
  platform: 'Android' | 'iPhone' | 'iPad' | 'browser'
  model: string
  version: string
  /** May be "unknown". */
  serial: string
  uniqueId: string
}

export type SimDetails = { deviceId: string; simState: number }
export type Battery = { /** 0 to 1 */ level: number; charging: boolean }

export type Device = {
  details(): Promise<DeviceDetails>
  sim(): Promise<SimDetails | 'not readable'>
  battery(): Promise<Battery | 'not readable'>
}
