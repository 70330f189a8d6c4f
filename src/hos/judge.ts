import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../elog/cycleCountry.ts'
import type { HoursLeft } from '../records/hoursLeft.ts'
import { canadianDayFindings } from './canadianDay.ts'
import { cycleFindings, cycleLog, northernCycleFindings } from './cycle.ts'
import { cycleHours } from './cycleHours.ts'
import type { Exempt } from './exempt.ts'
import type { Finding } from './findings.ts'
import { dayOffFindings } from './fourteenDays.ts'
import type { Limits } from './limits.ts'
import type { LogDay } from './logDay.ts'
import type { Pass } from './pass.ts'
import { breakFindings } from './restBreak.ts'
import { isExemptThroughout } from './rules.ts'
import { shiftsOf } from './shift.ts'
import { shiftHours } from './shiftHours.ts'
import { drivingFindings, onDutyFindings, windowFindings } from './shiftLimits.ts'

const RULES: Record<RuleCountry, ((log: LogDay, pass: Pass) => Finding[])[]> = {
  [US_RULES]: [cycleFindings, breakFindings, windowFindings, drivingFindings],
  [CANADIAN_RULES]: [
    cycleFindings,
    northernCycleFindings,
    dayOffFindings,
    windowFindings,
    drivingFindings,
    onDutyFindings,
    canadianDayFindings,
  ],
}

export const passOf = (log: LogDay, limits: Limits, exempt: Exempt): Pass => ({
  limits,
  exempt,
  cycle: cycleLog(log, limits, exempt),
  shifts: shiftsOf(log, limits, exempt),
})

/** What a country's rules call a violation on that day. */
export function findingsOf(log: LogDay, pass: Pass): Finding[] {
  if (!log.isComplete || isExemptDay(log, pass)) return []
  const isExempt = ({ startViolation: start }: Finding) =>
    pass.exempt.noted.some(({ starttime, endtime }) => starttime <= start && start <= endtime)
  return RULES[pass.limits.country].flatMap((rule) => rule(log, pass)).filter((found) => !isExempt(found))
}

const isExemptDay = ({ rules }: LogDay, { limits }: Pass) =>
  isExemptThroughout(rules) || (limits.country === CANADIAN_RULES && rules.shortHaul100)

/** What they still allow today. */
export function hoursOf(log: LogDay, pass: Pass): Partial<HoursLeft> {
  const cycle = cycleHours(log, pass)
  if (!log.isComplete) return cycle
  const shift = shiftHours(log, pass)
  const { cycleHoursRemaining = Number.POSITIVE_INFINITY } = cycle
  return { ...cycle, ...shift, driveHoursRemaining: Math.min(shift.driveHoursRemaining, cycleHoursRemaining) }
}
