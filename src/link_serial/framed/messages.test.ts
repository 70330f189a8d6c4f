/*
 * Builds payloads byte by byte in the layouts that readMessages expects and compares the values it
 * tells with figures worked out by hand. The builders add the head, the length and the time, so a
 * case names only an identifier and its data. Further cases cover values that must be left out and
 * packets that end early.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { readMessages } from './messages.ts'

const ENGINE = 128
const TIME = [24, 61, 0, 12, 34, 56]
const VIN = [...'1XKYDP9X1KJ253118'].map((character) => character.charCodeAt(0))
const ALL_SET = [255, 255, 255, 255]

/**
 * The group number goes low byte first: 0xfec1 becomes 193, 254, 0, which is read back as 193 +
 * 256 * 254 = 65217. The source is at place 4 and the length at place 7.
 */
const j1939 = (pgn: number, data: number[], source = 0) => [
  3,
  pgn & 255,
  pgn >> 8,
  0,
  source,
  6,
  0,
  data.length,
  ...data,
  ...TIME,
]
const j1708 = (pid: number, data: number[], mid = ENGINE) => [
  1,
  mid,
  pid & 255,
  pid >> 8,
  data.length,
  ...data,
  ...TIME,
]
const obd = (identifier: number, data: number[]) => [
  7,
  1,
  identifier & 255,
  identifier >> 8,
  data.length,
  ...data,
  ...TIME,
]

/**
 * A VIN or serial number message has no `value`; its text is the second property, so this depends
 * on `kind` being written first.
 */
const valuesOf = (payload: number[]) =>
  readMessages(Uint8Array.from(payload), ENGINE).messages.map((message) =>
    'value' in message ? `${message.kind} ${message.value}` : Object.values(message)[1],
  )

/**
 * Low byte first: 0x40 + 0x42 * 256 + 0x0f * 65536 = 1,000,000.
 */
const MILLION = [0x40, 0x42, 0x0f, 0]

test.each([
  [j1939(0xfec1, MILLION), 'distance 3106'],
  [j1939(0xfef1, [0, 0, 0x50, 0]), 'speed 49'],
  [j1939(0xfef1, [0, 0, 9, 0]), 'speed 5'],
  [j1939(0xfee5, [0x10, 0x27, 0, 0]), 'hours 500'],
  [j1939(0xfefc, [255, 150]), 'fuel 60'],
  [j1708(0x54, [0x82]), 'speed 65'],
  [j1708(0x60, [100]), 'fuel 40'],
  [j1708(0x60, [7, 100]), 'fuel 40'],
  [j1708(0xf5, MILLION), 'distance 100000'],
  [j1708(0x8001, MILLION), 'distance 3106'],
  [j1708(0xed, VIN), '1XKYDP9X1KJ253118'],
  [[2, 0xec, 0xfe, 0, 0, 1, 17, ...VIN, ...TIME], '1XKYDP9X1KJ253118'],
  [[5, ...TIME, 4, 72, 69, 71, 49], 'HEG1'],
  [obd(0x8001, MILLION), 'distance 5000'],
  [obd(0x10d, [0, 62, 0]), 'speed 62'],
])('%j tells %s', (payload, told) => {
  expect(valuesOf(payload)).toEqual([told])
})

// These messages are whole, so the packet is read to its end and only the value is withheld.
// Without the limit on the highest byte, the failed sensor's FF FE would be told as 65279 / 412,
// or 158 mph.
test.each([
  ['the cab counts a distance of its own', j1939(0xfec1, MILLION, 0x17)],
  ['another module than the engine counts', j1708(0xf5, MILLION, 140)],
  ['the speed is not available', j1939(0xfef1, ALL_SET)],
  ['the speed is not available on the older bus', j1708(0x54, [255])],
  ['the distance is not available', j1939(0xfec1, ALL_SET)],
  ['a sensor has failed', j1939(0xfef1, [0, 0xff, 0xfe, 0])],
  ['the bytes of the speed are missing', obd(0x10d, [62])],
])('nothing is told when %s', (_, payload) => {
  expect(valuesOf(payload)).toEqual([])
})

// Type 4 has no known length, so the good speed message behind it can't be found either. The
// random payloads check only that reading doesn't throw.
test('a message that is cut or unknown ends the packet; what came before it stands', () => {
  const speed = j1708(0x54, [0x82])
  expect(valuesOf([...speed, ...j1939(0xfef1, [0, 0, 0x50, 0]).slice(0, -1)])).toEqual(['speed 65'])
  expect(valuesOf([...speed, 4, ...speed])).toEqual(['speed 65'])
  fc.assert(fc.property(fc.uint8Array(), fc.nat(255), (payload, mid) => void readMessages(payload, mid)))
})
