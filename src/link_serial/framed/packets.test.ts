/*
 * Checks how cutPackets divides a stream into packets, noise and a rest that waits for more. Fixed
 * cases written in hex cover single situations. Two properties then feed the stream in pieces,
 * joining the rest of each call to the next bytes as a caller has to do.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { cutPackets, type Found } from './packets.ts'

const bytes = (hex: string) =>
  Uint8Array.from(hex.split(' ').filter(Boolean), (pair) => Number.parseInt(pair, 16))
const hex = (packet: Uint8Array) =>
  Array.from(packet, (byte) => byte.toString(16).toUpperCase().padStart(2, '0')).join(' ')

/**
 * With a record count given, three sync bytes in a row would begin a dump, which is shown here by
 * its number of records.
 */
function cut(received: Uint8Array, circumstances = {}) {
  const { found, rest } = cutPackets(received, { recordCount: 8, ...circumstances })
  return {
    packets: found.map((one) => ('packet' in one ? hex(one.packet) : one.records.length)),
    rest: hex(rest),
  }
}

/**
 * The length 02 00 has its low byte first, so the packet takes 4 + 2 + 2 = 8 bytes.
 */
const DATA = '7D 44 02 00 01 02 00 C6'

// A case without `rest` expects that nothing is left waiting. The bootloader's reply gives its
// whole length, high byte first: 00 07 is 7 bytes.
test.each([
  { what: 'two packets at once', received: `7D 41 00 ${DATA}`, packets: ['7D 41 00', DATA] },
  { what: 'noise before a packet', received: '55 66 7D 41 00', packets: ['7D 41 00'] },
  { what: 'noise between packets', received: `7D 41 00 01 02 ${DATA}`, packets: ['7D 41 00', DATA] },
  { what: 'nothing but noise', received: '01 02 03', packets: [] },
  { what: 'a reply without content', received: `7D 54 00 00 D1 ${DATA}`, packets: ['7D 54 00 00 D1', DATA] },
  { what: 'a reply of the bootloader', received: '7D 61 00 07 A1 01 86', packets: ['7D 61 00 07 A1 01 86'] },
  { what: 'an empty data packet', received: '7D 44 00 00 00 C1', packets: ['7D 44 00 00 00 C1'] },
  { what: 'a sync byte too many', received: `7D ${DATA}`, packets: [DATA] },
  {
    what: 'a packet without its last byte',
    received: DATA.slice(0, -3),
    packets: [],
    rest: DATA.slice(0, -3),
  },
  { what: 'a length of which half is there', received: '7D 44 36', packets: [], rest: '7D 44 36' },
])('$what', ({ received, packets, rest = '' }) => {
  expect(cut(bytes(received))).toEqual({ packets, rest })
})

/**
 * Payloads of up to 300 bytes also use the high byte of the length. The sums can be zeros because
 * cutPackets doesn't compare them.
 */
const packet = fc.oneof(
  fc.constantFrom('7D 41 00', '7D 41 09', '7D 54 00 00 D1', '7D 12 00 07 52 00 E8').map(bytes),
  fc
    .uint8Array({ maxLength: 300 })
    .map((payload) =>
      Uint8Array.from([0x7d, 0x44, payload.length & 255, payload.length >> 8, ...payload, 0, 0]),
    ),
)

test('packets are the same wherever the stream is cut', () => {
  fc.assert(
    fc.property(fc.array(packet, { maxLength: 8 }), fc.array(fc.nat(40)), (packets, sizes) => {
      const stream = packets.flatMap((one) => [...one])
      const found: Found[] = []
      let rest = new Uint8Array()
      for (let at = 0, turn = 0; at < stream.length; turn++) {
        // Pieces have 1 to 41 bytes and their sizes repeat in turn. The 1 keeps the loop moving,
        // also when no sizes were drawn.
        const size = 1 + (sizes[turn % Math.max(sizes.length, 1)] ?? 0)
        const result = cutPackets(Uint8Array.from([...rest, ...stream.slice(at, at + size)]), {})
        found.push(...result.found)
        rest = Uint8Array.from(result.rest)
        at += size
      }
      expect(found).toEqual(packets.map((one) => ({ packet: one })))
    }),
  )
})

test('whatever came before, the next packets are heard within seconds', () => {
  // The fixed head claims 4 + 65535 + 2 bytes, far more than the 2400 that follow in 300 rounds,
  // so waiting alone would never end it.
  const noise = fc.oneof(fc.uint8Array({ maxLength: 60, size: 'max' }), fc.constant(bytes('7D 44 FF FF')))
  fc.assert(
    fc.property(noise, (before) => {
      let heard: Found[] = []
      let rest = before
      for (let second = 1; second <= 300; second++) {
        const received = Uint8Array.from([...rest, ...bytes(DATA)])
        // In each fourth round the waiting bytes count as stale, so an unfinished head is dropped
        // byte by byte until a whole packet is found.
        const result = cutPackets(received, { isStale: second % 4 === 0 })
        heard = result.found
        rest = Uint8Array.from(result.rest)
      }
      // Only the last round is judged: it must give exactly one packet, with none held back from
      // earlier rounds.
      expect(heard).toEqual([{ packet: bytes(DATA) }])
    }),
  )
})
