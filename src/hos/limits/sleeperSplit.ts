import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { byStart, type DayRow, type Span } from '../../elog/rows/dayRows.ts'
import { isRest, isSleep, lengthOf, runsOf, spanOf, totalOf } from '../duties.ts'
import type { Limits } from '../rules/allowances.ts'
import { leftOf, type Shift, windowEnd } from './shiftWindow.ts'

// A split: two shorter rests stand for a full one, as 7 hours asleep, 5 of driving and 3 off duty. Once the second rest
// is over, the shift counts from the end of the first. The law leaves it to the driver which of his rests are such a
// pair. So each way to read his log is followed, and the best one for him counts.

/** A rest that can be one part of a split. */
export type SplitRest = Span & {
  /** Long enough in the sleeper berth to be the longer part. */
  isSleeper: boolean
  /** A co-driver was there, who could drive meanwhile. */
  isBesideDriver: boolean
}

const SHORTEST = 2 * HOUR

/** Canada: for a team of drivers, two rests of this length stand for a full one. */
export const TEAM_REST = 4 * HOUR

/** In the US any rest can be part of a split, in Canada only sleep. */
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
  /** `part` is a first rest, and its second one is yet to come. */
  isOpen: boolean
  /** The driving that is unlawful by this reading, in ms. */
  excess: number
}

/**
 * `duties` go from a full rest to the end of the next one. `driving` is what these rules judge of them. `mayWait` tells
 * whether a first rest may get its second one later.
 */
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

/**
 * A rest can be read in three ways: as time of the shift, as the first rest of a split, or as the second one. The
 * second one can be the first of the next split, too.
 */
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
  // US: a rest is no part of a split if the driving before and behind it is more than a shift allows.
  return reading.isOpen ? [] : [{ ...reading, excess, part: undefined }]
}

/** Drops readings with more unlawful driving than the best closed one, and those that another one with the same part beats. */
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
