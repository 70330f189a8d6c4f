import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { covers, type DayRow, type Span } from '../../elog/rows/dayRows.ts'
import { isRest, isWork, lengthOf, runsOf, spanOf, totalOf } from '../duties.ts'
import type { Exempt } from '../exemptions/exemptRanges.ts'
import type { LogDay } from '../logDay.ts'
import type { Limits } from '../rules/allowances.ts'
import { hasNewRules } from '../rules/rules.ts'
import {
  hasTooMuchDriving,
  type Rests,
  type SplitRest,
  shiftAround,
  shiftStartAt,
  splitRests,
  splitsOf,
  splitTimeIn,
} from './sleeperSplit.ts'

/** The days around a log day, cut into shifts by one country's rules. */
export type Shifts = Rests & {
  /** Sleeper-berth rests and others that may be part of a split. */
  sleeperRests: SplitRest[]
  /** A long sleeper-berth rest that may still get its counterpart: until then it counts as if it had one. */
  waiting: SplitRest | undefined
}

export function shiftsOf(log: LogDay, limits: Limits, exempt: Exempt): Shifts {
  const { duties } = log
  const long = runsOf(duties, isRest)
    .map(spanOf)
    .filter((rest) => lengthOf(rest) >= limits.rest * HOUR)
  const fullRests = [...long, ...exempt.noted, ...exemptYesterday(exempt, duties)]
  const sleeperRests = splitRests(duties, limits)
  const rests = { fullRests, splits: splitsOf(sleeperRests, duties, fullRests, limits) }
  return { ...rests, sleeperRests, waiting: waitingRest(log, limits, rests, sleeperRests) }
}

/** Time within an agriculture radius, with the rest behind it. */
const exemptYesterday = ({ days }: Exempt, duties: DayRow[]): Span[] =>
  (days[1] ?? []).map(({ startExempt, endExempt }) => {
    const next = duties.find((duty) => isWork(duty) && duty.endtime > endExempt)
    const rested = duties.findLast((duty) => !next || duty.endtime <= next.starttime)
    return { starttime: startExempt, endtime: Math.max(endExempt, rested?.endtime ?? 0) }
  })

const LONGEST_WAIT = 14 * HOUR
const LONG_SLEEP = 7 * HOUR
const FOR_EVER = Number.POSITIVE_INFINITY

/** The earliest decides: once it is too late for its counterpart, the shift counts as if there were no split. */
function waitingRest(log: LogDay, limits: Limits, rests: Rests, sleeperRests: SplitRest[]) {
  if (limits.country !== US_RULES || !hasNewRules(log.rules, log.day)) return undefined
  const { duties } = log
  const latest = shiftStartAt(FOR_EVER, rests)
  const waiting = sleeperRests.find(
    (rest) => rest.starttime > latest && rest.isSleeper && lengthOf(rest) >= LONG_SLEEP,
  )
  if (!waiting) return undefined

  const running = runsOf(duties, isRest).find((run) => run.at(-1) === duties.at(-1))
  const restingSince = running ? running[0].starttime : log.now
  const isLate = restingSince > waiting.endtime + Math.max(LONGEST_WAIT, limits.window)
  const shift = shiftAround(waiting, FOR_EVER, duties, rests)
  return isLate || hasTooMuchDriving(shift, duties, limits) ? undefined : waiting
}

/** Of the shift in which a duty ends. Without any rest in sight it began with yesterday. */
export const shiftStart = ({ endtime }: Pick<Span, 'endtime'>, { yesterday }: LogDay, shifts: Shifts) =>
  shiftStartAt(endtime - 1, shifts) || yesterday

/** Until when a driver may drive whose shift has run so far. */
export function windowEnd(shift: Span, log: LogDay, limits: Limits, shifts: Shifts): number {
  const pause = pauseIn(shift, log, limits, shifts)
  const end = shift.starttime + limits.window
  if (!log.rules.build.ogm) return end + pause

  // In the oil field, waiting at the well is left out, and in Canada each longer rest in the sleeper berth.
  const within = log.duties.filter((duty) => covers(shift, duty))
  const waited = totalOf(within.filter(({ authority }) => getAuthority(authority).waitTime))
  const slept = shifts.sleeperRests.filter((rest) => covers(shift, rest))
  return end + waited + (limits.country === CANADIAN_RULES ? totalOf(slept) : pause)
}

/** What doesn't count of a shift: the parts of splits, and all rest of who carries passengers. */
function pauseIn(shift: Span, log: LogDay, limits: Limits, { splits, waiting }: Shifts): number {
  if (limits.isPausedByRest) return totalOf(log.duties.filter((duty) => isRest(duty) && covers(shift, duty)))
  const firsts = [...splits.map(({ first }) => first), ...(waiting ? [waiting] : [])]
  return splitTimeIn(shift, splits, firsts, limits)
}
