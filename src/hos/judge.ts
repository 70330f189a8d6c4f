/*
 * Judges a log day under the limits of one country. It first builds the pass, which holds the
 * cycle, shifts and driving that the rules share, then runs each rule that applies and drops the
 * findings that begin in a noted exemption. The pass is returned even where no rule runs, because
 * the gauges take the hours left from it.
 */
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../core/cycles.ts'
import type { Exempt } from './exemptions/exemptRanges.ts'
import type { Finding } from './findings.ts'
import { canadianDayFindings } from './limits/canadianDay.ts'
import { cycleFindings, cycleLog, northernCycleFindings } from './limits/cycleLimit.ts'
import { dayOffFindings } from './limits/fourteenDays.ts'
import type { Pass } from './limits/pass.ts'
import { breakFindings } from './limits/restBreak.ts'
import { drivingFindings, onDutyFindings, windowFindings } from './limits/shiftLimits.ts'
import { shiftsOf } from './limits/shifts.ts'
import type { LogDay } from './logDay.ts'
import type { Limits } from './rules/allowances.ts'
import { drivingUnder } from './rules/countries.ts'
import { isExemptThroughout } from './rules/rules.ts'

/** A log day under one country's rules, with the violations that they find. */
export type Judged = { pass: Pass; violations: Finding[] }

type Rule = (log: LogDay, pass: Pass) => Finding[]

const RULES: Record<RuleCountry, Rule[]> = {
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
/**
 * They replace the country's whole list, so cycle, day off and calendar day aren't searched here.
 */
const PROVINCIAL_RULES = [windowFindings, drivingFindings]

export function judge(log: LogDay, limits: Limits, exempt: Exempt): Judged {
  const pass = {
    limits,
    exempt,
    cycle: cycleLog(log, limits, exempt),
    shifts: shiftsOf(log, limits, exempt),
    driving: drivingUnder(limits.country, log.own, log.countries),
  }
  // Only the start of a violation decides, and both ends of the range count. One that begins
  // before the exemption stays, even if it runs on into it.
  const isExempt = ({ startViolation: start }: Finding) =>
    exempt.noted.some(({ starttime, endtime }) => starttime <= start && start <= endtime)
  const found = rulesFor(log, limits).flatMap((rule) => rule(log, pass))
  return { pass, violations: found.filter((violation) => !isExempt(violation)) }
}

/**
 * With a hole in yesterday's log the shift's start isn't known, so nothing is reported.
 */
function rulesFor(log: LogDay, limits: Limits): Rule[] {
  if (!log.isComplete || hasNoRules(log, limits)) return []
  return limits.cycle?.isProvincial ? PROVINCIAL_RULES : RULES[limits.country]
}

/**
 * The short-haul exemption lifts all rules only in Canada; under US rules the search still runs.
 */
const hasNoRules = ({ rules }: LogDay, { country }: Limits) =>
  isExemptThroughout(rules) || (country === CANADIAN_RULES && rules.shortHaul100)
