// The link to the engine device. Written by engine/ and the links; others only have them begin anew.
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'

export const IOSIX = 1
export const PT30 = 2

/** An engine device that the phone knows of. */
export type NearbyDevice = {
  /** An older IOSiX device has a short one; of all others it is the Bluetooth address. */
  serial: string
  /** Absent for another maker's, which the carrier may have listed, too. */
  make?: typeof IOSIX | typeof PT30
  /** By which the phone's Bluetooth knows it; empty until it was heard over that. */
  id: string
  /** 0 for one that the settings name. */
  heardAt: number
  /** Since when it has been heard without a long pause. */
  heardSince: number
  /** The phone is linked to it, or was so last. */
  wasLinked: boolean
  /** The phone can reach it without being asked. */
  saved: boolean
  /** In dBm. */
  rssi?: number
  /** What its engine told while the phone was linked to it. */
  vin?: string
}

export type EngineLinkState = {
  /** A page is open for which the phone's Wi-Fi must stay free of the device. */
  disableIoSixConnection: boolean
  lastSerialMsg: number
  pluginDeviceType: typeof IOSIX | typeof PT30
  pluginSleeping: boolean
  /** The device belongs to the route's truck. */
  okToConnect: boolean
  devices: NearbyDevice[]
  /** 0 after one that worked. */
  timeOfFailedConnection: number
  timeOfFailedWrite: number
  /** The reset over Wi-Fi: -1 never tried, 0 asked for by the server, 1 over. */
  initialResetComplete: -1 | 0 | 1
  /** The server has asked for a reset over Bluetooth LE. */
  iOSixResetBLE: boolean
  /** The device that the truck finder probes. */
  searchingForVinID: string
  /** A silent device counts as missing only some time after this. */
  lastPluginCheck: number
  /** The device is known to sit in the route's truck: its stored records may be fetched. */
  okToPullHistory: boolean
  /** Its last report of the records that it holds. */
  buffer: string
  /** The device's stored records have been fetched. */
  bufferUpdated: boolean
  /** They are caught up while the engine tells its speed. */
  readyForContinuousDriveCheck: boolean
  /** The last live record, with its time. */
  lastIoSixMsg: string
  /** Engine records since the link began. */
  broadcastMsgCnt: number
  /** The panel that helps with a silent device is open, and what it found. */
  showPluginTrouble: boolean
  troubleAllIsWell: boolean
  findsNoSatellites: boolean
  isTimeStuck: boolean
  /** The last reset of a Bluetooth LE device. */
  lastIosixBLEReset: number
  /** When the driver last pulled the device's plug, as that panel asks. */
  lastUnplugReset: number
  /** The same moment in ms and in the device's own seconds, which dates its stored records; 0 while unknown. */
  realTimeStamp: number
  seqTimeStamp: number
  /** What the truck finder read from the truck that it probes. */
  adminVin: string
  /** What the links did, newest first, for the developers' page. */
  btLog: string
}

export const engineLink = record<EngineLinkState>(() => ({
  disableIoSixConnection: false,
  lastSerialMsg: 0,
  pluginDeviceType: IOSIX,
  pluginSleeping: false,
  okToConnect: true,
  devices: [],
  timeOfFailedConnection: 0,
  timeOfFailedWrite: 0,
  initialResetComplete: -1,
  iOSixResetBLE: false,
  searchingForVinID: '',
  lastPluginCheck: Date.now(),
  okToPullHistory: false,
  buffer: '',
  bufferUpdated: false,
  readyForContinuousDriveCheck: false,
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
