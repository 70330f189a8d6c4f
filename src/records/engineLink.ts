// The link to the engine device. Written by engine/ and the links only.
import { record } from '../core/record.ts'

export const IOSIX = 1
export const PT30 = 2

export type NearbyDevice = {
  /** "IOSiX ELD: " and the serial number. */
  SSID: string
  sn: string
  /** The phone can join it without being asked. */
  saved: boolean
  level: number
  /** By which an iPhone's Bluetooth knows it. */
  iOSID?: string
}

export type EngineLink = {
  deviceConnected: boolean
  /** Since when each link is up; Infinity without one. */
  wifiConnectTime: number
  bleConnectTime: number
  lastSerialMsg: number
  lastBLEMsg: number
  pluginDeviceType: typeof IOSIX | typeof PT30
  pluginSleeping: boolean
  /** The device belongs to the route's truck. */
  okToConnect: boolean
  iOSixNetworks: NearbyDevice[]
  /** A silent device counts as missing only some time after this. */
  lastPluginCheck: number
  /** The device's stored records have been fetched. */
  bufferUpdated: boolean
  /** The last live record, with its time. */
  lastIoSixMsg: string
  /** The panel that helps with a silent device is open, and what it found. */
  showPluginTrouble: boolean
  troubleAllIsWell: boolean
  troubleNoSatillite: boolean
  troubleSatilliteStuck: boolean
  /** The last reset of a Bluetooth LE device. */
  lastIosixBLEReset: number
}

export const engineLink = record<EngineLink>(() => ({
  deviceConnected: false,
  wifiConnectTime: Infinity,
  bleConnectTime: Infinity,
  lastSerialMsg: 0,
  lastBLEMsg: 0,
  pluginDeviceType: IOSIX,
  pluginSleeping: false,
  okToConnect: true,
  iOSixNetworks: [],
  lastPluginCheck: Date.now(),
  bufferUpdated: false,
  lastIoSixMsg: '',
  showPluginTrouble: false,
  troubleAllIsWell: false,
  troubleNoSatillite: false,
  troubleSatilliteStuck: false,
  lastIosixBLEReset: 0,
}))
