/*
 * Pins down how loosely typed values, lists, bytes and long texts are read, mostly at the edges
 * where plain JavaScript conversion would answer otherwise. Each test maps a row of inputs to its
 * results, so a failure shows by its position which input has changed.
 */
import { expect, test } from 'vitest'
import { hexOfAdvertised, toHexVals } from './bytes/bytes.ts'
import { circularLeftShift3, logGuid } from './eldValues.ts'
import { addToString } from './lists.ts'
import { onLines } from './text/texts.ts'
import { isEmptyObj, isNumber, isTrue, limitMinimum, wholeNumber } from './values.ts'

test('settings and columns are true or false in every type', () => {
  expect([false, 'false', 0, '0', '0.0', '', '  '].map(isTrue)).toEqual([0, 0, 0, 0, 0, 0, 0])
  expect([undefined, null, true, 'true', Number.NaN, 2, '1.5', 'on'].map(isTrue)).toEqual(Array(8).fill(1))
})

test('numbers are told from what only looks like one', () => {
  expect([4, ' -4.5e3 ', '.5'].every(isNumber)).toBe(true)
  // `Number` would make 0 of the blank texts and 16 of '0x10', which is why texts are matched
  // against a decimal pattern and not converted.
  expect([Number.NaN, Number.POSITIVE_INFINITY, '', ' ', '4 h', '0x10', null, true].some(isNumber)).toBe(
    false,
  )
  expect(['15 min', '-3', '', 'x', undefined].map(wholeNumber)).toEqual([
    15,
    -3,
    undefined,
    undefined,
    undefined,
  ])
})

test('a setting below its minimum becomes the minimum, any other keeps its own type', () => {
  // '' converts to 0 and so falls below the minimum, while 'abc' converts to NaN, which is below
  // nothing, and stays.
  expect(['5000', '', 'abc', undefined, 999].map((value) => limitMinimum(value, 1000))).toEqual([
    '5000',
    1000,
    'abc',
    1000,
    1000,
  ])
})

test('what is empty', () => {
  expect([undefined, null, '', [], {}, 0, 7, true].every(isEmptyObj)).toBe(true)
  expect(['0', [0], { a: undefined }].some(isEmptyObj)).toBe(false)
})

test('an entry joins a list unless the same one is in it', () => {
  // '452' is a part of '10452' but no entry of its own, so a plain search of the text would
  // wrongly leave it out.
  expect(addToString('10452', '452')).toBe('10452, 452')
  expect(addToString('10452, 452', '452')).toBe('10452, 452')
  expect([addToString('', '452'), addToString('452', '')]).toEqual(['452', '452'])
})

test('bytes as devices are logged', () => {
  expect(toHexVals(Uint8Array.of(0, 10, 255))).toBe('00 0A FF')
  expect(hexOfAdvertised(Uint8Array.of(0x4c, 0, 0x0a, 0xff, 1).buffer)).toBe('0AFF01')
})

test('check values of the ELD file', async () => {
  // Bits pushed out at the top of the byte come in again at the bottom: 128 becomes 4. Of 256
  // nothing lies in the low eight bits, hence 0.
  expect([1, 128, 255, 256].map(circularLeftShift3)).toEqual([8, 4, 255, 0])
  expect(await logGuid(17)).toBe('5B20457C9006BAF4AFE158DEC9761856')
})

test('a long text is read as fast as it is long', () => {
  // No time is measured. A pattern that backtracks over a million characters again and again would
  // simply stall the run.
  expect(isNumber(`${'1'.repeat(1e6)}x`)).toBe(false)
  expect(onLines(`${' '.repeat(1e6)}x , y`)).toBe('x\ny')
})
