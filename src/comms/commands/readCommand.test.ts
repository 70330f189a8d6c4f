/*
 * Checks how the support's orders are read: the day of a typed date, the Base64 order that carries
 * its time and a driver's key, and the plain `!!CMD` line. The tests share a fixed clock, a home
 * time zone and one signed-in key, set anew before each.
 */
import { beforeEach, expect, test } from 'vitest'
import { steppedTime } from '../../../sim/time.ts'
import { setUserKey } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { setHomeTimeZone } from '../../core/time/clock.ts'
import { dayOfDate, readCommand, readOrder } from './readCommand.ts'

beforeEach(() => {
  // Midnight at home is 06:00Z in January and 05:00Z in July, whichever of them is the season now.
  setHomeTimeZone(-6, false)
  steppedTime('2026-07-15T09:00')
  setUserKey('kq2v')
})

test.each([
  ['01/10/2026', '2026-01-10T06:00Z'],
  ['2026-01-10 13:45:00', '2026-01-10T06:00Z'],
  ['Fri Jul 10 2026 23:59:59', '2026-07-10T05:00Z'],
  ['soon', undefined],
  ['', undefined],
])('in July, the log day "%s" begins at %s', (date, midnight) => {
  expect(dayOfDate(date)).toBe(midnight && Date.parse(midnight))
})

const inBase64 = (text: string) => Buffer.from(text, 'utf8').toString('base64')
/**
 * `readOrder` adds the epoch back before it turns seconds into milliseconds.
 */
const secondsOf = (time: string) => Date.parse(time) / 1000 - build.commandEpoch

test.each([
  { given: '2026-07-15T05:00:01Z', key: 'kq2v', counts: true },
  { given: '2026-07-16T04:59:59Z', key: 'kq2v', counts: true },
  { given: '2026-07-15T04:59:59Z', key: 'kq2v', counts: false },
  { given: '2026-07-16T05:00:00Z', key: 'kq2v', counts: false },
  { given: '2026-07-15T12:00:00Z', key: 'KQ2V', counts: false },
])('an order given at $given to $key counts: $counts', ({ given, key, counts }) => {
  // "Ç" and "é" take two bytes each in UTF-8, so they survive only if the decoded bytes are read
  // as UTF-8.
  const fields = readOrder(inBase64(`${secondsOf(given)}|${key}|Ça va, José ?|more`))
  expect(fields).toEqual(counts ? ['Ça va, José ?', 'more'] : undefined)
})

// "soon" is no number, so the time becomes NaN, and both comparisons with today's limits are
// false.
test.each([undefined, '', '%%%', inBase64('|'), inBase64('soon|kq2v')])('"%s" is no order', (base64) => {
  expect(readOrder(base64)).toBeUndefined()
})

test('with nobody signed in no order counts', () => {
  setUserKey('')
  expect(readOrder(inBase64(`${secondsOf('2026-07-15T12:00:00Z')}||x`))).toBeUndefined()
})

test.each([
  ['!!CMD|3', { code: 3, fields: [] }],
  ['!!CMD|1|a|b', { code: 1, fields: ['a', 'b'] }],
  ['!!CMD|x|a', undefined],
])('the message %s', (message, command) => {
  expect(readCommand(message)).toEqual(command)
})
