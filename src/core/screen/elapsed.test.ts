import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../text/units.ts'
import { getFormatedElapsed2 } from './elapsed.ts'

test.each([
  [90 * MINUTE, '1h 30m'],
  [2 * HOUR, '2h'],
  [30 * MINUTE, ' 30m'],
  [59 * SECOND, ''],
  [24 * HOUR, '24h'],
  [-HOUR, ''],
])('%d ms read "%s"', (duration, shown) => {
  expect(getFormatedElapsed2(duration)).toBe(shown)
})
