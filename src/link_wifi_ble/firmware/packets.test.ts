import fc from 'fast-check'
import { expect, test } from 'vitest'
import { countRecords, flashCommand, flashRecord } from './flashPackets.ts'
import { readRootPage, uploadRequest, verdictOf } from './webPages.ts'

test('each record carries its place, and the last one is filled up', () => {
  const image = Uint8Array.from({ length: 257 * 16 + 1 }, (_, at) => at % 251)
  const begins = (number: number) => [...flashRecord(image, number).subarray(0, 4)]
  expect([begins(0), begins(255), begins(256)]).toEqual([
    [1, 0xfe, 0, 0],
    [0, 0xfe, 0, 255],
    [1, 0xfe, 1, 0],
  ])
  expect(countRecords(image)).toBe(258)
  expect([...flashRecord(image, 257).subarray(4)]).toEqual([image.at(-1), ...Array(15).fill(0xff)])
  expect(flashCommand(256, 'ENDFLASH')).toEqual(Uint8Array.from([0, ...Buffer.from('ENDFLASH\r\n')]))
})

test('an upload announces the bytes that it sends', () => {
  fc.assert(
    fc.property(fc.uint8Array({ maxLength: 300 }), fc.integer({ min: 1, max: 100 }), (bytes, blockBytes) => {
      const name = 'ELDv2-325.bin'
      const sent = Buffer.concat(uploadRequest({ name, bytes }, '908172', blockBytes)).toString('latin1')
      const length = 288 + name.length + bytes.length
      expect(sent).toContain(`Content-Length: ${length}\r\n`)
      expect(sent.slice(sent.indexOf('\r\n\r\n') + 4)).toHaveLength(length)
    }),
  )
})

test.each([
  ['<b>ELD (User2)</b> Version: 308<br>', 2, '308'],
  ['ELD (User1) Version:', 1, ''],
  ['Not found', 1, ''],
])('the page %s names slot %i and version "%s"', (page, slot, version) => {
  expect(readRootPage(page)).toEqual({ slot, version })
})

test('an answer counts once it is there, however it was cut', () => {
  expect(['HTTP/1.1 200 OK\r\nFlash Succ', 'Flash Successful', 'Error flashing!'].map(verdictOf)).toEqual([
    undefined,
    'done',
    'refused',
  ])
})
