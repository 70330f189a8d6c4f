/*
 * Checks two rules of the track at their edges: which arrow a bearing gets, and which positions
 * belong to a day.
 */
import { expect, test } from 'vitest'
import { MINUTE } from '../../../core/text/units.ts'
import { dayDelta, setToMidnightTz } from '../../../core/time/clock.ts'
import type { GpsPoint } from '../../../records/route/gpsList.ts'
import { arrowAngle, trackOfDay } from './track.ts'

// Each limit belongs to the next arrow: 14 is not below 14, so it gets 27, while 346.9 is still
// below 347.
test.each([
  [350, 0],
  [10, 0],
  [14, 27],
  [346.9, 337],
  [359.9, 0],
  [360, 0],
  [-1, undefined],
])('a truck that goes %s degrees gets the arrow of %s', (bearing, angle) => {
  expect(arrowAngle(bearing)).toBe(angle)
})

test('a day’s track holds each of its times once, and neither of its midnights', () => {
  const day = setToMidnightTz(Date.UTC(2026, 5, 10, 12))
  const next = dayDelta(day, 1)
  const times = [day - 1, day, day + MINUTE, day + MINUTE, next - 1, next, next + 1]
  const track = trackOfDay(
    times.map((ts) => ({ ts }) as GpsPoint),
    day,
  )
  expect(track.map(({ ts }) => ts)).toEqual([day + MINUTE, next - 1])
})
