// The phone's accelerometer and gyroscope: they tell of hard braking, and of how long the phone has lain still.
import { markRaw } from 'vue'
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'
import type { Axes } from '../../platform/senses/motion.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { noteHardStop } from '../hardStops.ts'
import { type Limits, nextShaking, type Shaking, shakingDetails } from './hardBraking.ts'

const { after } = ownTimers()

const SAMPLE_PERIOD = 200
/** Rad/s. A phone that is turned faster feels forces that aren't the truck's. */
const TURNING = 2
const SLOWEST_MPH = 20

type Sensed = { shaking: Shaking; isTurned: boolean; watchesStillness: boolean; last?: Axes }

const sensed = record<Sensed>(() => ({
  shaking: { lastFelt: [], strongSince: 0 },
  isTurned: false,
  watchesStillness: false,
}))

export function startSensors(): void {
  after('hard braking', 20 * SECOND, watchHardBraking)
  after('stillness', 5 * MINUTE, () => {
    if (configNumber('DETECT_ACCEL_MOTION_TIMEOUT') > 0) startAccelerometerMotionCheck()
  })
}

function watchHardBraking(): void {
  if (!phone.motion) return
  deviceLog('BEHAVIOR: Start accelerometer and Gyroscope')
  if (configNumber('REGISTER_BEHAVIOR_CHANGES_ACCEL') === 0) return
  const zMotionThreshold = configNumber('Z_MOTION_THRESHHOLD')
  const sampleAccelerometer = configNumber('SAMPLE_ACCELEROMETER')
  phone.motion.watchAcceleration(SAMPLE_PERIOD, (axes) => {
    const xMotionThreshold = configNumber('X_MOTION_THRESHHOLD')
    noteForce(axes, { zMotionThreshold, xMotionThreshold, sampleAccelerometer })
  })
  phone.motion.watchRotation(SAMPLE_PERIOD, noteTurn)
}

function noteTurn({ x, y, z }: Axes): void {
  sensed.isTurned = [x, y, z].some((rate) => Math.abs(rate) >= TURNING)
  if (sensed.isTurned) forgetForce()
}

function forgetForce(): void {
  if (sensed.shaking.strongSince) sensed.shaking = markRaw({ ...sensed.shaking, strongSince: 0 })
}

function noteForce(axes: Axes, limits: Limits): void {
  // A force is measured from its beginning. One that began at 21 mph must not go on counting when the truck was slower in between.
  if (!isPhonesTurn() || limits.zMotionThreshold === 0) {
    forgetForce()
    return
  }
  const speed = obdData.lastTruckSpeed
  const sample = { ...axes, isTurned: sensed.isTurned, speed, lat: lastPosition.lat, lon: lastPosition.lon }
  sensed.shaking = markRaw(nextShaking(sensed.shaking, sample, limits))

  const { lastFelt, strongSince } = sensed.shaking
  const { force, isBraking } = lastFelt.at(-1)!
  if (strongSince) addToLog(`Force of ${force.toFixed(2)} g for ${axes.at - strongSince} ms, ${speed} mph`)
  if (isBraking) recordHardBraking(limits)
}

function isPhonesTurn(): boolean {
  const isEnginesTurn =
    engineHeard() === 'talks' &&
    configNumber('REGISTER_BEHAVIOR_CHANGES_V2') !== 0 &&
    configNumber('REGISTER_BEHAVIOR_CHANGES_V2_OVERRIDE') !== 0
  const drives = duty.dayClockedIn && duty.currentDuty === DRIVING && obdData.lastTruckSpeed > SLOWEST_MPH
  return drives && !isEnginesTurn && configNumber('REGISTER_BEHAVIOR_CHANGES_ACCEL') !== 0
}

function recordHardBraking(limits: Limits): void {
  if (configNumber('REGISTER_BEHAVIOR_CHANGES') === 0) return
  const isNew = noteHardStop(() => shakingDetails(sensed.shaking.lastFelt, limits), SECOND)
  if (isNew) void getBackgroundPoint()
}

/** A second call changes nothing. */
export function startAccelerometerMotionCheck(): void {
  if (sensed.watchesStillness) return
  sensed.watchesStillness = true
  phone.motion?.watchAcceleration(SECOND, noteStillness)
}

function noteStillness(axes: Axes): void {
  const { last } = sensed
  sensed.last = axes
  if (!last) return
  const motionVal = configNumber('DETECT_ACCEL_MOTION_VALUE')
  const change = Math.max(...(['x', 'y', 'z'] as const).map((axis) => Math.abs(axes[axis] - last[axis])))
  if (change > motionVal || (change < motionVal && motion.stationary === 0)) motion.stationary = axes.at
  if (motion.stationary) motion.elapsedStationaryTime = timeSince(motion.stationary)
}
