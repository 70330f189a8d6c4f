// Whether the truck moves. Written by engine/. `BlockAppInMotion` is written by server/ and login/.
import { record } from '../../core/record.ts'

export type Motion = {
  /** The carrier's wish: pages that need the driver's eyes don't open while the truck moves. */
  BlockAppInMotion: boolean
  /** Since when the truck has moved, by its engine; 0 while it stands. */
  motionActivated: number
  /** How long the phone has lain still, in ms. */
  elapsedStationaryTime: number
  /** Since when the phone lies still and untouched; 0 while unknown. */
  stationary: number
  lastStartMotionTest: number
  /** Today's midnight if the driver has certified today, else 0. A certified day isn't tested for motion. */
  todayIsLocked: number
  lastUserTap: number
  hardBrakingEvent: boolean
  lastHardChange: number
}

export const motion = record<Motion>(() => ({
  BlockAppInMotion: false,
  motionActivated: 0,
  elapsedStationaryTime: 0,
  stationary: 0,
  lastStartMotionTest: 0,
  todayIsLocked: 0,
  lastUserTap: 0,
  hardBrakingEvent: false,
  lastHardChange: 0,
}))
