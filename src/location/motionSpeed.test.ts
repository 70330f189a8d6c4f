import { beforeEach, expect, test } from 'vitest'
import { steppedTime } from '../../sim/time.ts'
import { setConfigID } from '../config/settings.ts'
import { getLastSpeed } from '../config/signIn.ts'
import { resetRecords } from '../core/record.ts'
import { SECOND } from '../core/units.ts'
import { getCalcSpeed, saveGPSPoint, setLastSpeed } from './motionSpeed.ts'

beforeEach(() => {
  steppedTime('2026-05-04T08:00')
  resetRecords()
})

const MILE = 1 / (60 * 1.1515)

/** Northward, as seconds ago and miles driven since the first position. */
function drove(places: [secondsAgo: number, miles: number][], { speed = 0, accuracyMeters = 10 } = {}): void {
  for (const [secondsAgo, miles] of places) {
    const at = Date.now() - secondsAgo * SECOND
    saveGPSPoint({ at, lat: 37 + miles * MILE, lon: -94, accuracyMeters, speedMetersPerSecond: speed })
  }
}

test.each<{ when: string; places: [number, number][]; mph: number; speed?: number; accuracyMeters?: number }>(
  [
    {
      when: 'it drives',
      places: [
        [60, 0],
        [30, 0.25],
        [0, 0.5],
      ],
      mph: 29,
    },
    {
      when: 'the way is short',
      places: [
        [60, 0],
        [30, 0],
        [0, 0.2],
      ],
      mph: 0,
    },
    {
      when: 'the way is short, and the phone itself is fast',
      places: [
        [60, 0],
        [30, 0],
        [0, 0.2],
      ],
      speed: 7,
      mph: 22,
    },
    {
      when: 'one position jumped',
      places: [
        [60, 0],
        [30, -1],
        [0, 0.5],
      ],
      mph: 29,
    },
    {
      when: 'too few are known',
      places: [
        [30, 0],
        [0, 0.5],
      ],
      mph: 0,
    },
    {
      when: 'they are old',
      places: [
        [120, 0],
        [100, 0.3],
        [0, 0.6],
      ],
      mph: 0,
    },
    {
      when: 'they came at once',
      places: [
        [4, 0],
        [2, 0.3],
        [0, 0.6],
      ],
      mph: 0,
    },
    {
      when: 'they are inexact',
      places: [
        [60, 0],
        [30, 0.25],
        [0, 0.5],
      ],
      accuracyMeters: 41,
      mph: 0,
    },
  ],
)('the phone moves at $mph mph when $when', ({ places, mph, ...fix }) => {
  drove(places, fix)
  expect(getCalcSpeed()).toBe(mph)
})

test('a short way never counts where the carrier wants it so', () => {
  setConfigID('GPS_MOTION_INCLUDE_GPS_SPEED', 0)
  drove(
    [
      [60, 0],
      [30, 0],
      [0, 0.2],
    ],
    { speed: 7 },
  )
  expect(getCalcSpeed()).toBe(0)
})

test('of the speeds that the phone tells, a high one counts from the third in a row', () => {
  const accepted = [undefined, 10, 10, 3, 10, 10, 10, 11, undefined].map((speed) => {
    setLastSpeed(speed)
    return getLastSpeed()
  })
  expect(accepted).toEqual([0, 0, 0, 3, 3, 3, 10, 11, 0])
})
