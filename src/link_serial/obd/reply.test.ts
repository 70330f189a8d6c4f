/*
 * Checks how lines become a reply and how a reply becomes a value, without a link or a clock.
 * `addFrame` and `addJ1939Frame` fold lines into a `Collected`, and `readReply` turns its text and
 * header into a reading. The last test runs both steps in a row, as the adapter's dialogue does.
 */
import { expect, test } from 'vitest'
import { addFrame, addJ1939Frame, type Collected, isWhole, NOTHING } from './frames.ts'
import { readReply } from './reply.ts'

/**
 * 20,000 km, or 12,427 miles. The cases share it so that only the header decides whether the
 * distance counts.
 */
const DISTANCE = '4E20'

// Speeds are cut, not rounded: 9 km/h are 5.59 mph and give 5. Engine speed comes in quarters:
// 1AF8 hex is 6904, so 1726.
test.each([
  ['100 km/h', '410D64', '7E8', { kind: 'speed', value: 62 }],
  ['9 km/h, a crawl', '410D09', '7E8', { kind: 'speed', value: 5 }],
  ['no speed known', '410DFF', '7E8', { kind: 'sign of life' }],
  ['a speed cut off', '410D', '7E8', { kind: 'sign of life' }],
  ['engine speed', '410C1AF8', '7E8', { kind: 'rpm', value: 1726 }],
  ['the engine on 11-bit CAN', `4131${DISTANCE}`, '7E8', { kind: 'distance', value: 12427 }],
  ['the engine on 29-bit CAN', `4131${DISTANCE}`, '18DAF110', { kind: 'distance', value: 12427 }],
  ['the gearbox', `4131${DISTANCE}`, '7E9', { kind: 'sign of life' }],
  ['a VIN', '49020131584B5944503958314B4A323533313138', '7E8', { kind: 'vin', value: '1XKYDP9X1KJ253118' }],
  ['a VIN of 16', '49020131584B5944503958314B4A3235333131', '7E8', { kind: 'vin', value: '' }],
  ["a truck's engine", '0FEC100A086010000000000', '0FEC100', { kind: 'distance', value: 311 }],
  ["a truck's cab controller", '0FEC131FFFFFFFA00000000', '0FEC131', { kind: 'sign of life' }],
  ['no distance known', '0FEC100FFFFFFFF00000000', '0FEC100', { kind: 'sign of life' }],
  ['a tachograph', '0FE6C0000000000000000' + '64', '0FE6C00', { kind: 'speed', value: 62 }],
  ['a tachograph without a speed', '0FE6C0000000000000000' + 'FF', '0FE6C00', { kind: 'sign of life' }],
])('%s', (_, text, header, reply) => {
  expect(readReply(text, header).reply).toEqual(reply)
})

const collect = (lines: string[], protocol: string) =>
  lines.reduce<Collected>((reply, line) => addFrame(reply, line, protocol), NOTHING)

// In the last case 14 hex announces 20 bytes. The first frame brings 6 and the next two from `7E8`
// bring 7 each, while those from `7E9` are left out.
test.each([
  { when: 'one frame', lines: ['7E8 03 41 0D 3C'], text: '410D3C' },
  {
    when: 'one frame, behind the end of a late reply',
    lines: ['7E82231373437', '7E803410D3C'],
    text: '410D3C',
  },
  {
    when: 'several, with another control unit in between',
    lines: [
      '7E81014490201314731',
      '7E91014490201424242',
      '7E82141414141414141',
      '7E92142424242424242',
      '7E82243434343434343',
    ],
    text: '4902013147314141414141414143434343434343',
  },
])('a reply in $when', ({ lines, text }) => {
  const reply = collect(lines, 'CAN 11')
  expect(reply).toMatchObject({ text, header: '7E8' })
  expect(isWhole(reply)).toBe(true)
  // Without its last line no case may count as whole, or a reply would be decoded too early.
  expect(isWhole(collect(lines.slice(0, -1), 'CAN 11'))).toBe(false)
})

// The first line of the first case announces 4 bytes but holds 2, so it is dropped and the next
// line starts afresh. The other two have an odd number of digits and fail `CAN_DATA`.
test.each([
  { lost: 'the end of a line', lines: ['7E8044131', '7E80441314CAB'], text: '41314CAB' },
  { lost: 'the end of a line, and its mark', lines: ['7E80441317E804410C1AF8'], text: '' },
  { lost: 'a digit', lines: ['7E803410D3'], text: '' },
])('a reply of which $lost was lost tells nothing', ({ lines, text }) => {
  expect(collect(lines, 'CAN 11').text).toBe(text)
})

test('a truck tells its VIN in several frames', () => {
  // The star is 2A hex, at which `readReply` ends the VIN.
  const vin = '1XKYDP9X1KJ253118*'
  const codes = [...vin]
    .map((character) => character.charCodeAt(0).toString(16))
    .join('')
    .toUpperCase()
  // Header, then the length in bytes of all that is collected, then the text in frames of seven bytes.
  const first = `6${'0FEEC00'}2001D00000000000`
  // The length 01D is 29 bytes, or 58 characters. The first frame counts with its 23, and the
  // codes add 36, so only the third part completes the reply.
  const lines = [
    first,
    ...codes.match(/.{1,14}/g)!.map((part, n) => `60FEEC000${n + 1}`.slice(0, 10).padEnd(11, '0') + part),
  ]
  let reply = NOTHING
  for (const line of lines) {
    expect(isWhole(reply)).toBe(false)
    reply = addJ1939Frame(reply, line, '00FEEC')
  }
  expect(isWhole(reply)).toBe(true)
  expect(readReply(reply.text, reply.header)).toEqual({
    request: '00FEEC',
    reply: { kind: 'vin', value: vin.slice(0, -1) },
  })
})
