import { roundNextXMin } from '../core/clock.ts'
import { HOUR, MINUTE } from '../core/units.ts'
import { US_RULES } from '../elog/cycleCountry.ts'
import { DRIVING } from '../records/elogRow.ts'
import { AG_SOURCE } from '../records/jobList.ts'
import { drivingIn, isDriving, isRest, lengthOf, runsOf, spanOf } from './duties.ts'
import { type Exempt, isExemptAt } from './exempt.ts'
import { type Finding, finding } from './findings.ts'
import type { LogDay } from './logDay.ts'
import type { Pass } from './pass.ts'
import { hasNewRules } from './rules.ts'
import { shortHaulRadius } from './shortHaulRadius.ts'

const BREAK = 30 * MINUTE
const LONGEST_DRIVING = 8 * HOUR

/** US: driving on without the 30-minute break, once for each break that is missing. */
export function breakFindings(log: LogDay, { exempt }: Pass): Finding[] {
  const { day, nextDay } = log
  if (!needsBreak(log)) return []
  const lastBreak = breakClock(log, exempt)
  let missed: number | undefined
  return log.duties.filter(isDriving).flatMap((duty) => {
    const { restedAt, dueAt } = lastBreak(duty.starttime, duty.endtime)
    if (duty.endtime <= dueAt || restedAt === missed) return []
    missed = restedAt
    const start = Math.max(duty.starttime, dueAt)
    if (start < day || start >= nextDay || isExemptAt(exempt, start)) return []
    const end = Math.min(start + BREAK, nextDay)
    return [finding('30 Minute Break Violation', US_RULES, { start, end })]
  })
}

/** Under the 2020 rules the driving time left before the next break, before them when it is due; 0 without one. */
export function nextBreak(log: LogDay, { exempt }: Pass, left: { driving: number; shift: number }): number {
  if (!needsBreak(log) || log.rules.now.duty < DRIVING) return 0
  const end = log.duties.at(-1)!.endtime
  const { dueAt } = breakClock(log, exempt)(end, end)
  if (!hasNewRules(log.rules, log.day)) return roundNextXMin(Math.min(dueAt, log.now + left.shift), 1)
  const untilBreak = dueAt - end
  return untilBreak === LONGEST_DRIVING ? 0 : Math.max(0, Math.min(untilBreak, left.driving))
}

/** Tells when the last break before a time ended, and when the next one falls due for who drives on after `until`. */
function breakClock({ duties, day, rules }: LogDay, exempt: Exempt) {
  const hasNew = hasNewRules(rules, day)
  const pauses = runsOf(duties, hasNew ? (duty) => !isDriving(duty) : isRest).map(spanOf)
  const breaks = pauses.filter((pause) => lengthOf(pause) >= BREAK).map(({ endtime }) => endtime)
  const ends = [duties[0].starttime, ...breaks, ...(exempt.days[0] ?? []).map(({ endExempt }) => endExempt)]
  return (time: number, until: number) => {
    const restedAt = Math.max(...ends.filter((end) => end <= time))
    const since = hasNew ? until - drivingIn(duties, restedAt, until) : restedAt
    return { restedAt, dueAt: since + LONGEST_DRIVING }
  }
}

function needsBreak({ day, marks, rules }: LogDay): boolean {
  const { scra, shortHaul16, shortHaul100, passengerCarrying, build, route, now } = rules
  if (scra || shortHaul16 || passengerCarrying || marks.hasRestBreakOnDuty) return false
  if (now.coDriverNotDriving || now.agExempt) return false
  if (shortHaul100 && !shortHaulRadius(day, marks, rules).isOutside) return false
  const sources = route.filter((stop) => stop.routeDay === day && stop.JobLocationBased === AG_SOURCE)
  return !(build.agriculture && sources.some(({ BRK }) => BRK === '1'))
}
