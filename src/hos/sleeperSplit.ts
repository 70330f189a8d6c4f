import { HOUR } from '../core/units.ts'
import { US_RULES } from '../elog/cycleCountry.ts'
import type { DayRow, Span } from '../elog/dayRows.ts'
import { drivingIn, isRest, isSleep, lengthOf, runsOf, spanOf, totalOf } from './duties.ts'
import type { Limits } from './limits.ts'

/** A rest that can be one part of a split. */
export type SplitRest = Span & {
  /** Long enough in the sleeper berth to be the longer part. */
  isSleeper: boolean
  /** Driving before it, since the rest that counted last. */
  driven: number
}

/** Two rests that together count as a full one. A new shift begins behind the first, and the second lies outside of it. */
export type Split = { first: SplitRest; second: SplitRest }

const SHORTEST = 2 * HOUR
const US_WHOLE = 10 * HOUR
const CANADIAN_WHOLE = 8 * HOUR
export const US_DRIVING = 11 * HOUR

export function splitRests(duties: DayRow[], fullRests: Span[], limits: Limits): SplitRest[] {
  const rests = runsOf(duties, limits.country === US_RULES ? isRest : isSleep)
    .map((run) => ({ ...spanOf(run), isSleeper: isLongSleep(run, limits), driven: 0 }))
    .filter((rest) => lengthOf(rest) >= SHORTEST)
  return limits.country === US_RULES ? withinDriving(rests, duties, fullRests, limits) : rests
}

const isLongSleep = (run: DayRow[], { sleeper }: Limits) =>
  runsOf(run, isSleep).some((sleep) => totalOf(sleep) >= sleeper * HOUR)

/** US: the driving before and behind each part must not exceed the limit of one shift. */
function withinDriving(rests: SplitRest[], duties: DayRow[], fullRests: Span[], limits: Limits): SplitRest[] {
  const kept: SplitRest[] = []
  for (const rest of rests) {
    const fits = (other: SplitRest) => areWhole(other, rest, limits)
    const before = [...fullRests, ...kept.filter(fits)].filter(({ endtime }) => endtime <= rest.starttime)
    const behind = [...fullRests, ...rests.filter(fits)].filter(({ starttime }) => starttime >= rest.endtime)
    const since = Math.max(0, ...before.map(({ endtime }) => endtime))
    const isFull = lengthOf(rest) >= limits.rest * HOUR
    const until = isFull ? rest.endtime : Math.min(...behind.map(({ starttime }) => starttime))
    const driven = drivingIn(duties, since, rest.starttime)
    if (driven + drivingIn(duties, rest.endtime, until) <= US_DRIVING) kept.push({ ...rest, driven })
  }
  return kept
}

const areWhole = (first: SplitRest, second: SplitRest, { country }: Limits) =>
  country === US_RULES
    ? lengthOf(first) + lengthOf(second) >= US_WHOLE && (first.isSleeper || second.isSleeper)
    : lengthOf(first) + lengthOf(second) >= CANADIAN_WHOLE

export function splitsOf(rests: SplitRest[], fullRests: Span[], limits: Limits): Split[] {
  return rests.flatMap((second, index) => {
    const fullRest = fullRests.findLast(({ endtime }) => endtime <= second.starttime)
    const earlier = rests.slice(0, index).filter(({ starttime }) => starttime >= (fullRest?.endtime ?? 0))
    // In Canada the two follow each other directly.
    const firsts = limits.country === US_RULES ? earlier : earlier.slice(-1)
    const first = firsts.findLast((rest) => areWhole(rest, second, limits))
    return first && second.starttime <= first.endtime + limits.window ? [{ first, second }] : []
  })
}
