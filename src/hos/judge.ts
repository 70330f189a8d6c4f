import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../elog/cycleCountry.ts'
import { canadianDayFindings } from './canadianDay.ts'
import { type CycleLog, cycleFindings, cycleLog, northernCycleFindings } from './cycle.ts'
import type { Exempt } from './exempt.ts'
import type { Finding } from './findings.ts'
import { dayOffFindings } from './fourteenDays.ts'
import type { Limits } from './limits.ts'
import type { LogDay } from './logDay.ts'
import { breakFindings } from './restBreak.ts'
import { isExemptThroughout } from './rules.ts'
import { type Shifts, shiftsOf } from './shift.ts'
import { drivingFindings, onDutyFindings, windowFindings } from './shiftLimits.ts'

/** A log day under one country's rules. */
export type Pass = { limits: Limits; exempt: Exempt; cycle: CycleLog; shifts: Shifts }

/** With what they call a violation on that day. */
export type Judged = { pass: Pass; violations: Finding[] }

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

export function judge(log: LogDay, limits: Limits, exempt: Exempt): Judged {
  const pass = { limits, exempt, cycle: cycleLog(log, limits, exempt), shifts: shiftsOf(log, limits, exempt) }
  const isExempt = ({ startViolation: start }: Finding) =>
    exempt.noted.some(({ starttime, endtime }) => starttime <= start && start <= endtime)
  const isJudged = log.isComplete && !isExemptDay(log, limits)
  const rules = isJudged ? RULES[limits.country] : []
  return { pass, violations: rules.flatMap((rule) => rule(log, pass)).filter((found) => !isExempt(found)) }
}

const isExemptDay = ({ rules }: LogDay, { country }: Limits) =>
  isExemptThroughout(rules) || (country === CANADIAN_RULES && rules.shortHaul100)
