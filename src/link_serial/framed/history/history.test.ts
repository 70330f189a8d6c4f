/*
 * Streams of stored records are built byte by byte here and read back, first by `cutPackets` into
 * blocks and packets, then by `groupsOf` and `rowOf` into rows for the database. The tests hold
 * that each record is handed out once, however the dump is cut, and that a group gets a row only
 * with a believable time.
 */
import { beforeEach, expect, test } from 'vitest'
import { instantOf, setHomeTimeZone } from '../../../core/time/clock.ts'
import { cutPackets } from '../packets.ts'
import { groupsOf, rowOf } from './rows.ts'

const codes = (text: string) => Array.from(text, (character) => character.charCodeAt(0))
const VIN = '1XKYDP9X1KJ253118'
/**
 * Day 61 of the leap year 2024 is 1 March.
 */
const NOON = [24, 61, 0, 12, 0, 0]
/**
 * Months count from 0 here, so this is 1 June 2024, the present against which `rowOf` judges a
 * time.
 */
const NOW = Date.UTC(2024, 5, 1)

/** The check bytes look like the mark that follows them. */
const record = (mark: '#' | '$', content: number[], time = NOON) => [
  ...codes(`${mark.repeat(3)}${VIN}*`),
  ...content,
  ...time,
  ...codes('%%%%%'),
]
const head = (time = NOON) => record('#', [9, 0, 0, 0, 0, 1], time)
const distance = record('$', [3, 0xc1, 0xfe, 0, 0, 0x40, 0x42, 0x0f, 0])
const speed = record('$', [3, 0xf1, 0xfe, 0, 0, 0, 0x50])
const BEGIN = [0x7d, 0x7d, 0x7d]
const END = [0xbb, 0xbb, 0xbb]
const STATUS = [0x7d, 0x41, 0]

function read(stream: number[], recordCount = 8) {
  const { found, rest } = cutPackets(Uint8Array.from(stream), { recordCount })
  return { blocks: found.map((one) => ('records' in one ? one.records.length : 'packet')), rest: [...rest] }
}

// Stored times are in the home terminal's time, so the zone has to be fixed before any is
// converted.
beforeEach(() => setHomeTimeZone(-6, false))

/**
 * One more than the 8 asked for: a block takes all whole records that have come. What is left gets
 * the three opening bytes again, so that the next read still knows it as a dump. With a count of
 * 0, records wait for the end mark.
 */
const nine = Array.from({ length: 9 }, () => head()).flat()
test.each([
  { when: 'a block is full', stream: [...BEGIN, ...nine, 35], blocks: [9], rest: [...BEGIN, 35] },
  { when: 'a block lacks a record', stream: [...BEGIN, ...head()], blocks: [], rest: [...BEGIN, ...head()] },
  {
    when: 'the dump ends',
    stream: [...BEGIN, ...head(), ...END, ...STATUS],
    blocks: [1, 'packet'],
    rest: [],
  },
  { when: 'it ends with a full block', stream: [...BEGIN, ...nine, ...END], blocks: [9], rest: [] },
  { when: 'only its end counts', count: 0, stream: [...BEGIN, ...nine, ...END], blocks: [9], rest: [] },
])('records are taken out once: $when', ({ stream, blocks, rest, count }) => {
  expect(read(stream, count)).toEqual({ blocks, rest })
})

function rowsOf(stream: number[]) {
  // The end mark gives out the records at once, even if there are fewer than 8.
  const [found] = cutPackets(Uint8Array.from([...BEGIN, ...stream, ...END]), { recordCount: 8 }).found
  return 'records' in found ? groupsOf(found.records).map((group) => rowOf(group, NOW)) : []
}

test('a group of records is one row', () => {
  // Speed and `dist` stay as the device sent them. The odometer is in miles: 1,000,000 steps of 5
  // m are 5,000 km, which come to 3106.
  const row = { plugintype: 0, vin: VIN, speed: 0x5000, odometer: 3106, dist: 1_000_000, ignition: 1 }
  const obdtime = instantOf({ year: 2024, month: 3, day: 1, hour: 12 })
  expect(rowsOf([...head(), ...distance, ...speed])).toEqual([{ ...row, obdtime }])
  // Its clock wasn't set when the first was stored.
  expect(rowsOf([...head([24, 61, 0, 255, 0, 0]), ...speed])).toMatchObject([{ obdtime }])
})

// The first time is day 25 + 256 = 281 of 2016, years too old. The second is 18 July 2024, weeks
// after `NOW`.
test.each([
  ['the clock was never set', [16, 25, 1, 12, 0, 0]],
  ['the clock runs ahead', [24, 200, 0, 12, 0, 0]],
])('a group without a time that can be right is no row: %s', (_, time) => {
  expect(rowsOf(head(time))).toEqual([undefined])
})
