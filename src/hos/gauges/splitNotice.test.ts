/*
 * Checks the notice about an open split for both countries: how long the second rest must be, and
 * until when the notice is shown. The sleeper rest ends at 5:00, so the 14 hours run out at 7:00
 * PM.
 */
import { beforeEach, expect, test } from 'vitest'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import { splitNotice } from './splitNotice.ts'

beforeEach(() => setHomeTimeZone(-6, false))

const split = (rested: number, ruleCountry: RuleCountry = US_RULES) => ({
  ruleCountry,
  waitingOnSplit: rested * HOUR,
  resetSleep: instantOf({ year: 2026, month: 1, day: 10, hour: 5 }),
  splitDrivingHoursRemaining: 4.5 * HOUR,
})

// The two rests must make 10 hours: after 7 hours 3 are missing. After 9 only 1 is, but the second
// rest is never shorter than 2.
test.each([
  { rested: 7, second: '3:00' },
  { rested: 9, second: '2:00' },
])('after $rested hours in the sleeper, $second more complete the split', ({ rested, second }) => {
  const { resetSleep } = split(rested)
  expect(splitNotice(split(rested), resetSleep + HOUR)).toBe(
    `Split Sleeper opportunity detected, must begin second ${second} hour Off-Duty period by 7:00 PM to complete the split. 4:30 driving remaining in the split.`,
  )
  // The deadline itself is already too late.
  expect(splitNotice(split(rested), resetSleep + 14 * HOUR)).toBe('')
})

test('in Canada the second rest must be taken in the berth, too', () => {
  const { resetSleep } = split(6)
  expect(splitNotice(split(6, CANADIAN_RULES), resetSleep + HOUR)).toBe(
    'Split Sleeper: these hours hold if your next rest is 4:00 or more in the Sleeper Berth.',
  )
})
