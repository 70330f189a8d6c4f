// The engine's last values. Written by engine/ and the links to its devices. Only the odometer outlasts a restart.
import { record } from '../../core/record.ts'
import type { Fix } from '../../platform/senses/position.ts'

export type ObdData = {
  /** The truck's speed in whole mph: the engine's, or the phone's while the engine tells none. */
  lastTruckSpeed: number
  /** When `lastTruckSpeed` was last the engine's. */
  lastEngineSpeedTime: number
  /** When the engine last told a speed, be it 0. */
  speedHeardAt: number
  /** The last speed as it was received, in mph; then as the screens show it, in the driver's units. */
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
  /** The engine's VIN. With a "-" in front, the route truck's, since the engine told none. */
  lastVIN: string
  /** The serial number of the connected device. */
  lastOBDLinkSN: string
  lastECUName: string
  /** What a PT30 device says of itself. */
  productName: string
  pt30MainVersion: string
  pt30BLEVersion: string
  pt30SerialNum: string
  pt30Status: number | undefined
  /** The engine's hours by the last stored record, and by the last live one. */
  engineHours: number
  currEngineHours: number
  /** Undefined until an engine record tells. */
  ignitionOn: boolean | undefined
  odometerBroadcasting: boolean
  /** The position in the device's last live line. `isBorrowed`: the device knew none, and the phone's last one stands in. */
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
  odometerBroadcasting: false,
  ioSixPosition: undefined,
}))
