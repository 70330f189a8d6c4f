import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/units.ts'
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

/** What a part may be, and what both last together. */
const SPLITS = {
  [US_RULES]: { isPart: isRest, whole: 10 * HOUR },
  [CANADIAN_RULES]: { isPart: isSleep, whole: 8 * HOUR },
} satisfies Record<RuleCountry, object>

export const splitRests = (duties: DayRow[], { country, sleeper }: Limits): SplitRest[] =>
  runsOf(duties, SPLITS[country].isPart)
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

/** Each rest with the one before it that serves the driver best: the latest that keeps the window, else the longest. */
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
    const first = firsts.findLast((rest) => keepsWindow(around(rest), rest, limits)) ?? longest(firsts)
    if (first) splits.push({ first, second })
  }
  return splits
}

const areWhole = (first: SplitRest, second: SplitRest, { country, window }: Limits) =>
  first.endtime <= second.starttime &&
  second.starttime <= first.endtime + window &&
  lengthOf(first) + lengthOf(second) >= SPLITS[country].whole &&
  (first.isSleeper || second.isSleeper)

/** The shift in which a rest lies, up to its last driving before a time: what comes behind that breaks no limit. */
export function shiftAround(rest: Span, until: number, duties: DayRow[], rests: Rests): Span {
  const starttime = shiftStartAt(rest.endtime, rests) || rest.starttime
  const last = duties.findLast((duty) => isDriving(duty) && duty.starttime < until)
  return { starttime, endtime: Math.max(starttime, last?.endtime ?? 0) }
}

/** US: with more driving before and behind it than a shift allows, a rest is no part of a split. */
export const hasTooMuchDriving = (shift: Span, duties: DayRow[], { country, driving }: Limits) =>
  country === US_RULES && drivingIn(duties, shift.starttime, shift.endtime) > Math.max(11, driving) * HOUR

const keepsWindow = (shift: Span, rest: Span, { window }: Limits) =>
  lengthOf(shift) - (covers(shift, rest) ? lengthOf(rest) : 0) <= window

const longest = (rests: SplitRest[]) => rests.toSorted((a, b) => lengthOf(a) - lengthOf(b)).at(-1)
