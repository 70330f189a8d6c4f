import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { byStart, type DayRow, type Span } from '../../elog/rows/dayRows.ts'
import { isRest, isWork, lengthOf, runsOf, spanOf } from '../duties.ts'
import type { Exempt } from '../exemptions/exemptRanges.ts'
import type { LogDay } from '../logDay.ts'
import type { Limits } from '../rules/allowances.ts'
import { drivingUnder } from '../rules/countries.ts'
import { hasNewRules } from '../rules/rules.ts'
import type { Shift } from './shiftWindow.ts'
import { bestReading, type SplitRest, splitRests } from './sleeperSplit.ts'

/** The days up to a log day's end, cut into shifts by one country's rules. */
export type Shifts = {
  all: Shift[]
  /** A rest of the driver's that a second one can still complete, so that the two stand for a full one. */
  waiting: SplitRest | undefined
}

export function shiftsOf(log: LogDay, limits: Limits, exempt: Exempt): Shifts {
  const { duties } = log
  const starts = startsOf(log, limits, exempt)
  const leftOut = alwaysLeftOut(log, limits)
  const mayWait = (part: SplitRest) => isCredited(part, log, limits)
  // A driver who is in a long sleep now can sleep on until it completes any first rest.
  const isSleeping = splitRests(duties, limits).some(
    (rest) => rest.endtime === duties.at(-1)!.endtime && mayWait(rest),
  )
  const driving = drivingUnder(limits.country, duties, log.countries)
  const readings = starts.map((start, index) => {
    const end = starts[index + 1] ?? Number.POSITIVE_INFINITY
    const isBetween = ({ starttime }: Span) => starttime >= start && starttime < end
    const shift = { starttime: start, countsFrom: start, leftOut }
    return bestReading(
      duties.filter(isBetween),
      driving.filter(isBetween),
      shift,
      limits,
      (part) => index === starts.length - 1 && (isSleeping || mayWait(part)),
    )
  })
  const { part, isOpen } = readings.at(-1)!
  // US: the driver hears of each chance of a split. Canada: only if the hours that he is shown count on the second rest.
  const isWaiting = isOpen || limits.country === US_RULES
  return {
    all: readings.flatMap(({ shifts }) => shifts),
    waiting: part && isWaiting && mayWait(part) && !isLate(part, log, limits) ? part : undefined,
  }
}

/** A shift begins after each full rest, and after exempt time. The day's own began with the last of them, however long ago that was. */
function startsOf({ duties, day }: LogDay, limits: Limits, exempt: Exempt): number[] {
  const long = runsOf(duties, isRest)
    .map(spanOf)
    .filter((rest) => lengthOf(rest) >= limits.rest * HOUR)
  const ends = [...long, ...exempt.noted, ...exemptYesterday(exempt, duties)]
    .map(({ endtime }) => endtime)
    .sort((a, b) => a - b)
  const first = ends.findLast((end) => end <= day) ?? duties[0]?.starttime ?? day
  return [first, ...ends.filter((end) => end > first)]
}

/** Yesterday's exempt ranges, each with the rest behind it. A new shift begins after them. */
const exemptYesterday = ({ days }: Exempt, duties: DayRow[]): Span[] =>
  (days[1] ?? []).map(({ startExempt, endExempt }) => {
    const work =
      duties.find((duty) => isWork(duty) && duty.endtime > endExempt)?.starttime ?? Number.POSITIVE_INFINITY
    const ended = duties.map(({ endtime }) => endtime).filter((end) => end <= work)
    return { starttime: startExempt, endtime: Math.max(endExempt, ...ended) }
  })

/** Rest that no window counts, whether it belongs to a split or not. */
function alwaysLeftOut({ duties, rules }: LogDay, limits: Limits): Span[] {
  if (limits.isPausedByRest) return duties.filter(isRest)
  if (!rules.build.ogm) return []
  // Oil field: waiting at the well. In Canada also each rest of two hours or more in the sleeper berth.
  const waiting = duties.filter(({ authority }) => getAuthority(authority).waitTime)
  return [...waiting, ...(limits.country === CANADIAN_RULES ? splitRests(duties, limits) : [])].sort(byStart)
}

const LONGEST_WAIT = 14 * HOUR
const LONG_SLEEP = 7 * HOUR

/**
 * Whether the hours left count on a second rest that hasn't been taken yet. US: 7 hours in the berth are completed by
 * any rest, and a driver who stops working now takes one. Canada: the second rest must be in the berth, too. The app
 * trusts that it will be. If it isn't, what was driven too late becomes a violation after the next full rest.
 */
const isCredited = (part: SplitRest, { day, rules }: LogDay, { country }: Limits) =>
  country === CANADIAN_RULES || (hasNewRules(rules, day) && part.isSleeper && lengthOf(part) >= LONG_SLEEP)

/** Whether the driver has worked on for so long after a first rest that no second one helps any more. */
const isLate = (part: SplitRest, { duties }: LogDay, { window }: Limits) =>
  (duties.findLast(isWork)?.endtime ?? 0) > part.endtime + Math.max(LONGEST_WAIT, window)

/** The shift in which the duty ends. */
export const shiftAt = ({ endtime }: Pick<Span, 'endtime'>, { all }: Shifts): Shift =>
  all.findLast(({ countsFrom }) => countsFrom < endtime) ?? all[0]
