import { type RuleCountry, US_RULES } from '../core/cycles.ts'
import { HOUR } from '../core/units.ts'
import { drivingIn } from './duties.ts'
import { type Finding, storedFindings } from './findings.ts'
import { type Judged, judge } from './judge.ts'
import { isWholeCycle } from './limits/cycleLimit.ts'
import type { LogDay } from './logDay.ts'
import { canadianLimits, type Limits, usLimits } from './rules/allowances.ts'
import { cycleWith } from './rules/cycleTable.ts'
import type { Rules } from './rules/rules.ts'
import { breachOfFinding } from './violationRows.ts'

// The settings tell only how things are now. A past day's violation goes when its duties or its own marks no longer bear
// it out: so it is judged again by the limit that it names, without the exceptions that the day doesn't claim itself.

/** What one country's rules find on a day, with what a past day holds already and still deserves. */
export function withStanding(log: LogDay, { pass, violations }: Judged): Finding[] {
  if (log.isToday || !log.isComplete) return violations
  const found = violations.map(breachOfFinding)
  const standing = storedFindings(log, '', pass.limits.country).filter((stored) => {
    if (found.includes(breachOfFinding(stored))) return false
    const then = { ...log, rules: withoutExceptions(log, stored) }
    const limits = limitsNamedBy(stored, then)
    if (ruleOf(stored).includes('Week') && !isWholeCycle(then, limits))
      return drivingIn(log.own, stored.startViolation, stored.endViolation) > 0
    return judge(then, limits, pass.exempt).violations.map(breachOfFinding).includes(breachOfFinding(stored))
  })
  // A rule that counts less by now finds the same breach later in the day.
  const isTold = (finding: Finding) =>
    standing.some((stored) => ruleOf(stored) === ruleOf(finding) && ruleOf(stored).includes('Week'))
  return [...standing, ...violations.filter((finding) => !isTold(finding))]
}

const ruleOf = ({ desc }: Finding) => desc.split(' at ')[0]

const withoutExceptions = ({ rules, marks }: LogDay, { desc }: Finding): Rules => ({
  ...rules,
  shortHaul16: rules.shortHaul16 && marks.hasSixteenHours,
  shortHaul100: rules.shortHaul100 && (marks.option !== undefined || marks.isShortHaulByHand),
  // In the agriculture edition the day's own sources tell what is exempt.
  agriculture150: rules.agriculture150 && Boolean(rules.build.agriculture),
  scra: false,
  passengerCarrying: rules.passengerCarrying && /^(10 Hour Driving|15 Hour Shift)/.test(desc),
})

const limitsOf = (log: LogDay, country: RuleCountry) =>
  country === US_RULES ? usLimits(log) : canadianLimits(log)

function limitsNamedBy({ desc, country }: Finding, log: LogDay): Limits {
  const limits = limitsOf(log, country)
  const [, number, rule] = /^(\d+) Hour (Driving|Shift|Week) Violation at/.exec(desc) ?? []
  const hours = Number(number)
  if (rule === 'Driving') return { ...limits, driving: hours }
  if (rule === 'Week' && hours !== limits.cycle?.hours) return { ...limits, cycle: cycleWith(hours, country) }
  if (rule !== 'Shift')
    return { ...limits, cycle: limits.cycle && { ...limits.cycle, isProvincial: undefined } }

  const { hasSixteenHours, leftRadius, option } = log.marks
  const hasOwnWindow = hasSixteenHours || leftRadius || option !== undefined
  return hasOwnWindow ? limits : { ...limits, namedWindow: hours, window: hours * HOUR }
}
