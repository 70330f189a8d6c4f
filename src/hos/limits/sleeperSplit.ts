import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { byStart, type DayRow, type Span } from '../../elog/rows/dayRows.ts'
import { isRest, isSleep, lengthOf, runsOf, spanOf, totalOf } from '../duties.ts'
import type { Limits } from '../rules/allowances.ts'
import { leftOf, type Shift, windowEnd } from './shiftWindow.ts'

// Two shorter rests can make up for a full one: once the second is over, the shift counts from the end of the first. Which
// rests are such a split the law leaves to the driver. So each way to read his log is followed, and his best one counts.

/** A rest that can be one part of a split. */
export type SplitRest = Span & {
  /** Long enough in the sleeper berth to be the longer part. */
  isSleeper: boolean
  /** Somebody else could drive meanwhile. */
  isBesideDriver: boolean
}

const SHORTEST = 2 * HOUR

/** Canada: two rests of this length each are whole for a team of drivers. */
export const TEAM_REST = 4 * HOUR

/** What a part may be. */
const PARTS = { [US_RULES]: isRest, [CANADIAN_RULES]: isSleep } satisfies Record<RuleCountry, unknown>

export const splitRests = (duties: DayRow[], { country, sleeper, teamDays }: Limits): SplitRest[] =>
  runsOf(duties, PARTS[country])
    .map((run) => ({
      ...spanOf(run),
      isSleeper: runsOf(run, isSleep).some((sleep) => totalOf(sleep) >= sleeper * HOUR),
      isBesideDriver: run.some(({ logdate }) => teamDays.includes(logdate)),
    }))
    .filter((rest) => lengthOf(rest) >= SHORTEST)

export type Reading = {
  shifts: Shift[]
  /** The latest part of a split. */
  part?: SplitRest
  /** That part is a first one, and its second is yet to come. */
  isOpen: boolean
  /** How much driving is unlawful by this reading. */
  excess: number
}

/** Of the duties from a full rest to the end of the next, with the driving that these rules judge. `mayWait` says which part may get its second later. */
export function bestReading(
  duties: DayRow[],
  driving: DayRow[],
  shift: Shift,
  limits: Limits,
  mayWait: (part: SplitRest) => boolean,
): Reading {
  let readings: Reading[] = [{ shifts: [shift], isOpen: false, excess: 0 }]
  for (const span of [...splitRests(duties, limits), ...driving].sort(byStart)) {
    const next = readings.flatMap((reading) =>
      'isSleeper' in span ? withRest(reading, span, limits) : withDriving(reading, span, duties, limits),
    )
    readings = promising(next, limits)
  }

  const now = duties.at(-1)?.endtime ?? shift.starttime
  const left = ({ shifts }: Reading) => leastOf(leftOf(shifts.at(-1)!, now, duties, limits))
  return readings
    .filter(({ isOpen, part }) => !isOpen || mayWait(part!))
    .sort((a, b) => a.excess - b.excess || left(b) - left(a))[0]
}

const leastOf = (left: ReturnType<typeof leftOf>) => Math.min(...Object.values(left))

/** A rest counts as time of the shift, or as the second part of a split, or as the first of the next. */
function withRest(reading: Reading, rest: SplitRest, limits: Limits): Reading[] {
  const { shifts, part, isOpen } = reading
  const shift = shifts.at(-1)!
  const isLeftOut = rest.isSleeper || limits.isPausedByShortPart
  const leftOut = isLeftOut ? [...shift.leftOut, rest].sort(byStart) : shift.leftOut
  const readings = [reading]
  if (!isOpen)
    readings.push({
      ...reading,
      shifts: [...shifts.slice(0, -1), { ...shift, leftOut }],
      part: rest,
      isOpen: true,
    })
  if (part && areWhole(part, rest, limits)) {
    const next = { starttime: part.endtime, countsFrom: rest.endtime, leftOut }
    readings.push({ ...reading, shifts: [...shifts, next], part: rest, isOpen: false })
  }
  return readings
}

const areWhole = (first: SplitRest, second: SplitRest, { country, split }: Limits) =>
  (totalOf([first, second]) >= split * HOUR && (first.isSleeper || second.isSleeper)) ||
  (country === CANADIAN_RULES && isTeamRest(first) && isTeamRest(second))

const isTeamRest = (rest: SplitRest) => rest.isBesideDriver && lengthOf(rest) >= TEAM_REST

function withDriving(reading: Reading, driving: DayRow, duties: DayRow[], limits: Limits): Reading[] {
  const left = leftOf(reading.shifts.at(-1)!, driving.endtime, duties, limits)
  const beyond = Math.max(0, -leastOf(left))
  const excess = reading.excess + Math.min(lengthOf(driving), beyond)
  if (limits.country === CANADIAN_RULES || left.driving >= 0) return [{ ...reading, excess }]
  // US: with more driving before and behind it than a shift allows, a rest is no part of a split.
  return reading.isOpen ? [] : [{ ...reading, excess, part: undefined }]
}

/** Without those that can't win: what is worse than the best closed reading, or than another one with the same part. */
function promising(readings: Reading[], limits: Limits): Reading[] {
  const since = ({ shifts }: Reading) => shifts.at(-1)!.starttime
  const until = ({ shifts }: Reading) => windowEnd(shifts.at(-1)!, Number.POSITIVE_INFINITY, limits)
  const least = Math.min(...readings.filter(({ isOpen }) => !isOpen).map(({ excess }) => excess))
  const ranked = readings
    .filter(({ excess }) => excess <= least)
    .sort((a, b) => until(b) - until(a) || since(b) - since(a) || a.excess - b.excess)
  const best: Reading[] = []
  for (const reading of ranked) {
    const { part, isOpen, excess } = reading
    const isBeaten = best.some(
      (other) =>
        other.part === part &&
        other.isOpen === isOpen &&
        other.excess <= excess &&
        since(other) >= since(reading),
    )
    if (!isBeaten) best.push(reading)
  }
  return best
}
