// How the phone itself moves, by its own positions only: what a device says of its truck is no word of the phone's.
import { markRaw } from 'vue'
import { configNumber } from '../config/settings.ts'
import { distance } from '../core/geometry.ts'
import { record } from '../core/record.ts'
import { HOUR, MPS_TO_MPH, SECOND } from '../core/text/units.ts'
import { isDue } from '../core/time/timeSince.ts'
import type { Fix } from '../platform/senses/position.ts'
import { motion } from '../records/engine/motion.ts'
import { setLastPosition } from '../records/route/lastPosition.ts'
import { isMisdated } from './track/savePosition.ts'

/** Its own time may be the satellites'; `receivedAt` is by the phone's clock. */
export type SeenFix = Fix & { receivedAt: number }

/** The last few positions, newest first; how many speeds in a row showed a moving truck, and the time of the last one. */
const seen = record<{ gpt: SeenFix[]; fast: number; spokeAt: number }>(() => ({
  gpt: markRaw([]),
  fast: 0,
  spokeAt: -1,
}))

const METERS_PER_MILE = 1609.34
/** Mph that no truck drives: one of the two positions is wrong. */
const TOO_FAST = 90
const SHORTEST_TIME = 5 * SECOND

/** A driver on foot isn't in a truck that drives: it is faster than this before the app counts it as moving. */
const WALKING = 2

export type PhoneMotion = 'moves' | 'stands' | 'unknown'

/**
 * Whether the phone moves, by its latest position since then. Only one that tells its speed can say so: a place that is
 * found by the truck's own Wi-Fi stays the same for the whole drive.
 */
export function phoneMotion(since: number): PhoneMotion {
  const [latest, ...older] = seen.gpt
  if (latest?.speedMetersPerSecond === undefined || latest.receivedAt < since) return 'unknown'
  // Some phones tell a speed of 0 on the whole drive: their way shows it.
  return latest.speedMetersPerSecond > WALKING || speedOfWay(latest, older, 0) > 0 ? 'moves' : 'stands'
}

const isFast = (metersPerSecond = 0) => metersPerSecond * MPS_TO_MPH > motion.gpsMotionThreshHold

/** Positions from which the phone's speed is reckoned. */
export function saveGPSPoint(fix: Fix): void {
  if (fix.accuracyMeters > configNumber('GPS_MOTION_ACCURACY_ALLOWED')) return
  const others = seen.gpt.filter(({ at }) => at !== fix.at && !isMisdated(at, fix))
  // A phone without satellites may tell its last place again and again.
  const { receivedAt = Date.now() } = seen.gpt.find(({ at }) => at === fix.at) ?? {}
  const newestFirst = [{ ...fix, receivedAt }, ...others].sort((one, other) => other.at - one.at)
  seen.gpt = markRaw(newestFirst.slice(0, configNumber('GPS_MOTION_SAMPLE_SIZE')))
}

/** The truck is known to stand: the way that it has come says nothing any more. */
export function forgetWay(): void {
  seen.gpt = markRaw([])
}

/** By the way between the last positions, in whole mph; 0 while the phone shows no motion. */
export function getCalcSpeed(): number {
  const now = Date.now()
  const age = configNumber('GPS_MOTION_SAMPLE_AGE')
  // Their own time is compared among them only. Old ones are forgotten: a clock that is set back would make them young again.
  const fixes = seen.gpt.filter(
    ({ at, receivedAt }) => seen.gpt[0].at - at <= age && !isDue(receivedAt, age, now),
  )
  seen.gpt = markRaw(fixes)
  if (fixes.length < configNumber('GPS_MOTION_MIN_SAMPLE_SIZE')) return 0

  const countsShortWays =
    configNumber('GPS_MOTION_INCLUDE_GPS_SPEED') === 1 &&
    fixes.slice(-2).every((fix) => isFast(fix.speedMetersPerSecond))
  const shortest = countsShortWays ? 0 : configNumber('GPS_MOTION_MINIMUM_DISTANCE')
  const [newest, ...older] = fixes
  return speedOfWay(newest, older, shortest)
}

function speedOfWay(newest: Fix, older: Fix[], shortestMiles: number): number {
  const speeds = older.map((fix) => speedBetween(fix, newest, shortestMiles))
  return speeds.find((speed) => speed > motion.gpsMotionThreshHold && speed < TOO_FAST) ?? 0
}

function speedBetween(from: Fix, to: Fix, shortestMiles: number): number {
  const time = to.at - from.at
  const blur = (from.accuracyMeters + to.accuracyMeters) / METERS_PER_MILE
  const miles = distance(from.lat, from.lon, to.lat, to.lon, 'M') - blur
  return time < SHORTEST_TIME || miles <= shortestMiles ? 0 : Math.trunc(miles / (time / HOUR))
}

/** What the phone itself says. A single high speed is often a jump of the position: only the third in a row counts. */
export function noteSpeed({ at, speedMetersPerSecond: metersPerSecond }: Fix): void {
  // The position that the app asked for is heard twice.
  if (at === seen.spokeAt) return
  seen.spokeAt = at
  seen.fast = isFast(metersPerSecond) ? seen.fast + 1 : 0
  if (seen.fast === 0 || seen.fast > 2) setLastPosition({ speed: metersPerSecond ?? 0, speedAt: Date.now() })
}
