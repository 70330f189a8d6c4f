/*
 * Checks the edges of the cycle numbers, the markup of the limits and the latitude at which the
 * note appears.
 */
import { expect, test } from 'vitest'
import { cycleListLimits, cycleName, northNote } from './cycles.ts'

test('a driver exempt from the rules has no cycle', () => {
  expect([cycleName(0), cycleName(1), cycleName(8), cycleName(9)]).toEqual([
    undefined,
    'US 60 Hour/7 Day',
    'Alberta Provincial',
    undefined,
  ])
})

// Index 2 is cycle 3, as this list counts from 0.
test('the limits of a cycle are indented lines of markup', () => {
  expect(cycleListLimits[2].split('<br>').at(-1)).toBe(
    '&nbsp;&nbsp;&nbsp;Reset of the cycle requires 36 hrs Off-Duty',
  )
})

// Exactly 60 is not yet north, and cycle 6 gains no note anywhere.
test.each([
  { cycle: 3, latitude: 60.1, north: ', North of 60°' },
  { cycle: 3, latitude: 60, north: '' },
  { cycle: 6, latitude: 60.1, north: '' },
])('cycle $cycle at latitude $latitude gains "$north"', ({ cycle, latitude, north }) => {
  expect(northNote(cycle, latitude)).toBe(north)
})
