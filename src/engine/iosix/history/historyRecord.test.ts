/*
 * Checks, with no device or database, which record numbers a round asks for and how a received
 * periodic record is corrected, dated or refused. A buffer report passes through parsing and range
 * choice; a record's text is split and judged against shared circumstances, which single rows
 * override. The fixed `now` keeps the expected times exact.
 */
import { expect, test } from 'vitest'
import { DAY_UNIX, SECOND } from '../../../core/text/units.ts'
import { NO_TIME, periodicOf } from './historyRecord.ts'
import { numbersToAsk, numbersToPull, parseBuffer } from './range.ts'

// With a count of 5, 100,106 is 6 behind and still taken whole, while 100,110 is cut to 100 to
// 105; the last number is then left for the next round. 65534,2 ends at 65535 and keeps it,
// because numbering starts again at 0.
test.each([
  ['100,100', []],
  ['100,103', [100, 101, 102]],
  ['100,106', [100, 101, 102, 103, 104, 105]],
  ['100,110', [100, 101, 102, 103, 104]],
  ['65534,2', [65534, 65535]],
  ['65535,65535', []],
  ['-1,-1', []],
])('a device that holds %s is asked for %j', (range, numbers) => {
  const held = parseBuffer(`Buffer: ${range}`)!
  expect(numbersToAsk(numbersToPull(held, 5), held)).toEqual(numbers)
})

const now = Date.UTC(2026, 5, 10, 12)
/**
 * Forty seconds is inside the minute in which 0,0 gives way to the last position; an hour is not.
 */
const [hourAgo, justNow] = [now / SECOND - 3600, now / SECOND - 40]
const usual = {
  now,
  reference: { realTimeStamp: 0, seqTimeStamp: 0 },
  version: '312',
  lastPosition: { lat: 37, lon: -94 },
  mostAhead: DAY_UNIX,
}
/**
 * Puts the seconds at index 11 and the record's number at 12, behind the six fields that each row
 * spells out.
 */
const tail = (seconds: number | '') => `87,90,9,310,0.9,${seconds},417`

test.each([
  ['is sound', `1250,88,5,6,1,2,${tail(hourAgo)}`, {}, hourAgo * SECOND, '1250,88,5,6,1,2'],
  [
    'is fresh and has no position',
    `1250,88,5,6,0,0,${tail(justNow)}`,
    {},
    justNow * SECOND,
    '1250,88,5,6,37,-94',
  ],
  ['is old and has none', `1250,88,5,6,0,0,${tail(hourAgo)}`, {}, hourAgo * SECOND, '1250,88,5,6,0,0'],
  [
    'has speed before rpm',
    `88,1250,5,6,1,2,${tail(hourAgo)}`,
    { version: '107' },
    hourAgo * SECOND,
    '1250,88',
  ],
  [
    'is a day behind',
    `1250,88,5,6,1,2,${tail(hourAgo - 86_400)}`,
    { version: '200' },
    hourAgo * SECOND,
    ',417,1',
  ],
  ['has only its own seconds', `1250,88,5,6,,,${tail(500)}`, { version: '109' }, NO_TIME, '1250,88'],
  [
    'has them, tied to the clock',
    `1250,88,5,6,,,${tail(500)}`,
    { version: '109', reference: { realTimeStamp: now, seqTimeStamp: 800 } },
    now - 300 * SECOND,
    '1250,88',
  ],
  [
    'has them, and so no wrong calendar',
    `1250,88,5,6,,,${tail(500)}`,
    { version: '200', reference: { realTimeStamp: now, seqTimeStamp: 800 } },
    now - 300 * SECOND,
    ',417,1',
  ],
  [
    'waits for a time that no one may move',
    `1250,88,5,6,,,${tail(500)}`,
    { version: '200' },
    NO_TIME,
    ',417,1',
  ],
])('a record that %s', (_, text, circumstances, at, stored) => {
  const periodic = periodicOf(text.split(','), { ...usual, ...circumstances })
  expect(typeof periodic !== 'string' && [periodic.at, periodic.fields.join()]).toEqual([
    at,
    expect.stringContaining(stored),
  ])
})

test.each([
  ['moves without an engine', `0,88,5,6,1,2,${tail(hourAgo)}`],
  ['is too fast', `1250,181,5,6,1,2,${tail(hourAgo)}`],
  ['lies beyond the pole', `1250,88,5,6,91,2,${tail(hourAgo)}`],
  ['has no time', `1250,88,5,6,1,2,${tail('')}`],
])('a record that %s is bad', (_, text) => {
  expect(periodicOf(text.split(','), usual)).toBe('bad')
})

test('a record of the day after tomorrow is ahead', () => {
  // An hour ago plus two days is 47 hours ahead, beyond the one day allowed.
  expect(periodicOf(`1250,88,5,6,1,2,${tail(hourAgo + 2 * 86_400)}`.split(','), usual)).toBe('ahead')
})
