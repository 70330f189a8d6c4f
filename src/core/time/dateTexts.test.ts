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
  [1, '14-04-2024'],
  [2, '2024-04-14'],
  [3, '14/04/2024'],
  [4, '04/14/2024 14:05:09'],
  [5, '04/14/2024'],
  [6, '2024-04-14T14:05:09'],
  [7, '2024-04-14 14:05:09'],
  [8, '04/14/2024 14:05'],
  [9, '14:05'],
  [10, '2:05 PM'],
  [11, 'Apr 14'],
  [12, '04/14/2024 14:00'],
  [13, '04/14'],
  [14, '05:09'],
  [15, 'Sun Apr 14, 2:05 PM'],
  [16, '04/24 14:05'],
  [17, '04-14-2024-14-05'],
  [18, '04-14-2024 14:05'],
  [19, '04-14-2024'],
  [20, '20240414'],
  [21, '2024-04-14 14:05'],
  [22, '14:05:09'],
  [23, '04-14 14:05'],
  [24, '04/14/2024 14:05:09 7ms'],
])('format %i', (format, text) => {
  expect(formatDate(at('2024-04-14T18:05:09.007'), format)).toBe(text)
})

test.each<[string, DateFormat, string]>([
  ['2024-01-10T05:05', 10, '00:05 AM'],
  ['2024-01-10T14:30', 10, '09:30 AM'],
  ['2024-01-10T17:15', 10, '12:15 PM'],
  ['2024-01-11T04:59', 10, '11:59 PM'],
  ['2024-04-14T18:07:29', 12, '04/14/2024 14:00'],
  ['2024-04-14T18:07:30', 12, '04/14/2024 14:15'],
  ['2025-01-01T04:52:30', 12, '01/01/2025 00:00'],
  ['2024-11-03T05:30', 9, '01:30'],
  ['2024-11-03T06:30', 9, '01:30'],
  ['2024-03-10T07:00', 9, '03:00'],
])('%s in format %i reads %s', (time, format, text) => {
  expect(formatDate(at(time), format)).toBe(text)
})

test('a log day begins and ends at midnight, and a duty of another day tells its date', () => {
  const [night, noon] = [at('2024-01-10T05:00'), at('2024-01-10T17:00')]
  expect([timeInLog(night), timeInLog(noon)]).toEqual(['Midnight', '12:00 PM'])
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
  for (let day = dayDelta(at('2017-01-01T12:00'), 0); day < at('2031-01-01T00:00'); day = dayDelta(day, 1)) {
    const texts = ([4, 5, 6, 7, 8, 18, 21] as const).map((format) => formatDate(day, format))
    if (texts.some((text) => instantFromText(text) !== day)) lost.push(texts[0])
    if (logDayFromText(formatDate(day + 22 * HOUR, 8)) !== day) lost.push(texts[0])
  }
  expect(lost).toEqual([])
})

test.each([
  ['9/5/2020', '2020-09-05T04:00'],
  ['2020/09/29 08:30:15', '2020-09-29T12:30:15'],
  ['2020/09/29 08:30:15 -0700', '2020-09-29T15:30:15'],
  ['2020-09-29T02:00:00.000Z', '2020-09-29T02:00'],
  ['2020-03-08T02:30-06:00', '2020-03-08T08:30'],
])("%s is read on the home terminal's clock unless it names its offset", (text, time) => {
  expect(instantFromText(text)).toBe(at(time))
})

test.each(['', 'tomorrow', '0000-00-00 00:00:00', '13/05/2024', '02/30/2024'])('"%s" is no date', (text) => {
  expect(instantFromText(text)).toBeUndefined()
})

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
  expect([secondsToMMSS(59), secondsToMMSS(3599), secondsToMMSS(3725)]).toEqual(['00:59', '59:59', '02:05'])
})
