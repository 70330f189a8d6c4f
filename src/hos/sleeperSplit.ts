import { HOUR } from '../core/units.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../elog/cycleCountry.ts'
import type { DayRow, Span } from '../elog/dayRows.ts'
import { drivingIn, isRest, isSleep, lengthOf, runsOf, spanOf, totalOf } from './duties.ts'
import type { Limits } from './limits.ts'

/** A rest that can be one part of a split. */
export type SplitRest = Span & {
  /** Long enough in the sleeper berth to be the longer part. */
  isSleeper: boolean
}

/** Two rests that together count as a full one. A new shift begins behind the first, and the second lies outside of it. */
export type Split = { first: SplitRest; second: SplitRest }

const SHORTEST = 2 * HOUR

/** The length of both rests, and the driving before and behind the first. */
const SPLITS = {
  [US_RULES]: { isPart: isRest, whole: 10 * HOUR, driving: 11 * HOUR },
  [CANADIAN_RULES]: { isPart: isSleep, whole: 8 * HOUR, driving: 13 * HOUR },
} satisfies Record<RuleCountry, object>

export const splitRests = (duties: DayRow[], { country, sleeper }: Limits): SplitRest[] =>
  runsOf(duties, SPLITS[country].isPart)
    .map((run) => ({
      ...spanOf(run),
      isSleeper: runsOf(run, isSleep).some((sleep) => totalOf(sleep) >= sleeper * HOUR),
    }))
    .filter((rest) => lengthOf(rest) >= SHORTEST)

export function splitsOf(rests: SplitRest[], duties: DayRow[], fullRests: Span[], limits: Limits): Split[] {
  const splits: Split[] = []
  for (const second of rests) {
    const since = endBefore(second, fullRests)
    const starts = [...fullRests, ...splits.map(({ first }) => first)]
    const first = rests.findLast(
      (rest) =>
        rest.starttime >= since &&
        areWhole(rest, second, limits) &&
        drivingIn(duties, endBefore(rest, starts), second.starttime) <= splitDriving(limits),
    )
    if (first) splits.push({ first, second })
  }
  return splits
}

const areWhole = (first: SplitRest, second: SplitRest, { country, window }: Limits) =>
  first.endtime <= second.starttime &&
  second.starttime <= first.endtime + window &&
  lengthOf(first) + lengthOf(second) >= SPLITS[country].whole &&
  (first.isSleeper || second.isSleeper)

export const splitDriving = ({ country }: Limits) => SPLITS[country].driving

/** When the shift began that ended with this rest. */
const endBefore = ({ starttime }: Span, starts: Span[]) =>
  Math.max(0, ...starts.map(({ endtime }) => endtime).filter((endtime) => endtime <= starttime))
