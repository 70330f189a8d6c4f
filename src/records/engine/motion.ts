// Whether the truck moves, and what that bars. Written by engine/; the carrier's switch by server/ and login/, how
// the last run ended by recording/.
import { record } from '../../core/record.ts'

export type Motion = {
  /** The server's switch: what needs the driver's eyes is refused while the truck moves. */
  BlockAppInMotion: boolean
  /** Mph of the phone above which the truck moves. */
  gpsMotionThreshHold: number
  /** Mph of the phone above which a silent engine is reported. */
  gpsMotionThreshHoldPluginReport: number
  /** Since when the engine tells a speed; 0 while the truck stands. */
  motionActivated: number
  /** How long the phone has lain still, in ms. */
  elapsedStationaryTime: number
  /** Since when the phone lies still and untouched; 0 while unknown. */
  stationary: number
  /** When the last test for motion ran. */
  lastStartMotionTest: number
  /** The start of an app that had just ended in a moving truck; else 0. */
  lastStartDriveCheck: number
  /** Today's midnight while today is certified, which stops the test for motion; else 0. */
  todayIsLocked: number
  /** The last moment that the run before this one was alive; where it didn't get to telling a drive, that of the one before. */
  initialLastTimeInApp: number
  /** The odometer that it last heard of the engine, in miles. */
  initialTruckDistance: number
  lastUserTap: number
  hardBrakingEvent: boolean
  /** When the last one was recorded. */
  lastHardChange: number
}

export const motion = record<Motion>(() => ({
  BlockAppInMotion: false,
  gpsMotionThreshHold: 15,
  gpsMotionThreshHoldPluginReport: 30,
  motionActivated: 0,
  elapsedStationaryTime: 0,
  stationary: 0,
  lastStartMotionTest: 0,
  lastStartDriveCheck: 0,
  todayIsLocked: 0,
  initialLastTimeInApp: 0,
  initialTruckDistance: 0,
  lastUserTap: 0,
  hardBrakingEvent: false,
  lastHardChange: 0,
}))
