// The link to the engine's device. Written by engine/ and the links. Others write here only to have something begun anew.
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'

export const IOSIX = 1
export const PT30 = 2

export type NearbyDevice = {
  /** The device's Bluetooth address. An older IOSiX device has a short serial number instead. */
  serial: string
  /** Absent for another maker's device, which the carrier may have listed, too. */
  make?: typeof IOSIX | typeof PT30
  /** The device's id for the phone's Bluetooth; empty until it was heard there. */
  id: string
  /** When it was last heard; 0 if the app knows it only from the settings. */
  heardAt: number
  /** Since when it has been heard without a long pause. */
  heardSince: number
  /** The phone's present or last link was to this device. */
  wasLinked: boolean
  /** The phone may link to it without asking the driver. */
  saved: boolean
  /** In dBm. */
  rssi?: number
  /** The VIN that its engine told while the phone was linked to it. */
  vin?: string
}

export type EngineLinkState = {
  /** An open page needs the internet: the phone's Wi-Fi doesn't go to the device meanwhile. */
  isDeviceWifiBarred: boolean
  lastSerialMsg: number
  pluginDeviceType: typeof IOSIX | typeof PT30
  pluginSleeping: boolean
  /** The phone may use this device: it belongs to the route's truck, or any device will do. */
  okToConnect: boolean
  devices: NearbyDevice[]
  /** When the last attempt failed; 0 if it succeeded. */
  timeOfFailedConnection: number
  timeOfFailedWrite: number
  /** The device's reset over Wi-Fi. -1: never tried. 0: the server asks for it. 1: done, or given up. */
  initialResetComplete: -1 | 0 | 1
  /** The server asks for a reset over Bluetooth LE. */
  isBleResetOrdered: boolean
  /** The device whose truck the truck finder is just finding out. */
  searchingForVinID: string
  /** A silent device counts as missing only some time after this moment: when the driver went to work, or the link was opened. */
  lastPluginCheck: number
  /** The device is known to sit in the route's truck: its stored records may be fetched. */
  okToPullHistory: boolean
  buffer: string
  bufferUpdated: boolean
  lastIoSixMsg: string
  /** How many engine records have come since the link began. */
  broadcastMsgCnt: number
  /** The panel that helps with a silent device is open. The next three are what it found. */
  showPluginTrouble: boolean
  troubleAllIsWell: boolean
  findsNoSatellites: boolean
  isTimeStuck: boolean
  /** When a Bluetooth LE device was last reset. */
  lastIosixBLEReset: number
  /** When the driver last pulled the device's plug, as that panel had asked. */
  lastUnplugReset: number
  /**
   * One moment by two clocks: in ms, and in the device's own seconds. From both follows the time of its stored records. 0 while unknown.
   */
  realTimeStamp: number
  seqTimeStamp: number
  /** The VIN that the truck finder has read from that truck. */
  adminVin: string
  /** A log of the links for the developers' page, newest first. */
  btLog: string
}

export const engineLink = record<EngineLinkState>(() => ({
  isDeviceWifiBarred: false,
  lastSerialMsg: 0,
  pluginDeviceType: IOSIX,
  pluginSleeping: false,
  okToConnect: true,
  devices: [],
  timeOfFailedConnection: 0,
  timeOfFailedWrite: 0,
  initialResetComplete: -1,
  isBleResetOrdered: false,
  searchingForVinID: '',
  lastPluginCheck: Date.now(),
  okToPullHistory: false,
  buffer: '',
  bufferUpdated: false,
  lastIoSixMsg: '',
  broadcastMsgCnt: 0,
  showPluginTrouble: false,
  troubleAllIsWell: false,
  findsNoSatellites: false,
  isTimeStuck: false,
  lastIosixBLEReset: 0,
  lastUnplugReset: 0,
  realTimeStamp: 0,
  seqTimeStamp: 0,
  adminVin: '',
  btLog: '',
}))

const LONGEST_LOG = 10_000

export function addToLog(logStr: string): void {
  const log = `${logStr}<br>${engineLink.btLog}`
  engineLink.btLog = log.length > LONGEST_LOG ? '' : log
  deviceLog(logStr)
}
