import { US_RULES } from '../core/cycles.ts'
import { HOUR } from '../core/text/units.ts'
import { drivingIn } from './duties.ts'
import { type Finding, limitNamedBy, storedFindings } from './findings.ts'
import { type Judged, judge } from './judge.ts'
import { isWholeCycle } from './limits/cycleLimit.ts'
import type { Pass } from './limits/pass.ts'
import type { LogDay } from './logDay.ts'
import { canadianLimits, type Limits, usLimits } from './rules/allowances.ts'
import { cyclesWith, lawfulRestart, US_SHIFT } from './rules/cycleTable.ts'
import { claimsShortHaul } from './rules/dayMarks.ts'
import type { Rules } from './rules/rules.ts'
import { breachOfFinding } from './violationRows.ts'

// A new phone doesn't know by which rules last week was driven. A past day's violation goes when its duties or its own marks no longer bear
// it out: so it is judged again by the limit that it names, without the exceptions that the day doesn't claim itself.

/** What one country's rules find on a day, with what a past day holds already and still deserves. */
export function withStanding(log: LogDay, { pass, violations }: Judged): Finding[] {
  if (log.isToday || !log.isComplete) return violations
  const found = violations.map(breachOfFinding)
  const standing = storedFindings(log, '', pass.limits.country).filter(
    (stored) => !found.includes(breachOfFinding(stored)) && isBorneOut(stored, log, pass),
  )
  // A rule that counts less by now finds the same breach later in the day.
  const isTold = (finding: Finding) =>
    isOfCycle(finding) && standing.some((stored) => ruleOf(stored) === ruleOf(finding))
  return [...standing, ...violations.filter((finding) => !isTold(finding))]
}

function isBorneOut(stored: Finding, log: LogDay, { exempt, driving }: Pass): boolean {
  const then = { ...log, rules: withoutExceptions(log, stored) }
  const foundBy = (limits: Limits) => judge(then, limits, exempt).violations
  const limits = limitsOf(stored, then)
  if (isOfCycle(stored) && !isWholeCycle(then, limits))
    return drivingIn(driving, stored.startViolation, stored.endViolation) > 0
  if (foundBy(limits).map(breachOfFinding).includes(breachOfFinding(stored))) return true

  // The text names neither the cycle's days nor its restart, but it counts its hours: who comes to them has the right ones.
  const isSame = ({ desc }: Finding) => desc === stored.desc
  return isOfCycle(stored) && cyclesLike(limits).some((other) => foundBy(other).some(isSame))
}

/** Each cycle of as many hours, with the restart that the law gives it. */
const cyclesLike = (limits: Limits): Limits[] =>
  cyclesWith(limits.cycle?.hours ?? 0, limits.country).map((cycle) => ({
    ...limits,
    cycle,
    restart: lawfulRestart(cycle, limits.country),
  }))

const ruleOf = ({ desc }: Finding) => desc.split(' at ')[0]
const isOfCycle = (finding: Finding) => limitNamedBy(finding).limit === 'Week'

function withoutExceptions({ rules, marks }: LogDay, stored: Finding): Rules {
  const { hours, limit } = limitNamedBy(stored)
  const isOfBus = limit === 'Driving' && hours === 10
  return {
    ...rules,
    shortHaul16: rules.shortHaul16 && marks.hasSixteenHours,
    shortHaul100: rules.shortHaul100 && claimsShortHaul(marks),
    // In the agriculture edition the day's own sources tell what is exempt.
    agriculture150: rules.agriculture150 && Boolean(rules.build.agriculture),
    scra: false,
    passengerCarrying: isOfBus || (rules.passengerCarrying && limit === 'Shift' && hours === 15),
  }
}

/** Texas and a bus, where a shorter rest is enough, have other limits than these. */
const WITH_LONG_REST = { Driving: [11], Shift: [12, 14, 16], 'On Duty': [], Week: [] }

function limitsOf(stored: Finding, log: LogDay): Limits {
  const { country } = stored
  const { hours, limit } = limitNamedBy(stored)
  const present = country === US_RULES ? usLimits(log) : canadianLimits(log)
  const federal = { ...present, cycle: present.cycle && { ...present.cycle, isProvincial: undefined } }
  if (!limit) return federal
  if (limit === 'On Duty') return { ...federal, onDuty: hours }

  const hasLongRest = country === US_RULES && WITH_LONG_REST[limit].some((long) => long === hours)
  const limits = hasLongRest ? { ...present, rest: US_SHIFT.rest } : present
  if (limit === 'Driving') return { ...limits, driving: hours }
  if (limit === 'Week') {
    const cycles = cyclesWith(hours, country)
    return cycles.some((cycle) => cycle === limits.cycle) ? limits : { ...limits, cycle: cycles[0] }
  }
  const { hasSixteenHours, leftRadius, option } = log.marks
  const hasOwnWindow = hasSixteenHours || leftRadius || option !== undefined
  return hasOwnWindow ? limits : { ...limits, namedWindow: hours, window: hours * HOUR }
}
