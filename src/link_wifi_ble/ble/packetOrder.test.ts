/*
 * Checks that text sent in numbered packets leaves `takePacket` in whole lines and in the order
 * sent. `hear` plays packets through it, hands each returned `order` to the next call, and joins
 * the lines passed on. A table fixes single cases by hand. Two properties cut a long text into
 * packets and repeat, delay or lose some; a third begins with random bytes.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { stringToBytes } from '../../core/bytes/bytes.ts'
import { NO_PACKETS, takePacket } from './packetOrder.ts'

/**
 * The number is one byte: 257 goes out as 1, so callers may count on past 255.
 */
const packet = (idx: number, text = '') => Uint8Array.of(idx % 256, ...stringToBytes(text))

function hear(packets: Uint8Array[], missingPacketMax = 180): string {
  let [order, heard] = [NO_PACKETS, '']
  for (const one of packets) {
    const taken = takePacket(order, one, missingPacketMax)
    order = taken.order
    heard += taken.lines
  }
  return heard
}

const run = (from: number, count: number, text: string) =>
  Array.from({ length: count }, (_, place) => packet(from + place, text))

// Where 10 is missing, the 181 packets from 11 to 191 exceed the limit of 180 by one, and neither
// 'half' nor an x is heard. In the last case 257 carries byte 1, the very number that is missing,
// yet must not complete 'half'.
test.each([
  ['a line waits for its end', [packet(7, 'A'), packet(8, 'B\r'), packet(9, '\nC')], 'AB\r\n'],
  ['a gap holds back', [packet(7, 'A'), packet(9, 'C\r\n')], ''],
  ['a late packet fills it', [packet(7, 'A'), packet(9, 'C\r\n'), packet(8, 'B')], 'ABC\r\n'],
  ['the first copy counts', [packet(0, 'A'), packet(2, 'C\r\n'), packet(2, 'x'), packet(1, 'B')], 'ABC\r\n'],
  ['a repeat of what was passed on is no gap', [packet(7, 'A'), packet(7, 'A'), packet(8, '\r\n')], 'A\r\n'],
  ['a packet without text is no gap', [packet(7, 'A'), packet(8), packet(9, '\r\n')], 'A\r\n'],
  [
    'a gap spans the wrap',
    [packet(253, 'A'), ...run(255, 42, ''), packet(41, 'C\r\n'), packet(254, 'B')],
    'ABC\r\n',
  ],
  [
    'a gap is given up with the half line before it',
    [packet(9, 'half'), ...run(11, 181, 'x'), packet(192, 'new\r\n')],
    'new\r\n',
  ],
  [
    'the next round does not fill a gap',
    [packet(0, 'half'), ...run(2, 170, ''), ...run(230, 27, ''), packet(257, 'new\r\n')],
    'new\r\n',
  ],
])('%s', (_, packets, heard) => expect(hear(packets)).toBe(heard))

const LINES = Array.from({ length: 300 }, (_, number) => `<${number},${'-'.repeat(number % 23)},${number}>`)
const TEXT = LINES.map((line) => `${line}\r\n`).join('')

/** The text as a device sends it: in pieces, some of them empty, numbered from anywhere. */
const sent = fc.tuple(fc.nat(255), fc.array(fc.nat(19), { minLength: 1 })).map(([first, lengths]) => {
  // The 7 keeps the loop below moving: with lengths of only 0, `at` would never reach the end.
  const sizes = [...lengths, 7]
  const packets: Uint8Array[] = []
  for (let at = 0; at < TEXT.length; ) {
    const size = sizes[packets.length % sizes.length]
    packets.push(packet(first + packets.length, TEXT.slice(at, at + size)))
    at += size
  }
  return packets
})

/**
 * `fates`: for each packet, by how many places each copy is late. Without a copy it is lost. The first packet is spared.
 */
function carried(packets: Uint8Array[], fates: number[][]): Uint8Array[] {
  return packets
    .flatMap((one, place) =>
      (place ? fates[place % fates.length] : [0]).map((late) => ({ one, at: place + late })),
    )
    .sort((one, other) => one.at - other.at)
    .map(({ one }) => one)
}

/**
 * With `minLength` 1 each packet arrives at least once, at most 30 places late, so a gap fills
 * long before 180 packets have passed. With 0 some are lost.
 */
const fates = (minLength: number) =>
  fc.array(fc.array(fc.nat(30), { minLength, maxLength: 2 }), { minLength: 1, maxLength: 30 })

test('repeated and out of order, the text comes whole', () => {
  fc.assert(fc.property(sent, fates(1), (packets, fate) => hear(carried(packets, fate)) === TEXT))
})

test('whatever is lost, no line is pieced together of two', () => {
  fc.assert(
    fc.property(sent, fates(0), fc.nat(400), (packets, fate, missingPacketMax) => {
      const lines = hear(carried(packets, fate), missingPacketMax).split('\r\n')
      // After a new beginning the first line may be only the tail of one, which no parser takes.
      expect(lines.filter((line) => !TEXT.includes(`${line}\r\n`))).toEqual([])
    }),
  )
})

// 512 packets are two full rounds of the numbers, wherever the noise left off. The line end
// required before 'sense' shows that no leftover is glued to it.
test('after any bytes, a device that talks sense is heard again', () => {
  const noise = fc.array(fc.uint8Array({ maxLength: 20 }), { maxLength: 300, size: 'max' })
  fc.assert(
    fc.property(noise, fc.nat(255), fc.integer({ min: -1, max: 999 }), (packets, first, missingPacketMax) =>
      hear(
        [...packets, ...run(first, 512, '\r\n'), packet(first + 512, 'sense\r\n')],
        missingPacketMax,
      ).endsWith('\r\nsense\r\n'),
    ),
  )
})
