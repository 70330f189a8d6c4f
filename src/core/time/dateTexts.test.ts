/*
 * Checks both directions between instants and texts: formats for dates and clock times, the
 * reading of dates in several spellings, and durations. The home terminal is Eastern throughout,
 * while the instants are given in UTC, so each expected text also contains the shift of 5 hours,
 * or 4 in summer. One test sends every log day from 2017 to 2030 through its texts and back.
 */
import { beforeEach, expect, test } from 'vitest'
import { DAY_UNIX, HOUR, MINUTE } from '../text/units.ts'
import { dayDelta, setHomeTimeZone } from './clock.ts'
import {
  beginText,
  type DateFormat,
  dateAndTime,
  formatDate,
  instantFromText,
  logDayFromText,
  msToHHMM,
  msToHHMMSS,
  msToPaddedHHMM,
  secondsToMMSS,
  timeInLog,
  timeOfDay,
} from './dateTexts.ts'

const at = (text: string) => Date.parse(`${text}Z`)

beforeEach(() => setHomeTimeZone(-5, false))

test.each<[DateFormat, string]>([
  ['YYYY-MM-DD', '2024-04-14'],
  ['MM/DD/YYYY HH:mm:ss', '04/14/2024 14:05:09'],
  ['MM/DD/YYYY', '04/14/2024'],
  ['YYYY-MM-DD HH:mm:ss', '2024-04-14 14:05:09'],
  ['MM/DD/YYYY HH:mm', '04/14/2024 14:05'],
  ['HH:mm', '14:05'],
  ['hh:mm AM', '2:05 PM'],
  ['MM/DD', '04/14'],
  ['MM-DD-YYYY HH:mm', '04-14-2024 14:05'],
  ['MM-DD-YYYY', '04-14-2024'],
  ['YYYYMMDD', '20240414'],
  ['YYYY-MM-DD HH:mm', '2024-04-14 14:05'],
  ['HH:mm:ss', '14:05:09'],
  ['MM-DD HH:mm', '04-14 14:05'],
  ['MM/DD/YYYY HH:mm:ss ms', '04/14/2024 14:05:09 7ms'],
])('%s', (format, text) => {
  expect(formatDate(at('2024-04-14T18:05:09.007'), format)).toBe(text)
})

// Before noon, `hh:mm AM` keeps the two digits of the 24-hour clock, so five past midnight is
// 00:05 AM, where `timeOfDay` below gives 12:05 AM. The two instants on 3 November are an hour
// apart and both read 01:30, since that hour comes twice.
test.each<[string, DateFormat, string]>([
  ['2024-01-10T05:05', 'hh:mm AM', '00:05 AM'],
  ['2024-01-10T14:30', 'hh:mm AM', '09:30 AM'],
  ['2024-01-10T17:15', 'hh:mm AM', '12:15 PM'],
  ['2024-01-11T04:59', 'hh:mm AM', '11:59 PM'],
  ['2024-11-03T05:30', 'HH:mm', '01:30'],
  ['2024-11-03T06:30', 'HH:mm', '01:30'],
  ['2024-03-10T07:00', 'HH:mm', '03:00'],
])('%s as %s reads %s', (time, format, text) => {
  expect(formatDate(at(time), format)).toBe(text)
})

test('a log day begins and ends at midnight, and a duty of another day tells its date', () => {
  const [night, noon] = [at('2024-01-10T05:00'), at('2024-01-10T17:00')]
  expect([timeInLog(night), timeInLog(noon)]).toEqual(['Midnight', '12:00 PM'])
  // The second argument tells which day is being shown: a duty that began a minute before its
  // midnight gets its date, 01/09, in front.
  expect([beginText(noon, noon), beginText(night - MINUTE, noon)]).toEqual(['12:00 PM', '01/09, 11:59 PM'])
  expect(dateAndTime(noon)).toBe('01/10/2024, 12:00 PM')
})

test.each([
  ['2024-01-10T05:05', '12:05 AM'],
  ['2024-01-10T08:52', '3:52 AM'],
  ['2024-01-10T17:15', '12:15 PM'],
  ['2024-01-10T20:20', '3:20 PM'],
])('%s is %s on the clock', (time, text) => {
  expect(timeOfDay(at(time))).toBe(text)
})

test('every log day of the table is found again by its texts', () => {
  const lost = []
  // Goes on by `dayDelta`, as a fixed 24 hours would miss midnight after the first change of the
  // clocks.
  for (let day = dayDelta(at('2017-01-01T12:00'), 0); day < at('2031-01-01T00:00'); day = dayDelta(day, 1)) {
    const texts = (
      [
        'MM/DD/YYYY HH:mm:ss',
        'MM/DD/YYYY',
        'YYYY-MM-DD HH:mm:ss',
        'MM/DD/YYYY HH:mm',
        'MM-DD-YYYY HH:mm',
        'YYYY-MM-DD HH:mm',
      ] as const
    ).map((format) => formatDate(day, format))
    if (texts.some((text) => instantFromText(text) !== day)) lost.push(texts[0])
    // 22 hours after its start is still within a day of 23 hours, so a late time must lead back to
    // the same midnight.
    if (logDayFromText(formatDate(day + 22 * HOUR, 'MM/DD/YYYY HH:mm')) !== day) lost.push(texts[0])
  }
  expect(lost).toEqual([])
})

// 08:30:15 without an offset is daylight time at home, 12:30:15 UTC; with -0700 it is 15:30:15
// UTC.
test.each([
  ['9/5/2020', '2020-09-05T04:00'],
  ['2020/09/29 08:30:15', '2020-09-29T12:30:15'],
  ['2020/09/29 08:30:15 -0700', '2020-09-29T15:30:15'],
  ['2020-09-29T02:00:00.000Z', '2020-09-29T02:00'],
  ['2020-03-08T02:30-06:00', '2020-03-08T08:30'],
])("%s is read on the home terminal's clock unless it names its offset", (text, time) => {
  expect(instantFromText(text)).toBe(at(time))
})

// 30 February must not roll over into March, as it would with `Date.UTC`.
test.each(['', 'tomorrow', '0000-00-00 00:00:00', '13/05/2024', '02/30/2024'])('"%s" is no date', (text) => {
  expect(instantFromText(text)).toBeUndefined()
})

// A negative duration counts as none. Exactly 24 hours gives 24:00 even where seconds are shown,
// but one millisecond more brings them back: 24:00:00.
test.each([
  [-1, '00:00:00', '0:00', '00:00'],
  [1.5 * HOUR, '01:30:00', '1:30', '01:30'],
  [DAY_UNIX, '24:00', '24:00', '24:00'],
  [DAY_UNIX + 1, '24:00:00', '24:00', '24:00'],
  [123 * HOUR + 45 * MINUTE, '123:45:00', '123:45', '123:45'],
])('%i ms is %s', (duration, seconds, minutes, padded) => {
  expect([msToHHMMSS(duration), msToHHMM(duration), msToPaddedHHMM(duration)]).toEqual([
    seconds,
    minutes,
    padded,
  ])
})

test('a short wait leaves its hours out', () => {
  // 3725 seconds are 1 hour, 2 minutes and 5 seconds; the hour is dropped, not turned into 62
  // minutes.
  expect([secondsToMMSS(59), secondsToMMSS(3599), secondsToMMSS(3725)]).toEqual(['00:59', '59:59', '02:05'])
})
