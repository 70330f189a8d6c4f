import { roundNextXMin } from '../core/clock.ts'
import { HOUR, MINUTE } from '../core/units.ts'
import { US_RULES } from '../elog/cycleCountry.ts'
import { DRIVING } from '../records/elogRow.ts'
import { AG_SOURCE } from '../records/jobList.ts'
import { isDriving, isRest, lengthOf } from './duties.ts'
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
  let missed: number | undefined
  return [...breaksDue(log, exempt)].flatMap(({ duty, restedAt, dueAt }) => {
    if (!isDriving(duty) || duty.endtime <= dueAt || restedAt === missed) return []
    missed = restedAt
    const start = Math.max(duty.starttime, dueAt)
    if (start < day || start >= nextDay || isExemptAt(exempt, start)) return []
    const end = Math.min(start + BREAK, nextDay)
    return [finding('30 Minute Break Violation', US_RULES, { start, end })]
  })
}

/** Under the 2020 rules the driving time left before the next break, before them when it is due; 0 without one. */
export function nextBreak(log: LogDay, { exempt }: Pass, left: { driving: number; shift: number }): number {
  const last = [...breaksDue(log, exempt)].at(-1)
  if (!last || !needsBreak(log) || log.rules.now.duty < DRIVING) return 0
  if (!hasNewRules(log.rules, log.day)) return roundNextXMin(Math.min(last.dueAt, log.now + left.shift), 1)
  const untilBreak = last.dueAt - last.duty.endtime
  return untilBreak === LONGEST_DRIVING ? 0 : Math.max(0, Math.min(untilBreak, left.driving))
}

function needsBreak({ day, marks, rules }: LogDay): boolean {
  const { scra, shortHaul16, shortHaul100, passengerCarrying, build, route, now } = rules
  if (scra || shortHaul16 || passengerCarrying || marks.hasRestBreakOnDuty) return false
  if (now.coDriverNotDriving || now.agExempt) return false
  if (shortHaul100 && !shortHaulRadius(day, marks, rules).isOutside) return false
  const sources = route.filter((stop) => stop.routeDay === day && stop.JobLocationBased === AG_SOURCE)
  return !(build.agriculture && sources.some(({ BRK }) => BRK === '1'))
}

/** After each duty: when the last break ended, and when the next one falls due if the driving goes on. */
function* breaksDue({ duties, day, rules }: LogDay, exempt: Exempt) {
  const hasNew = hasNewRules(rules, day)
  const exemptEnds = (exempt.days[0] ?? []).map(({ endExempt }) => endExempt)
  let pausedAt: number | undefined
  let restedAt = duties[0]?.starttime ?? day
  let driven = 0
  for (const duty of duties) {
    const isPause = hasNew ? !isDriving(duty) : isRest(duty)
    pausedAt = isPause ? (pausedAt ?? duty.starttime) : undefined
    const isBreak = pausedAt !== undefined && duty.endtime - pausedAt >= BREAK
    const ends = [...exemptEnds.filter((end) => end <= duty.starttime), isBreak ? duty.endtime : 0]
    const latest = Math.max(...ends)
    if (latest > restedAt) {
      restedAt = latest
      driven = 0
    }
    if (isDriving(duty)) driven += lengthOf(duty)
    yield { duty, restedAt, dueAt: (hasNew ? duty.endtime - driven : restedAt) + LONGEST_DRIVING }
  }
}
