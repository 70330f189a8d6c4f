/*
 * Checks how lines of an Intel HEX file become blocks of memory, how the blocks are cut into write
 * packets and how the version is read from them. Each text goes line by line through a fresh
 * reader, which gives the blocks or one word for what is wrong. That is why tests that go on with
 * the blocks ask for a string first.
 */
import { readFileSync } from 'node:fs'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { flashWrites, hexReader, versionAt } from './hexImage.ts'

const fixture = (name: string) => readFileSync(`${import.meta.dirname}/testing/${name}`, 'latin1')

function read(text: string) {
  const reader = hexReader()
  for (const line of text.split('\n')) reader.take(line)
  return reader.blocks()
}

/** Of 300 bytes, the first four tell that length. The others are a pattern. */
const program = Uint8Array.from({ length: 300 }, (_, at) => (at < 4 ? [44, 1, 0, 0][at] : (at * 7 + 3) % 251))

// Made by objcopy, which counts in segments, and by srec_cat, with lines of twelve bytes.
test.each(['segments.hex', 'short-lines.hex'])('%s puts every byte at its own address', (name) => {
  const blocks = read(fixture(name))
  // The program runs from 0xff80 to 0x100ac, past what a line's two address bytes can tell, so the
  // base must be right as well. 300 bytes fill 37 steps of 8 and half of another, hence the four
  // 255s.
  expect(blocks).toEqual([{ startAddr: 0xff80, data: Uint8Array.from([...program, 255, 255, 255, 255]) }])
})

const line = (address: number, ...data: number[]) => {
  const bytes = [data.length, address >> 8, address & 255, 0, ...data]
  const sum = bytes.reduce((total, byte) => total + byte, 0)
  // The last byte brings the sum to a multiple of 256: `line(8, 9)` adds up to 1 + 0 + 8 + 0 + 9 =
  // 18 and so ends in 238, `ee`.
  return `:${[...bytes, -sum & 255].map((byte) => byte.toString(16).padStart(2, '0')).join('')}\n`
}
const END = ':00000001FF\n'

test('a gap begins another block, and no part is larger than asked for', () => {
  const blocks = read(line(0, 1, 2, 3, 4, 5, 6, 7, 8) + line(8, 9) + line(0x40, 7) + END)
  // Bytes 0 to 8 form one block, padded to 16. Address 0x40 is sent as word 32.
  const writes = typeof blocks === 'string' ? [] : [...flashWrites(blocks, 8)]
  expect(writes.map((bytes) => [...bytes])).toEqual([
    [0, 0, 0, 0, 0, 8, 1, 2, 3, 4, 5, 6, 7, 8],
    [0, 0, 0, 4, 0, 8, 9, 255, 255, 255, 255, 255, 255, 255],
    [0, 0, 0, 32, 0, 8, 7, 255, 255, 255, 255, 255, 255, 255],
  ])
})

test('the version stands at an address, wherever its line begins', () => {
  const text = [0, ...'10v207'].map((character) => (character === 0 ? 0 : String(character).charCodeAt(0)))
  const blocks = read(line(0x3000, 0, 0, 0, 0, 0, 0, 0, 0, ...text) + END)
  expect(typeof blocks === 'string' ? blocks : versionAt(blocks, 0x3008)).toBe('v01.207')
})

const whole = fixture('program.hex')
test.each([
  ['empty', ''],
  ['cut', whole.slice(0, -12)],
  ['empty', END],
  ['damaged', whole.replace('2C01', '2C02')],
  ['damaged', whole.slice(3)],
  ['damaged', '<html>Not found</html>'],
  ['damaged', line(0, 1, 2) + line(1, 3) + END],
])('an image that is %s is refused', (why, text) => {
  expect(read(text)).toBe(why)
})

test('no text makes it throw, and no changed character gets through', () => {
  fc.assert(fc.property(fc.string(), (text) => void read(text)))
  const original = read(whole)
  fc.assert(
    fc.property(fc.nat(whole.length - 1), fc.constantFrom(...'0123456789ABCDEF:\n '), (at, character) => {
      const changed = read(whole.slice(0, at) + character + whole.slice(at + 1))
      // A refusal passes, and so does an unchanged image, as when a character is replaced by
      // itself.
      expect(typeof changed === 'string' ? original : changed).toEqual(original)
    }),
  )
})
