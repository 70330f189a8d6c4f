import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { covers, type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import { drivingIn, isRest, isWork, lengthOf, runsOf, timeIn, totalOf } from '../duties.ts'
import { type Exempt, isExemptAt } from '../exemptions/exemptRanges.ts'
import { beyondLimit, type Finding, finding, storedFindings } from '../findings.ts'
import type { LogDay } from '../logDay.ts'
import type { Limits } from '../rules/allowances.ts'
import { nearestPoint, pointsBetween } from '../track.ts'
import type { CycleLog, Pass } from './pass.ts'

export function cycleLog(log: LogDay, limits: Limits, exempt: Exempt): CycleLog {
  const duties = sinceExemption(sinceRestart(log, limits), exempt)
  let total = 0
  let startedAt = 0
  const totals = duties.map((duty) => {
    if (exempt.noted.some((range) => covers(range, duty))) {
      total = 0
      startedAt = duty.starttime
    } else if (isWork(duty)) {
      total += lengthOf(duty)
      startedAt ||= duty.starttime
    }
    return total
  })
  return { duties, totals, startedAt }
}

function sinceRestart({ day, nextDay, duties }: LogDay, { cycle, restart }: Limits): DayRow[] {
  const first = dayDelta(day, 1 - (cycle?.days ?? 1))
  const ofCycle = duties.filter(({ starttime }) => starttime >= first && starttime < nextDay)
  // A hole in the log doesn't interrupt the rest that restarts a cycle, but its hours don't count as rest.
  const rest = runsOf(ofCycle.filter(isDutyRow), isRest).findLast((run) => totalOf(run) >= restart * HOUR)
  return restart && rest ? ofCycle.slice(ofCycle.indexOf(rest.at(-1)!)) : ofCycle
}

/** Whether the log tells all of the cycle up to the day. The phone may lack the first days of an older day's cycle: what was found earlier stands. */
function isWholeCycle(log: LogDay, limits: Limits): boolean {
  const duties = sinceRestart(log, limits)
  const first = dayDelta(log.day, 1 - (limits.cycle?.days ?? 1))
  const isRestarted = log.duties.some(
    (duty) => duty.starttime >= first && duty.endtime <= duties[0].starttime,
  )
  const from = isRestarted ? duties[0].starttime : first
  return timeIn(duties, from, log.day) >= log.day - from
}

/** The end of the last agriculture range begins the cycle anew. */
function sinceExemption(duties: DayRow[], { days }: Exempt): DayRow[] {
  const end = days.find((ranges) => ranges.length > 0)?.at(-1)?.endExempt
  if (end === undefined) return duties
  const next = duties.findIndex(({ endtime }) => endtime >= end)
  return duties.slice(Math.max(0, (next < 0 ? duties.length : next) - 1))
}

/** The day's first driving beyond the cycle's hours, until it is interrupted. */
export function cycleFindings(log: LogDay, { limits, exempt, cycle, driving }: Pass): Finding[] {
  if (!limits.cycle || exempt.noted.length > 0) return []
  const rule = beyondLimit(limits.cycle.hours, 'Week') + (limits.isNorth ? ' North of 60' : '')
  const known = isWholeCycle(log, limits) ? [] : storedFindings(log, rule, limits.country)
  const standing = known.filter((one) => drivingIn(driving, one.startViolation, one.endViolation) > 0)
  if (standing.length > 0) return standing

  const limit = limits.cycle.hours * HOUR
  const first = driving.findIndex((duty) => workedBy(duty, cycle) > limit)
  if (first < 0) return []

  const { starttime, endtime } = driving[first]
  const start = Math.max(starttime, endtime - (workedBy(driving[first], cycle) - limit))
  const end = driving
    .slice(first)
    .reduce((last, duty) => (duty.starttime === last ? duty.endtime : last), endtime)
  if (isExemptAt(exempt, start) || isElsewhere([start, end], log, limits)) return []

  const detail = `, ${(cycle.totals.at(-1)! / HOUR).toFixed(2)} hrs`
  return [finding(rule, limits.country, { start, end, detail })]
}

/** The work of the cycle up to the end of a piece of driving. */
function workedBy(driving: DayRow, { duties, totals }: CycleLog): number {
  const index = duties.findIndex((duty) => covers(duty, driving))
  return index < 0 ? 0 : totals[index] - (duties[index].endtime - driving.endtime)
}

/** Canada's cycle 1 has 70 hours, and 80 north of latitude 60. Both are tested, and `isElsewhere` drops the one that doesn't count. */
export function northernCycleFindings(log: LogDay, pass: Pass): Finding[] {
  const { cycle } = pass.limits
  if (!log.countries.north || !cycle?.northHours) return []
  const limits = { ...pass.limits, isNorth: true, cycle: { ...cycle, hours: cycle.northHours } }
  return cycleFindings(log, { ...pass, limits })
}

/**
 * Whether the breach lies on the side of latitude 60 where the other number of hours counts. While the driver still
 * drives, the latest position counts as its end.
 */
function isElsewhere(times: number[], { track, day, nextDay }: LogDay, { cycle, isNorth }: Limits): boolean {
  if (!cycle?.northHours) return false
  const points = pointsBetween(track, day, nextDay)
  const latitudes = times.map((time) => nearestPoint(points, time)?.lat ?? 60)
  return latitudes.every((latitude) => (isNorth ? latitude < 60 : latitude > 60))
}
