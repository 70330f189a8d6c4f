// What the engine last said. Written by engine/ and the links to its devices; a restart brings its last odometer
// back.
import { record } from '../../core/record.ts'
import type { Fix } from '../../platform/senses/position.ts'

export type ObdData = {
  /** Whole mph, as the engine broadcasts it; the phone's own while it doesn't. */
  lastTruckSpeed: number
  /** When the engine's speed was last taken for it. */
  lastEngineSpeedTime: number
  /** When the engine last told any speed, 0 mph too. */
  speedHeardAt: number
  /** The last speed as received, in mph; and what the screens show, in the driver's units. */
  rawSpeed: number
  cSpeed: number
  cRpm: number
  cOdometer: number
  /** The phone's own speed in mph. */
  gpsLastTruckSpeed: number
  lastTruckRpm: number
  /** How an OBD-II adapter talks to the engine: "CAN 11", "CAN 29" or "j1939". */
  protocol: string
  /** The engine's odometer in whole miles; -1 before the first. */
  lastTruckDistance: number
  lastTruckDistanceTimeStamp: number
  /** With a "-" in front when it is the route truck's, not the engine's. */
  lastVIN: string
  /** The serial number of the connected device. */
  lastOBDLinkSN: string
  lastECUName: string
  /** What a PT30 says of itself. */
  productName: string
  pt30MainVersion: string
  pt30BLEVersion: string
  pt30SerialNum: string
  pt30Status: number | undefined
  /** Of the engine's stored records, and of its live ones. */
  engineHours: number
  currEngineHours: number
  /** Unknown until an engine record tells. */
  ignitionOn: boolean | undefined
  speedBroadcasting: boolean
  odometerBroadcasting: boolean
  /** The device's own position by its last live line, and when the phone got it. A borrowed one is only the app's last. */
  ioSixPosition: (Fix & { receivedAt: number; isBorrowed: boolean }) | undefined
}

export const obdData = record<ObdData>(() => ({
  lastTruckSpeed: 0,
  lastEngineSpeedTime: 0,
  speedHeardAt: 0,
  rawSpeed: 0,
  cSpeed: 0,
  cRpm: 0,
  cOdometer: 0,
  gpsLastTruckSpeed: 0,
  lastTruckRpm: 0,
  protocol: '',
  lastTruckDistance: -1,
  lastTruckDistanceTimeStamp: 0,
  lastVIN: '',
  lastOBDLinkSN: '',
  lastECUName: '',
  productName: '',
  pt30MainVersion: 'None',
  pt30BLEVersion: '',
  pt30SerialNum: '',
  pt30Status: undefined,
  engineHours: 0,
  currEngineHours: 0,
  ignitionOn: undefined,
  speedBroadcasting: false,
  odometerBroadcasting: false,
  ioSixPosition: undefined,
}))
