// Hard braking, by the phone's accelerometer: a strong force that lasts for a while. A phone that is being turned feels one, too: that
// doesn't count.
import { formatDate } from '../../core/time/dateTexts.ts'
import type { Axes } from '../../platform/senses/motion.ts'

export type Felt = {
  Time: number
  /** When the force began; 0 without one. */
  Start: number
  /** In g, beyond gravity. */
  Force: number
  speed: number
  lat: number
  lon: number
  EventOccurred: boolean
}

/** `accelQue` holds the samples of the last three seconds, the oldest first. */
export type Shaking = { accelQue: Felt[]; startAcceleration: number }
export type Limits = { zMotionThreshold: number; xMotionThreshold: number; sampleAccelerometer: number }
export type Sample = Axes & { isTurned: boolean; speed: number; lat: number; lon: number }

const GRAVITY = 9.81
const KEPT = 15

export function nextShaking(
  { accelQue, startAcceleration }: Shaking,
  sample: Sample,
  limits: Limits,
): Shaking {
  const { x, y, z, at, speed, lat, lon } = sample
  const magnitude = Math.hypot(x, y, z)
  const Force = (magnitude - GRAVITY) / GRAVITY
  const isWithin = (axis: number) => Math.abs(axis / magnitude) < limits.xMotionThreshold
  const isHard = Math.abs(Force) > limits.zMotionThreshold && isWithin(x) && isWithin(y) && !sample.isTurned
  const start = isHard ? startAcceleration || at : 0
  const EventOccurred = isHard && at - start > limits.sampleAccelerometer
  const felt = { Time: at, Start: startAcceleration, Force, speed, lat, lon, EventOccurred }
  return { accelQue: [...accelQue, felt].slice(-KEPT), startAcceleration: start }
}

export function shakingDetails(accelQue: Felt[], limits: Limits): string {
  const first = accelQue.findIndex(({ EventOccurred }) => EventOccurred)
  const isOver = (felt: Felt, place: number) => first >= 0 && place > first && !felt.EventOccurred
  return [
    `Trigger G Force (meters per sec squared): ${limits.zMotionThreshold}<br>`,
    `Sample Length (miliseconds): ${limits.sampleAccelerometer}<br><br>`,
    ...accelQue.map((felt, place) => lineOf(isOver(felt, place) ? { ...felt, Start: 0 } : felt)),
  ].join('')
}

const lineOf = ({ Time, Start, Force, speed, lat, lon, EventOccurred }: Felt) =>
  [
    `Timestamp: ${formatDate(Time, 24)}`,
    `Start Event: ${Start ? formatDate(Start, 24) : 'None'}`,
    `Event Offset: ${Start ? Time - Start : 0}`,
    `G Force: ${Force.toFixed(3)}`,
    `speed: ${speed}`,
    `latitude: ${lat}`,
    `longitude: ${lon}`,
    `Event Occurred: ${EventOccurred ? 'True' : 'False'}<br>`,
  ].join(', ')
