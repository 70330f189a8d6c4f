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

// A new phone doesn't know by which rules its driver went last week. Judged by the present ones, that week could lose
// its violations. So each stored violation of a past day is judged again by the limit that its text names, without
// exceptions that the day itself doesn't claim. Example: "11 Hour Driving Violation" is tested with 11 hours, whatever
// the limit is now. It goes only when the day's duties or marks no longer bear it out.

/** The violations that one country's rules find on a day. On a past day, the stored ones that are still borne out stay beside them. */
export function withStanding(log: LogDay, { pass, violations }: Judged): Finding[] {
  if (log.isToday || !log.isComplete) return violations
  const found = violations.map(breachOfFinding)
  const standing = storedFindings(log, '', pass.limits.country).filter(
    (stored) => !found.includes(breachOfFinding(stored)) && isBorneOut(stored, log, pass),
  )
  // A cycle that has lost its first days by now finds a stored breach again, but later in the day. It is the same one.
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

  // The text names neither the cycle's days nor its restart, but the hours worked: "70 Hour Week Violation ..., 71.25
  // hrs". A cycle that comes to the same text is the right one.
  const isSame = ({ desc }: Finding) => desc === stored.desc
  return isOfCycle(stored) && cyclesLike(limits).some((other) => foundBy(other).some(isSame))
}

/** All cycles with as many hours, each with its lawful restart. */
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

/** The US limits that go with a rest of 10 hours. Texas and buses, where a shorter one is enough, have others. */
const WITH_LONG_REST = { Driving: [11], Shift: [14, 16], 'On Duty': [], Week: [] }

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
