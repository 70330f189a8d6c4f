// Hard braking, by the phone's accelerometer: a strong force that lasts. One felt while the phone is being turned doesn't count.
import { formatDate } from '../../core/time/dateTexts.ts'
import type { Axes } from '../../platform/senses/motion.ts'

export type Felt = {
  at: number
  /** When the strong force began, as known before this sample; 0 without one. */
  since: number
  /** In g, beyond gravity. */
  force: number
  speed: number
  lat: number
  lon: number
  isBraking: boolean
}

/** `lastFelt` holds the samples of the last three seconds, the oldest first. */
export type Shaking = { lastFelt: Felt[]; strongSince: number }
export type Limits = { zMotionThreshold: number; xMotionThreshold: number; sampleAccelerometer: number }
export type Sample = Axes & { isTurned: boolean; speed: number; lat: number; lon: number }

const GRAVITY = 9.81
const KEPT = 15

export function nextShaking({ lastFelt, strongSince }: Shaking, sample: Sample, limits: Limits): Shaking {
  const { x, y, z, at, speed, lat, lon } = sample
  const magnitude = Math.hypot(x, y, z)
  const force = (magnitude - GRAVITY) / GRAVITY
  const isWithin = (axis: number) => Math.abs(axis / magnitude) < limits.xMotionThreshold
  const isHard = Math.abs(force) > limits.zMotionThreshold && isWithin(x) && isWithin(y) && !sample.isTurned
  const start = isHard ? strongSince || at : 0
  const isBraking = isHard && at - start > limits.sampleAccelerometer
  const felt = { at, since: strongSince, force, speed, lat, lon, isBraking }
  return { lastFelt: [...lastFelt, felt].slice(-KEPT), strongSince: start }
}

export function shakingDetails(lastFelt: Felt[], limits: Limits): string {
  const first = lastFelt.findIndex(({ isBraking }) => isBraking)
  const isOver = (felt: Felt, place: number) => first >= 0 && place > first && !felt.isBraking
  return [
    `Trigger G Force (meters per sec squared): ${limits.zMotionThreshold}<br>`,
    `Sample Length (miliseconds): ${limits.sampleAccelerometer}<br><br>`,
    ...lastFelt.map((felt, place) => lineOf(isOver(felt, place) ? { ...felt, since: 0 } : felt)),
  ].join('')
}

const lineOf = ({ at, since, force, speed, lat, lon, isBraking }: Felt) =>
  [
    `Timestamp: ${formatDate(at, 'MM/DD/YYYY HH:mm:ss ms')}`,
    `Start Event: ${since ? formatDate(since, 'MM/DD/YYYY HH:mm:ss ms') : 'None'}`,
    `Event Offset: ${since ? at - since : 0}`,
    `G Force: ${force.toFixed(3)}`,
    `speed: ${speed}`,
    `latitude: ${lat}`,
    `longitude: ${lon}`,
    `Event Occurred: ${isBraking ? 'True' : 'False'}<br>`,
  ].join(', ')
