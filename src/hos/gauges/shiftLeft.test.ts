/*
 * Checks that the hours a driver is told he has left agree with the search for violations. Each
 * shift is judged once to read `driveHoursRemaining`, then judged again with more driving
 * appended. Driving for just that time must give no violation, and one minute more must give one
 * that starts where the hours ran out. The pairs run under each rule set, so both calculations
 * have to change together.
 */
import { expect, test } from 'vitest'
import { buildOf } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { msToHHMM } from '../../core/time/dateTexts.ts'
import { judged, type Story } from '../testing/story.ts'

const inCanada = (canadian: number, rules: Story['rules'] = {}): Omit<Story, 'log'> => ({
  in: 'CA',
  rules: { isCanadianRuleSet: true, cycle: { us: 2, canadian }, ...rules },
})
const inUs = (us: number, rules: Story['rules'] = {}) => ({ rules: { cycle: { us, canadian: 3 }, ...rules } })
const OIL = { build: buildOf({ ogm: 1 }) }

const RULE_SETS = [
  { name: 'the US', ...inUs(2) },
  { name: 'the US before 2020', ...inUs(2, { newRulesFrom: Number.MAX_SAFE_INTEGER }) },
  { name: 'California', ...inUs(4) },
  { name: 'Texas', ...inUs(7) },
  { name: 'a bus', ...inUs(1, { passengerCarrying: true }) },
  { name: 'a 16-hour day', ...inUs(2, { shortHaul16: true }) },
  { name: 'Canada', ...inCanada(3) },
  { name: 'Alberta', ...inCanada(8) },
  { name: 'the Canadian oil field', ...inCanada(6, OIL) },
]

/** Each ends early enough in its day for what is left to be driven before midnight. */
const SHIFTS = [
  'off 22, drive 6, off 1',
  'off 22, on 8, off 1',
  'off 15, drive 4, sleep 7',
  'off 12, on 7, drive 1, sleep 7:30',
  'off 18, on 5, sleep 5',
  'off 10, drive 2, sleep 8, drive 4, off 2',
  'off 10, drive 2, sleep 5, drive 4, sleep 5',
]

test.each(RULE_SETS)('under the rules of $name a violation begins when the hours left end', (ruleSet) => {
  for (const shift of SHIFTS) {
    const log = `off 24, ${shift}`
    const { today, rows } = judged({ ...ruleSet, log })
    const left = (today!.us ?? today!.canadian)!.driveHoursRemaining!
    // Break findings are dropped because `driveHoursRemaining` doesn't count the 30-minute break,
    // which may fall due earlier.
    const drivenOn = (time: number) =>
      judged({ ...ruleSet, log: `${log}, drive ${msToHHMM(time)}` })
        .violations.filter(({ desc }) => !desc.includes('Break'))
        .map(({ startViolation }) => startViolation)

    // With 11 hours of driving allowed, "drive 6, off 1" leaves 5, so the violation must start 5
    // hours after the last row ends.
    const end = Math.max(...rows.map(({ endtime }) => endtime)) + left
    expect(drivenOn(left), shift).toEqual([])
    expect(drivenOn(left + MINUTE), shift).toContain(end)
  }
})
