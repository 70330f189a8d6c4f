import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../text/units.ts'
import { elapsedText } from './elapsed.ts'

test.each([
  [90 * MINUTE, '1:30'],
  [30 * MINUTE, '0:30'],
  [24 * HOUR, '24:00'],
  [45 * SECOND, ''],
  [-HOUR, ''],
])('a duty of %d ms reads %j', (duration, shown) => {
  expect(elapsedText(7 * HOUR, 7 * HOUR + duration)).toBe(shown)
})
