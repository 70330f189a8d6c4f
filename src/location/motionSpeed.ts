// Tells how the phone itself moves. Only its own positions count here: those of the engine device tell how the truck moves, which may drive
// without the phone.
import { markRaw } from 'vue'
import { MOVING_PHONE_MPH } from '../config/facts/drivingSpeeds.ts'
import { configNumber } from '../config/settings.ts'
import { distance } from '../core/geometry.ts'
import { record } from '../core/record.ts'
import { HOUR, MPS_TO_MPH, SECOND } from '../core/text/units.ts'
import { isDue } from '../core/time/timeSince.ts'
import type { Fix } from '../platform/senses/position.ts'
import { setLastPosition } from '../records/route/lastPosition.ts'
import { isMisdated } from './track/savePosition.ts'

/** `at` may be the satellites' time. `receivedAt` is by the phone's clock. */
export type SeenFix = Fix & { receivedAt: number }

/** `gpt`: the last few positions, newest first. `fast`: how many high speeds came in a row. `spokeAt`: the time of the last speed. */
const seen = record<{ gpt: SeenFix[]; fast: number; spokeAt: number }>(() => ({
  gpt: markRaw([]),
  fast: 0,
  spokeAt: -1,
}))

const METERS_PER_MILE = 1609.34
/** In mph. No truck drives that fast: one of the two positions is wrong. */
const TOO_FAST = 90
const SHORTEST_TIME = 5 * SECOND

/** In metres a second. A driver on foot is slower than this. */
export const WALKING = 2

export type PhoneMotion = 'moves' | 'stands' | 'unknown'

/**
 * Whether the phone moves, by its latest position. `unknown` if that is older than `since`, or tells neither a speed nor a way: a position that was
 * found by the truck's own Wi-Fi stays the same for the whole drive.
 */
export function phoneMotion(since: number): PhoneMotion {
  const [latest, ...older] = seen.gpt
  if (!latest || latest.receivedAt < since) return 'unknown'
  const { speedMetersPerSecond: speed = -1 } = latest
  // Some phones tell a speed of 0 on the whole drive. The distance between their positions shows that they move.
  if (speed > WALKING || speedOfWay(latest, older, 0) > 0) return 'moves'
  return speed < 0 ? 'unknown' : 'stands'
}

const isFast = (metersPerSecond = 0) => metersPerSecond * MPS_TO_MPH > MOVING_PHONE_MPH

/** Keeps a position of the phone's. Its speed is calculated from the last few. */
export function saveGPSPoint(fix: Fix): void {
  if (fix.accuracyMeters > configNumber('GPS_MOTION_ACCURACY_ALLOWED')) return
  const others = seen.gpt.filter(({ at }) => at !== fix.at && !isMisdated(at, fix))
  // A phone without satellites may tell its last place again and again.
  const { receivedAt = Date.now() } = seen.gpt.find(({ at }) => at === fix.at) ?? {}
  const newestFirst = [{ ...fix, receivedAt }, ...others].sort((one, other) => other.at - one.at)
  seen.gpt = markRaw(newestFirst.slice(0, configNumber('GPS_MOTION_SAMPLE_SIZE')))
}

/** Call it when the truck is known to stand: the positions of its drive must not show a speed any more. */
export function forgetWay(): void {
  seen.gpt = markRaw([])
}

/** The phone's speed in whole mph, by the distance between its last positions; 0 if they show no motion. */
export function getCalcSpeed(): number {
  const age = configNumber('GPS_MOTION_SAMPLE_AGE')
  const [latest] = seen.gpt
  const isFresh = latest && !isDue(latest.receivedAt, age)
  // `at` is compared only with other positions, as it may be the satellites' time. Where a phone saves power, the app gets two positions a
  // minute, and this call may come before those of the present minute. Old positions are deleted here: if the clock were set back later, they
  // would seem new again.
  seen.gpt = markRaw(isFresh ? seen.gpt.filter(({ at }) => latest.at - at <= age) : [])
  if (seen.gpt.length < configNumber('GPS_MOTION_MIN_SAMPLE_SIZE')) return 0

  const countsShortWays =
    configNumber('GPS_MOTION_INCLUDE_GPS_SPEED') === 1 &&
    seen.gpt.slice(-2).every((fix) => isFast(fix.speedMetersPerSecond))
  const shortest = countsShortWays ? 0 : configNumber('GPS_MOTION_MINIMUM_DISTANCE')
  const [newest, ...older] = seen.gpt
  return speedOfWay(newest, older, shortest)
}

function speedOfWay(newest: Fix, older: Fix[], shortestMiles: number): number {
  const speeds = older.map((fix) => speedBetween(fix, newest, shortestMiles))
  return speeds.find((speed) => speed > MOVING_PHONE_MPH && speed < TOO_FAST) ?? 0
}

function speedBetween(from: Fix, to: Fix, shortestMiles: number): number {
  const time = to.at - from.at
  const blur = (from.accuracyMeters + to.accuracyMeters) / METERS_PER_MILE
  const miles = distance(from.lat, from.lon, to.lat, to.lon, 'M') - blur
  return time < SHORTEST_TIME || miles <= shortestMiles ? 0 : Math.trunc(miles / (time / HOUR))
}

/** Takes the speed that the phone tells itself. A single high speed is often a jump of the position, so only the third in a row counts. */
export function noteSpeed({ at, speedMetersPerSecond }: Fix): void {
  // A position that the app has asked for comes twice.
  if (at === seen.spokeAt) return
  seen.spokeAt = at
  seen.fast = isFast(speedMetersPerSecond) ? seen.fast + 1 : 0
  if (seen.fast === 0 || seen.fast > 2)
    setLastPosition({ speed: speedMetersPerSecond ?? 0, speedAt: Date.now() })
}
