/*
 * Feeds dated positions to the motion records under a clock that the tests step by hand, and reads
 * back the calculated speed, the accepted speed or the phone's motion. The records are reset
 * before each test, as positions and the count of fast speeds would otherwise carry over. Much
 * turns on two times: the one a position carries, and the one at which it was received.
 */
import { beforeEach, expect, test } from 'vitest'
import { type SteppedTime, steppedTime } from '../../sim/time.ts'
import { setConfigID } from '../config/settings.ts'
import { resetRecords } from '../core/record.ts'
import { HOUR, SECOND } from '../core/text/units.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { getCalcSpeed, noteSpeed, phoneMotion, saveGPSPoint } from './motionSpeed.ts'

let time: SteppedTime

beforeEach(() => {
  time = steppedTime('2026-05-04T08:00')
  resetRecords()
})

/**
 * One mile northward in degrees of latitude: a degree has 60 nautical miles of 1.1515 miles each.
 */
const MILE = 1 / (60 * 1.1515)

type Way = Record<number, number>

/** Northward: how many miles from the first position the phone was, so many seconds ago. */
function drove(way: Way, { speed = 0, accuracyMeters = 10 } = {}): void {
  for (const [secondsAgo, miles] of Object.entries(way)) {
    const at = Date.now() - Number(secondsAgo) * SECOND
    saveGPSPoint({ at, lat: 37 + miles * MILE, lon: -94, accuracyMeters, speedMetersPerSecond: speed })
  }
}

// Two accuracies of 10 meters take 0.012 miles off each way. Half a mile in 60 seconds thus gives
// 29 mph, and 0.2 miles in 30 seconds gives 22, if short ways count. The jump makes 1.5 miles in
// 30 seconds, about 178 mph, which is passed over for the older position.
test.each<{ when: string; way: Way; mph: number; speed?: number; accuracyMeters?: number }>([
  { when: 'it drives', way: { 60: 0, 30: 0.25, 0: 0.5 }, mph: 29 },
  { when: 'the way is short', way: { 60: 0, 30: 0, 0: 0.2 }, mph: 0 },
  { when: 'it tells a speed itself', way: { 60: 0, 30: 0, 0: 0.2 }, speed: 7, mph: 22 },
  { when: 'one position jumped', way: { 60: 0, 30: -1, 0: 0.5 }, mph: 29 },
  { when: 'too few are known', way: { 30: 0, 0: 0.5 }, mph: 0 },
  { when: 'they are old', way: { 120: 0, 100: 0.3, 0: 0.6 }, mph: 0 },
  { when: 'they came at once', way: { 4: 0, 2: 0.3, 0: 0.6 }, mph: 0 },
  { when: 'they are inexact', way: { 60: 0, 30: 0.25, 0: 0.5 }, accuracyMeters: 41, mph: 0 },
])('the phone moves at $mph mph when $when', ({ way, mph, ...fix }) => {
  drove(way, fix)
  expect(getCalcSpeed()).toBe(mph)
})

// If it were kept, it would sort as the newest, and the real positions would be measured against
// it.
test('a position that was dated tomorrow hides no motion', () => {
  drove({ '-86400': 0 })
  drove({ 60: 0, 30: 0.25, 0: 0.5 })
  expect(getCalcSpeed()).toBe(29)
})

test("positions that lie ahead of the phone's clock show motion only while they keep coming", () => {
  drove({ '-3540': 0, '-3570': 0.25, '-3600': 0.5 })
  expect(getCalcSpeed()).toBe(29)
  // The clock goes back an hour, so the time of receipt now lies ahead of it, and the positions no
  // longer count as fresh.
  time.sleeps(-HOUR)
  expect(getCalcSpeed()).toBe(0)
})

test('where a phone saves power, the few positions of the last minutes show that it drives', () => {
  const begin = Date.now()
  const way: [second: number, miles: number][] = [
    [0, 0],
    [5, 0.08],
    [60, 1],
    [65, 1.08],
  ]
  for (const [second, miles] of way) {
    time.sleeps(begin + second * SECOND - Date.now())
    drove({ 0: miles })
  }
  // The latest position is 55 seconds old by now. From second 5 to second 65 the phone went 1
  // mile, less 0.012 for inexactness: 59 mph.
  time.sleeps(begin + 120 * SECOND - Date.now())
  expect(getCalcSpeed()).toBe(59)
})

test('a short way never counts where the carrier wants it so', () => {
  setConfigID('GPS_MOTION_INCLUDE_GPS_SPEED', 0)
  drove({ 60: 0, 30: 0, 0: 0.2 }, { speed: 7 })
  expect(getCalcSpeed()).toBe(0)
})

// The index serves as `at`, since a repeated time would be ignored. The first two tens leave 0 in
// place, 3 is taken at once and ends the row, and then only the third ten counts.
test('of the speeds that the phone tells, a high one counts from the third in a row', () => {
  const accepted = [undefined, 10, 10, 3, 10, 10, 10, 11, undefined].map((speedMetersPerSecond, at) => {
    noteSpeed({ at, lat: 37, lon: -94, accuracyMeters: 6, speedMetersPerSecond })
    return lastPosition.speed
  })
  expect(accepted).toEqual([0, 0, 0, 3, 3, 3, 10, 11, 0])
})

test.each([
  { when: 'its position tells a drive', speedMetersPerSecond: 3, motion: 'moves' },
  { when: 'its driver walks', speedMetersPerSecond: 1.5, motion: 'stands' },
  { when: 'its position tells no speed', speedMetersPerSecond: undefined, motion: 'unknown' },
  { when: 'its position is older than the question', speedMetersPerSecond: 3, ago: 20, motion: 'unknown' },
])('the phone itself $motion when $when', ({ speedMetersPerSecond, ago = 0, motion }) => {
  // The satellites' time is behind the phone's.
  const at = Date.now() - HOUR
  // Although dated an hour back, it is received now, and `phoneMotion` compares only the time of
  // receipt with `since`.
  saveGPSPoint({ at, lat: 37, lon: -94, accuracyMeters: 6, speedMetersPerSecond })
  time.sleeps(ago * SECOND)
  expect(phoneMotion(Date.now() - 10 * SECOND)).toBe(motion)
})

test("positions that carry a time behind the phone's clock show motion, too", () => {
  drove({ 3660: 0, 3630: 0.25, 3600: 0.5 })
  expect(getCalcSpeed()).toBe(29)
})
