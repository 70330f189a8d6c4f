import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { covers, type DayRow, type Span } from '../../elog/rows/dayRows.ts'
import { drivingIn, isDriving, isRest, isSleep, lengthOf, runsOf, spanOf, totalOf } from '../duties.ts'
import type { Limits } from '../rules/allowances.ts'

/** A rest that can be one part of a split. */
export type SplitRest = Span & {
  /** Long enough in the sleeper berth to be the longer part. */
  isSleeper: boolean
}

/** Two rests that together count as a full one. Once the second is over, the shift counts from the end of the first. */
export type Split = { first: SplitRest; second: SplitRest }

/** What begins a new shift. */
export type Rests = { fullRests: Span[]; splits: Split[] }

const SHORTEST = 2 * HOUR

/** Canada: two rests of this length each are whole, as those of a team of drivers. */
const TEAM_REST = 4 * HOUR

/** What a part may be. */
const PARTS = { [US_RULES]: isRest, [CANADIAN_RULES]: isSleep } satisfies Record<RuleCountry, unknown>

export const splitRests = (duties: DayRow[], { country, sleeper }: Limits): SplitRest[] =>
  runsOf(duties, PARTS[country])
    .map((run) => ({
      ...spanOf(run),
      isSleeper: runsOf(run, isSleep).some((sleep) => totalOf(sleep) >= sleeper * HOUR),
    }))
    .filter((rest) => lengthOf(rest) >= SHORTEST)

/** When the shift began that runs at a time; 0 when the log doesn't go back so far. */
export const shiftStartAt = (time: number, { fullRests, splits }: Rests) =>
  Math.max(
    0,
    ...fullRests.filter(({ endtime }) => endtime <= time).map(({ endtime }) => endtime),
    ...splits.filter(({ second }) => second.endtime <= time).map(({ first }) => first.endtime),
  )

/** Each rest with the one before it that serves the driver best: the latest that keeps the window, else the nearest to it. */
export function splitsOf(rests: SplitRest[], duties: DayRow[], fullRests: Span[], limits: Limits): Split[] {
  const splits: Split[] = []
  for (const second of rests) {
    const since = shiftStartAt(second.starttime, { fullRests, splits: [] })
    const around = (rest: Span) => shiftAround(rest, second.starttime, duties, { fullRests, splits })
    const firsts = rests.filter(
      (rest) =>
        rest.starttime >= since &&
        areWhole(rest, second, limits) &&
        !hasTooMuchDriving(around(rest), duties, limits),
    )
    const overrun = (rest: Span) => overrunOf(around(rest), rest, splits, limits)
    const first = firsts.toSorted((a, b) => overrun(b) - overrun(a)).at(-1)
    if (first) splits.push({ first, second })
  }
  return splits
}

const areWhole = (first: SplitRest, second: SplitRest, limits: Limits) =>
  first.endtime <= second.starttime &&
  second.starttime <= first.endtime + limits.window &&
  areLongEnough(lengthOf(first), lengthOf(second), limits) &&
  (first.isSleeper || second.isSleeper)

const areLongEnough = (first: number, second: number, { country, split }: Limits) =>
  first + second >= split * HOUR || (country === CANADIAN_RULES && Math.min(first, second) >= TEAM_REST)

/** The shift in which a rest lies, up to its last driving before a time: what comes behind that breaks no limit. */
export function shiftAround(rest: Span, until: number, duties: DayRow[], rests: Rests): Span {
  const starttime = shiftStartAt(rest.endtime, rests) || rest.starttime
  const last = duties.findLast((duty) => isDriving(duty) && duty.starttime < until)
  return { starttime, endtime: Math.max(starttime, last?.endtime ?? 0) }
}

/** US: with more driving before and behind it than a shift allows, a rest is no part of a split. */
export const hasTooMuchDriving = (shift: Span, duties: DayRow[], { country, driving }: Limits) =>
  country === US_RULES && drivingIn(duties, shift.starttime, shift.endtime) > Math.max(11, driving) * HOUR

const overrunOf = (shift: Span, first: Span, earlier: Split[], limits: Limits) =>
  Math.max(0, lengthOf(shift) - splitTimeIn(shift, earlier, [first], limits) - limits.window)

/** What the window leaves out: the second rest of the last split, and the first of the next. They may be one rest. */
export function splitTimeIn(shift: Span, splits: Split[], firsts: Span[], limits: Limits): number {
  const isInside = (rest: Span) => covers(shift, rest)
  const longestFirstFrom = (time: number) =>
    Math.max(0, ...firsts.filter((first) => isInside(first) && first.starttime >= time).map(lengthOf))
  const both = splits
    .filter((split) => isInside(split.second) && pausesAgain(split, limits))
    .map(({ second }) => lengthOf(second) + longestFirstFrom(second.endtime))
  return Math.max(longestFirstFrom(shift.starttime), ...both)
}

/** Canada lets shorter splits begin a shift, but not interrupt it. */
const pausesAgain = ({ first, second }: Split, { isPausedByShortPart }: Limits) =>
  lengthOf(first) + lengthOf(second) >= 10 * HOUR && (second.isSleeper || isPausedByShortPart)
