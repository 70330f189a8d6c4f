import { US_RULES } from '../core/cycles.ts'
import { HOUR } from '../core/units.ts'
import { covers, type DayRow, type Span } from '../elog/dayRows.ts'
import { isRest, isWork, lengthOf, runsOf, spanOf, totalOf } from './duties.ts'
import type { Exempt } from './exemptRanges.ts'
import type { Limits } from './limits.ts'
import type { LogDay } from './logDay.ts'
import { hasNewRules } from './rules.ts'
import { drivenShift, leftAround, type Split, type SplitRest, splitRests, splitsOf } from './sleeperSplit.ts'

/** The days around a log day, cut into shifts by one country's rules. */
export type Shifts = {
  /** Each begins a new shift at its end. In order of their ends. */
  rests: Span[]
  /** Sleeper-berth rests and others that may be part of a split. */
  sleeperRests: SplitRest[]
  splits: Split[]
  /** A long sleeper-berth rest that may still get its counterpart: the shift counts from its end until then. */
  waiting: WaitingRest | undefined
}

/** `drivingLeft`: until the counterpart comes, in ms. */
type WaitingRest = SplitRest & { drivingLeft: number }

export function shiftsOf(log: LogDay, limits: Limits, exempt: Exempt): Shifts {
  const { duties, day, yesterday } = log
  const long = runsOf(duties, isRest)
    .map(spanOf)
    .filter((rest) => lengthOf(rest) >= limits.rest * HOUR)
  const fullRests = [...long, ...exempt.noted, ...exemptYesterday(exempt, duties)]
  const sleeperRests = splitRests(duties, limits)
  const splits = splitsOf(sleeperRests, duties, fullRests, limits)

  const known = [...fullRests, ...splits.map(({ first }) => first)]
  const isKnown = known.some(({ endtime }) => endtime <= day)
  const rests = isKnown ? known : [...known, { starttime: yesterday, endtime: yesterday }]
  rests.sort((a, b) => a.endtime - b.endtime)
  return { rests, sleeperRests, splits, waiting: waitingRest(log, limits, rests, sleeperRests) }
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

/** The earliest decides: once it is too late for its counterpart, the shift counts as if there were no split. */
function waitingRest(log: LogDay, limits: Limits, rests: Span[], sleeperRests: SplitRest[]) {
  if (limits.country !== US_RULES || !hasNewRules(log.rules, log.day)) return undefined
  const { duties } = log
  const latest = rests.at(-1)!.endtime
  const waiting = sleeperRests.find(
    (rest) => rest.starttime > latest && rest.isSleeper && lengthOf(rest) >= LONG_SLEEP,
  )
  if (!waiting) return undefined

  const left = (shift: Span) => leftAround(waiting, shift, duties, limits)
  const running = runsOf(duties, isRest).find((run) => run.at(-1) === duties.at(-1))
  const restingSince = running ? running[0].starttime : log.now
  const isLate = restingSince > waiting.endtime + LONGEST_WAIT
  if (isLate || left(drivenShift(duties, latest, Number.POSITIVE_INFINITY)) < 0) return undefined
  return {
    ...waiting,
    drivingLeft: Math.max(0, left({ starttime: latest, endtime: duties.at(-1)!.endtime })),
  }
}

export const shiftStart = ({ rests, waiting }: Shifts, duty: Span): number =>
  waiting && duty.starttime >= waiting.endtime
    ? waiting.endtime
    : (rests.findLast(({ endtime }) => endtime < duty.endtime)?.endtime ?? 0)

/** What doesn't count of a shift: the second part of a split, and all rest of who carries passengers. */
export function pauseIn(
  shift: Span,
  { duties }: LogDay,
  { isPausedByRest }: Limits,
  { splits }: Shifts,
): number {
  const isInside = (rest: Span) => covers(shift, rest)
  if (isPausedByRest) return totalOf(duties.filter((duty) => isRest(duty) && isInside(duty)))
  const pauses = splits.filter(isWholeNight).map(({ second }) => second)
  return Math.max(0, ...pauses.filter(isInside).map(lengthOf))
}

/** Canada lets shorter splits begin a shift, but not interrupt one. */
const isWholeNight = ({ first, second }: Split) => lengthOf(first) + lengthOf(second) >= 10 * HOUR
