import { expect, test } from 'vitest'
import { canadian60Parallel, cycleListLimits, getCycleStr } from './cycles.ts'

test('a driver exempt from the rules has no cycle', () => {
  expect([getCycleStr(0), getCycleStr(1), getCycleStr(8), getCycleStr(9)]).toEqual([
    undefined,
    'US 60 Hour/7 Day',
    'Alberta Provincial',
    undefined,
  ])
})

test('the limits of a cycle are indented lines of markup', () => {
  expect(cycleListLimits[2].split('<br>').at(-1)).toBe(
    '&nbsp;&nbsp;&nbsp;Reset of the cycle requires 36 hrs Off-Duty',
  )
})

test.each([
  { cycle: 3, latitude: 60.1, north: ', North of 60°' },
  { cycle: 3, latitude: 60, north: '' },
  { cycle: 6, latitude: 60.1, north: '' },
])('cycle $cycle at latitude $latitude gains "$north"', ({ cycle, latitude, north }) => {
  expect(canadian60Parallel(cycle, latitude)).toBe(north)
})
