// Whether the truck moves, and what that bars. Written by engine/; the thresholds by config/ and server/.
import { record } from '../../core/record.ts'

export type Motion = {
  /** The server's switch: what needs the driver's eyes is refused while the truck moves. */
  BlockAppInMotion: boolean
  /** Mph above which the truck moves, by its engine and by the phone. */
  motionThreshHold: number
  gpsMotionThreshHold: number
  /** Mph of the phone above which a silent engine is reported. */
  gpsMotionThreshHoldPluginReport: number
  /** Since when the engine tells a speed; 0 while the truck stands. */
  motionActivated: number
  /** When the truck last came to a stand. */
  motionStopTime: number
  /** How long it has stood, in ms. */
  elapsedStationaryTime: number
  /** The accelerometer feels no movement; undefined without one. */
  stationary: boolean | undefined
  /** When the last test for motion ran. */
  lastStartMotionTest: number
  /** The start of an app that had just ended in a moving truck; else 0. */
  lastStartDriveCheck: number
  lastUserTap: number
  hardBrakingEvent: boolean
  /** When the last one was recorded. */
  lastHardChange: number
}

export const motion = record<Motion>(() => ({
  BlockAppInMotion: false,
  motionThreshHold: 5,
  gpsMotionThreshHold: 15,
  gpsMotionThreshHoldPluginReport: 30,
  motionActivated: 0,
  motionStopTime: 0,
  elapsedStationaryTime: 0,
  stationary: undefined,
  lastStartMotionTest: 0,
  lastStartDriveCheck: 0,
  lastUserTap: 0,
  hardBrakingEvent: false,
  lastHardChange: 0,
}))
