import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../core/cycles.ts'
import { HOUR } from '../core/units.ts'
import { covers, type DayRow, type Span } from '../elog/dayRows.ts'
import { isDriving, isRest, isSleep, isWork, lengthOf, runsOf, spanOf, totalOf } from './duties.ts'
import type { Limits } from './limits.ts'

/** A rest that can be one part of a split. */
export type SplitRest = Span & {
  /** Long enough in the sleeper berth to be the longer part. */
  isSleeper: boolean
}

/** Two rests that together count as a full one. A new shift begins behind the first, and the second lies outside of it. */
export type Split = { first: SplitRest; second: SplitRest }

const SHORTEST = 2 * HOUR

/**
 * What both rests last together, and what a shift may hold when one of them is left out of it: driving, and work before
 * the last driving.
 */
const SPLITS = {
  [US_RULES]: { isPart: isRest, whole: 10 * HOUR, driving: 11 * HOUR, work: Number.POSITIVE_INFINITY },
  [CANADIAN_RULES]: { isPart: isSleep, whole: 8 * HOUR, driving: 13 * HOUR, work: 14 * HOUR },
} satisfies Record<RuleCountry, object>

export const splitRests = (duties: DayRow[], { country, sleeper }: Limits): SplitRest[] =>
  runsOf(duties, SPLITS[country].isPart)
    .map((run) => ({
      ...spanOf(run),
      isSleeper: runsOf(run, isSleep).some((sleep) => totalOf(sleep) >= sleeper * HOUR),
    }))
    .filter((rest) => lengthOf(rest) >= SHORTEST)

/** Each rest with the latest one before it that makes it whole. */
export function splitsOf(rests: SplitRest[], duties: DayRow[], fullRests: Span[], limits: Limits): Split[] {
  const splits: Split[] = []
  for (const second of rests) {
    const since = endBefore(second, fullRests)
    const starts = [...fullRests, ...splits.map(({ first }) => first)]
    const first = rests.findLast((rest) => {
      if (rest.starttime < since || !areWhole(rest, second, limits)) return false
      const begun = endBefore(rest, starts) || rest.starttime
      const driven = drivenShift(duties, begun, second.starttime)
      return leftAround(rest, driven, duties, limits) >= 0
    })
    if (first) splits.push({ first, second })
  }
  return splits
}

const areWhole = (first: SplitRest, second: SplitRest, { country, window }: Limits) =>
  first.endtime <= second.starttime &&
  second.starttime <= first.endtime + window &&
  lengthOf(first) + lengthOf(second) >= SPLITS[country].whole &&
  (first.isSleeper || second.isSleeper)

/** From the start of a shift to the end of its last driving: what comes behind that breaks no limit. */
export function drivenShift(duties: DayRow[], starttime: number, until: number): Span {
  const last = duties.findLast((duty) => isDriving(duty) && duty.starttime < until)
  return { starttime, endtime: Math.max(starttime, last?.endtime ?? 0) }
}

/** The driving that a shift still allows when this rest is left out of it. Below 0 the rest is no part of a split. */
export function leftAround(rest: Span, shift: Span, duties: DayRow[], limits: Limits): number {
  const { driving, work } = SPLITS[limits.country]
  const ofShift = duties.filter((duty) => covers(shift, duty))
  const pause = limits.isPausedByRest ? totalOf(ofShift.filter(isRest)) : lengthOf(rest)
  return Math.min(
    driving - totalOf(ofShift.filter(isDriving)),
    work - totalOf(ofShift.filter(isWork)),
    limits.window + pause - lengthOf(shift),
  )
}

/** When the shift began that ended with this rest; 0 when the log doesn't go back so far. */
const endBefore = ({ starttime }: Span, starts: Span[]) =>
  Math.max(0, ...starts.map(({ endtime }) => endtime).filter((endtime) => endtime <= starttime))
