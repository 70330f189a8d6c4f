/*
 * Checks when a haul near an agriculture source counts as exempt, with positions and stops built
 * for one Tuesday. Each case gives a track and a route to agricultureRanges, and the ranges found
 * come back as clock times. The field lies at latitude and longitude 0, so a position's latitude
 * alone sets its distance.
 */
import { expect, test } from 'vitest'
import { buildOf } from '../../core/build.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { toldTrack, USUAL_RULES } from '../testing/sampleLog.ts'
import { TUESDAY } from '../testing/story.ts'
import { agricultureRanges } from './agricultureRanges.ts'

/**
 * A minute of latitude is a nautical mile, or 1.1515 statute miles, so a degree has about 69.09.
 */
const MILES_PER_DEGREE = 60 * 1.1515
const NEXT_DAY = dayDelta(TUESDAY, 1)

/** A position so many statute miles from the field, at latitude 0. */
const seen = (clock: string, miles: number): GpsPoint => {
  const [hours, minutes] = clock.split(':').map(Number)
  // Only the first point is kept, and its position is then replaced.
  const [point] = toldTrack(TUESDAY + hours * HOUR + minutes * MINUTE, NEXT_DAY, 'US')
  return { ...point, lat: miles / MILES_PER_DEGREE, lon: 0 }
}

/**
 * Only a stop named Field gets the WorkName that marks an exempt source. An ItemArrive of 0 means
 * that the truck hasn't come there yet.
 */
const stop = (name: string, given: Partial<RouteItem> = {}) =>
  ({
    JobName: name,
    routeDay: TUESDAY,
    JobLocationBased: 5,
    WorkName: name === 'Field' ? '1' : '0',
    JobID: 1,
    JobLat: 0,
    JobLon: 0,
    ItemArrive: 0,
    ItemDepart: 0,
    ...given,
  }) as RouteItem

/**
 * Subtracting the day's start makes the result independent of the time zone. The next midnight
 * reads 00:00 too, so 00:00-00:00 is a whole day.
 */
const clockOf = (time: number) => new Date(time - TUESDAY).toISOString().slice(11, 16)

// In the first case 172.6 is too far to open a range, 172.4 opens it, 172.8 keeps it open and 173
// closes it. Two minutes from midnight are stretched to midnight, four are not. With the Mill
// ahead, 8:00 has no source; after the arrival at 9:00 the Field is next, so the range opens at
// 10:00.
test.each([
  {
    drive: 'opens at 172.5 miles and ends at 172.9',
    track: [
      seen('8:00', 172.6),
      seen('9:00', 172.4),
      seen('10:00', 172.8),
      seen('11:00', 173),
      seen('12:00', 200),
    ],
    ranges: ['09:00-11:00'],
  },
  {
    drive: 'lasts the whole day from two minutes after midnight',
    track: [seen('0:02', 5), seen('23:58', 5)],
    ranges: ['00:00-00:00'],
  },
  {
    drive: 'ends with the first point outside, also when no other follows',
    track: [seen('8:00', 5), seen('9:00', 200)],
    ranges: ['08:00-09:00'],
  },
  { drive: 'ends with the last point', track: [seen('0:04', 5), seen('23:50', 5)], ranges: ['00:04-23:50'] },
  {
    drive: 'begins after a stop that is no source',
    route: [stop('Mill', { ItemArrive: TUESDAY + 9 * HOUR }), stop('Field')],
    track: [seen('8:00', 5), seen('10:00', 5), seen('11:00', 200)],
    ranges: ['10:00-11:00'],
  },
  { drive: 'needs a source', route: [stop('Mill')], track: [seen('8:00', 5)], ranges: [] },
  {
    drive: 'needs none by the word of the driver',
    route: [],
    always: true,
    track: [],
    ranges: ['00:00-00:00'],
  },
])('an exempt haul $drive', ({ track, ranges, route = [stop('Field')], always = false }) => {
  const rules = { ...USUAL_RULES, build: buildOf({ agriculture: 1 }), route, agricultureAlways: always }
  // An hour past midnight the day is over, so an open range ends with the last point and not with
  // the present.
  const [ofDay] = agricultureRanges(TUESDAY, track, rules, NEXT_DAY + HOUR)
  expect(ofDay.map(({ startExempt, endExempt }) => `${clockOf(startExempt)}-${clockOf(endExempt)}`)).toEqual(
    ranges,
  )
})

test('a haul that goes on is exempt as far as the log is told', () => {
  const rules = { ...USUAL_RULES, route: [stop('Field')] }
  // At 9:00 sharp the added millisecond rounds up to 9:01, though the last point is from 8:00.
  const [[{ endExempt }]] = agricultureRanges(TUESDAY, [seen('8:00', 5)], rules, TUESDAY + 9 * HOUR)
  expect(clockOf(endExempt)).toBe('09:01')
})
