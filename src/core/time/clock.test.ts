/*
 * Checks the log's calendar: where log days start, how long they are, and how instants and clock
 * readings turn into each other. Most tests use an Eastern home terminal and a faked clock, both
 * set anew before each test because the home zone is state of the module. The last two deal with
 * the phone's own zone: one loads the module afresh under other zones, the other searches the
 * sources for code that reads calendar fields by itself.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { HOUR, MINUTE } from '../text/units.ts'
import {
  dateDiffInDays,
  dayDelta,
  dayLength,
  dayOfYear,
  daysAgo,
  getHomeTimeZone,
  homeZoneOf,
  instantOf,
  isDST,
  isTimeDST,
  roundNextXMin,
  setHomeTimeZone,
  setToMidnightTz,
} from './clock.ts'

/**
 * The Z makes the text UTC, so expected instants don't depend on the zone of the machine.
 */
const at = (text: string) => Date.parse(`${text}Z`)
const EASTERN = -5

beforeEach(() => {
  vi.useFakeTimers()
  setHomeTimeZone(EASTERN, false)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

// Log days must be the same whether the app runs in winter or in summer.
describe.each(['2024-01-20T12:00', '2024-07-20T12:00'])('read on %s', (today) => {
  // The outer `beforeEach` has run by now, so this sets the faked clock.
  beforeEach(() => vi.setSystemTime(at(today)))

  // 04:30 UTC on 4 November is 23:30 on the 3rd in standard time. It still belongs to the day that
  // began at 04:00 UTC, in daylight time, and that lasts 25 hours.
  test.each([
    { time: '2024-03-10T04:59', start: '2024-03-09T05:00', hours: 24 },
    { time: '2024-03-10T05:30', start: '2024-03-10T05:00', hours: 23 },
    { time: '2024-03-10T18:00', start: '2024-03-10T05:00', hours: 23 },
    { time: '2024-03-11T04:00', start: '2024-03-11T04:00', hours: 24 },
    { time: '2024-07-01T04:00', start: '2024-07-01T04:00', hours: 24 },
    { time: '2024-11-03T05:30', start: '2024-11-03T04:00', hours: 25 },
    { time: '2024-11-04T04:30', start: '2024-11-03T04:00', hours: 25 },
    { time: '2024-11-04T05:00', start: '2024-11-04T05:00', hours: 24 },
    { time: '2031-03-09T12:00', start: '2031-03-09T05:00', hours: 23 },
    { time: '2031-07-01T04:00', start: '2031-07-01T04:00', hours: 24 },
  ])('$time lies in the log day from $start, $hours hours long', ({ time, start, hours }) => {
    expect(setToMidnightTz(at(time))).toBe(at(start))
    expect(dayLength(at(time))).toBe(hours * HOUR)
  })

  // Steps go by the calendar, not by 24 hours: from 11 March 04:00 one day back is 10 March 05:00,
  // just 23 hours earlier. A step of 0 gives the start of the same day.
  test.each([
    { from: '2024-03-11T04:00', days: -1, to: '2024-03-10T05:00' },
    { from: '2024-03-12T04:00', days: -2, to: '2024-03-10T05:00' },
    { from: '2024-03-12T04:00', days: -3, to: '2024-03-09T05:00' },
    { from: '2024-11-03T04:00', days: 1, to: '2024-11-04T05:00' },
    { from: '2024-11-02T04:00', days: 2, to: '2024-11-04T05:00' },
    { from: '2024-11-04T04:30', days: 0, to: '2024-11-03T04:00' },
  ])('$days days from $from is $to', ({ from, days, to }) => {
    expect(dayDelta(at(from), days)).toBe(at(to))
  })
})

test.each([
  { offset: -5, from: '2024-03-10T07:00', until: '2024-11-03T06:00' },
  { offset: -8, from: '2025-03-09T10:00', until: '2025-11-02T09:00' },
  { offset: -4, from: '2017-03-12T06:00', until: '2017-11-05T05:00' },
])('at offset $offset daylight saving holds from $from until $until', ({ offset, from, until }) => {
  const zone = homeZoneOf(offset)
  // The last millisecond before each change and the change itself: the beginning belongs to
  // daylight time, the end no longer does.
  const edges = [at(from) - 1, at(from), at(until) - 1, at(until)]
  expect(edges.map((time) => isTimeDST(time, zone))).toEqual([0, 1, 1, 0])
})

// The offset stays 7 in July although `isDST` gives 1, and the day on which others change their
// clocks keeps its 24 hours.
test('Arizona keeps standard time, and still reports the season', () => {
  vi.setSystemTime(at('2024-07-20T12:00'))
  setHomeTimeZone(-7, true)
  expect([getHomeTimeZone(), isDST()]).toEqual([7, 1])
  expect(dayLength(at('2024-03-10T12:00'))).toBe(24 * HOUR)
})

// 2:30 on 10 March read as daylight time would be 06:30 UTC, before the change at 07:00. So
// `instantOf` falls back to standard time, 07:30 UTC, which the clock shows as 3:30.
test.each([
  { clock: { hour: 1, minute: 30 }, month: 11, day: 3, is: '2024-11-03T05:30' },
  { clock: { hour: 2, minute: 30 }, month: 3, day: 10, is: '2024-03-10T07:30' },
  { clock: { hour: 3 }, month: 3, day: 10, is: '2024-03-10T07:00' },
])('the clock reads $clock on $month/$day at $is', ({ clock, month, day, is }) => {
  expect(instantOf({ year: 2024, month, day, ...clock })).toBe(at(is))
})

test('days count by the calendar, also across a day of 23 or 25 hours', () => {
  // At home it is still 23:30 on 4 November, though UTC has reached the 5th: the day that starts
  // at 05:00 UTC on the 5th is tomorrow, -1.
  vi.setSystemTime(at('2024-11-05T04:30'))
  const days = ['2024-11-05T05:00', '2024-11-04T05:00', '2024-11-03T04:00', '2024-10-21T04:00']
  expect(days.map((day) => daysAgo(at(day)))).toEqual([-1, 0, 1, 14])
  // These midnights are 23 hours apart; the rounding makes that one day.
  expect(dateDiffInDays(at('2024-03-10T05:00'), at('2024-03-11T04:00'))).toBe(1)
  // Instant 0 is 19:00 on 31 December 1969 at home, hence 32 days to 1 February and not 31.
  expect(dateDiffInDays(0, at('1970-02-01T05:00'))).toBe(32)
  expect(dayOfYear(at('2024-12-31T05:00'))).toBe(366)
})

test('a quarter hour is rounded up unless it is full', () => {
  expect([roundNextXMin(30 * MINUTE, 15), roundNextXMin(30 * MINUTE + 1, 15)]).toEqual([
    30 * MINUTE,
    45 * MINUTE,
  ])
})

test.each(['America/St_Johns', 'America/Phoenix', 'UTC'])(
  'before a home zone is chosen the clock is that of a phone in %s',
  async (zone) => {
    vi.stubEnv('TZ', zone)
    // The module reads the phone's zone once, while it loads. Without the reset, the import below
    // would return the copy loaded under the machine's own zone.
    vi.resetModules()
    const { calendarOf } = await import('./clock.ts')
    // January and July, because the zone is worked out from the offsets of both seasons.
    for (const month of [1, 7]) {
      const time = new Date(2024, month - 1, 4, 15, 30).getTime()
      expect(calendarOf(time)).toMatchObject({ month, day: 4, hour: 15, minute: 30 })
    }
  },
)

// Such code would pass every test on a machine in the home terminal's zone.
test("nobody else reads a calendar field from the phone's own clock", () => {
  // Matches getters and setters of calendar fields, UTC ones included, as well as the offset and
  // the locale texts.
  const CALENDAR_FIELD =
    /\.([gs]et(UTC)?(FullYear|Month|Date|Day|Hours|Minutes|Seconds)|getTimezoneOffset|to(Locale)?(Date|Time)String)\(|Intl\.DateTimeFormat/
  const readers = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test|\.browser)\.(ts|vue)$/.test(file))
    .filter((file) => CALENDAR_FIELD.test(readFileSync(`src/${file}`, 'utf8')))
  expect(readers).toEqual(['core/time/clock.ts'])
})
