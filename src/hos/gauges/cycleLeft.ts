/*
 * Works out what is left of the driver's cycle and how much was worked on its earlier days. The
 * time left comes from the totals of the pass, while the daily figures are added up anew from its
 * duties, without exempt work. Both are set against the same limit.
 */
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import type { HoursLeft } from '../../records/log/hoursLeft.ts'
import { isWork, totalOf } from '../duties.ts'
import type { Exempt } from '../exemptions/exemptRanges.ts'
import type { CycleLog, Pass } from '../limits/pass.ts'
import type { LogDay } from '../logDay.ts'
import type { Limits } from '../rules/allowances.ts'
import { isLifted } from './shiftLeft.ts'

/** The hours left of the cycle, and the hours worked on each of its earlier days. */
export function cycleHours(log: LogDay, { limits, exempt, cycle }: Pass): Partial<HoursLeft> {
  if (!limits.cycle) return {}
  const { latitude } = log.rules.now
  const { northHours = limits.cycle.hours } = limits.cycle
  // The northern limit holds beyond 60 degrees, not at 60 itself, and equals the usual one where
  // the cycle names none.
  const hours = latitude > 60 ? northHours : limits.cycle.hours
  const cycleHoursRemainingPastDays = pastDays(log, limits, exempt, cycle)
  const used = cycleHoursRemainingPastDays.reduce((sum, { totalOnDuty }) => sum + totalOnDuty, 0)
  const counted = isLifted(log, limits) ? 0 : (cycle.totals.at(-1) ?? 0)
  // Units differ: cycleHoursRemaining is in ms, while cycleTotalUsed and cycleLeftToday are in
  // hours.
  return {
    cycleHoursRemaining: Math.max(0, hours * HOUR - counted),
    cycleHoursRemainingPastDays,
    cycleTotalUsed: used,
    cycleLeftToday: Math.max(0, hours - used),
    lastCycleReset: cycle.duties[0]?.endtime ?? 0,
  }
}

/** Hours on duty of each day of the cycle before this one, oldest first. */
function pastDays(log: LogDay, limits: Limits, exempt: Exempt, { duties }: CycleLog) {
  const days = limits.cycle?.days ?? 1
  const counted = duties.filter((duty) => isWork(duty) && !isExemptWork(duty, log, limits, exempt))
  return Array.from({ length: days - 1 }, (_, index) => {
    // For a cycle of 8 days, index 0 is seven days back and index 6 is yesterday; the day itself
    // is left out.
    const logDate = dayDelta(log.day, index + 1 - days)
    return { logDate, totalOnDuty: totalOf(counted.filter(({ logdate }) => logdate === logDate)) / HOUR }
  })
}

function isExemptWork(duty: DayRow, { rules }: LogDay, { country }: Limits, { days }: Exempt): boolean {
  // Outside an agriculture build there are no ranges to compare: the driver's choice exempts all
  // work or none.
  if (!rules.build.agriculture) return rules.agriculture150
  const notes = country === CANADIAN_RULES ? duty.violation : duty.reason
  if (notes?.includes('Agriculture Exemption')) return true
  // The end of the duty decides, both edges included. Work begun before a range but ended within
  // it is exempt as a whole.
  return days.flat().some((range) => range.startExempt <= duty.endtime && duty.endtime <= range.endExempt)
}
