/*
 * Checks how `dumpOf` writes nested records, arrays, a bare number and undefined; null gets a name
 * without members.
 */
import { expect, test } from 'vitest'
import { dumpOf } from './dump.ts'

test.each([
  { value: { a: 1, b: { c: 'x' } }, text: `    'a' => "1"\n    'b' ...\n        'c' => "x"\n` },
  { value: ['x', null], text: `    '0' => "x"\n    '1' ...\n` },
  { value: 7, text: '===>7<===(number)' },
  { value: undefined, text: '' },
])('the dump of $value', ({ value, text }) => {
  expect(dumpOf(value)).toBe(text)
})
