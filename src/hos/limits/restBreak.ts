import { US_RULES } from '../../core/cycles.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { roundNextXMin } from '../../core/time/clock.ts'
import { AG_SOURCE } from '../../records/route/jobList.ts'
import { drivingIn, isPause, isRest, lengthOf, runsOf, spanOf } from '../duties.ts'
import { type Exempt, isExemptAt } from '../exemptions/exemptRanges.ts'
import { shortHaulRadius } from '../exemptions/shortHaulRadius.ts'
import { type Finding, finding, storedFindings } from '../findings.ts'
import type { LogDay } from '../logDay.ts'
import { countryAt } from '../rules/countries.ts'
import { hasNewRules, hasNoLimits, type Rules } from '../rules/rules.ts'
import type { Pass } from './pass.ts'

const RULE = '30 Minute Break Violation'
export const REST_BREAK = 30 * MINUTE
const LONGEST_DRIVING = 8 * HOUR

/** US: driving on without the 30-minute break. Each missing break is one violation a day. */
export function breakFindings(log: LogDay, { exempt, driving }: Pass): Finding[] {
  const { nextDay } = log
  if (!needsBreak(log)) return []
  if (isExcusedNow(log)) return storedFindings(log, RULE, US_RULES)
  const lastBreak = breakClock(log, exempt)
  let missed: number | undefined
  return driving.flatMap((duty) => {
    const { restedAt, dueAt } = lastBreak(duty.starttime, duty.endtime)
    if (duty.endtime <= dueAt || restedAt === missed) return []
    missed = restedAt
    const start = Math.max(duty.starttime, dueAt)
    if (isExemptAt(exempt, start)) return []
    const end = Math.min(start + REST_BREAK, nextDay)
    return [finding(RULE, US_RULES, { start, end })]
  })
}

/** In ms, until the break is due if the driver drives on; undefined where none is needed. */
export function untilBreak(log: LogDay, { exempt }: Pass): number | undefined {
  if (!log.isComplete || !owesBreak(log)) return undefined
  const end = log.duties.at(-1)!.endtime
  return Math.max(0, breakClock(log, exempt)(end, end).dueAt - end)
}

/**
 * For a driver at work. By the rules of 2020: the driving left before the next break, and 0 right after one. By the
 * older rules: the time at which the break is due.
 */
export function nextBreak(
  { rules, day, now }: LogDay,
  until: number,
  left: { driving: number; shift: number },
) {
  if (!hasNewRules(rules, day)) return roundNextXMin(now + Math.min(until, left.shift), 1)
  return until === LONGEST_DRIVING ? 0 : Math.min(until, left.driving)
}

/** Tells when the last break before a time ended, and when the next one is due if the driver drives until `until`. */
function breakClock({ duties, day, rules }: LogDay, exempt: Exempt) {
  const hasNew = hasNewRules(rules, day)
  const pauses = runsOf(duties, hasNew ? isPause : isRest).map(spanOf)
  const breaks = pauses.filter((pause) => lengthOf(pause) >= REST_BREAK).map(({ endtime }) => endtime)
  const ends = [duties[0].starttime, ...breaks, ...exempt.days.flat().map(({ endExempt }) => endExempt)]
  return (time: number, until: number) => {
    const restedAt = Math.max(...ends.filter((end) => end <= time))
    const since = hasNew ? until - drivingIn(duties, restedAt, until) : restedAt
    return { restedAt, dueAt: since + LONGEST_DRIVING }
  }
}

/** Nobody owes a break near an agriculture source, or while his co-driver drives. A break that was missed earlier stays missed. */
const isExcusedNow = ({ rules: { now } }: LogDay) => now.agExempt || now.coDriverNotDriving

/** Whether a driver who drives on today needs a break at all. */
export const owesBreak = (log: LogDay) =>
  !hasNoLimits(log.rules) &&
  countryAt(log.now, log.countries) === US_RULES &&
  needsBreak(log) &&
  !isExcusedNow(log)

function needsBreak({ day, marks, rules }: LogDay): boolean {
  const { scra, shortHaul16, shortHaul100, passengerCarrying, build } = rules
  if (scra || shortHaul16 || passengerCarrying) return false
  // Only fuel haulers and ready-mixed concrete have a rest break on duty. In other editions its mark lifts nothing.
  if (marks.hasRestBreakOnDuty && (build.ogm || build.construction)) return false
  if (shortHaul100 && !marks.leftRadius && !shortHaulRadius(day, marks, rules).isOutside) return false
  return !(build.agriculture && hasFreeCommodity(day, rules))
}

/** Whether one of the day's agriculture sources has a commodity that lifts the break. */
const hasFreeCommodity = (day: number, { route }: Pick<Rules, 'route'>) =>
  route.some((stop) => stop.routeDay === day && stop.JobLocationBased === AG_SOURCE && stop.BRK === '1')
