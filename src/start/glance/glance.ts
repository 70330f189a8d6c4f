// While the log opens, the driver already sees his duty and his hours left. The last run of the app has worked them
// out. The rules judged the log as if the present duty went on, in steps: a step ends with the minute in which more
// changes than the numbers.

import { build } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, setToMidnightTz } from '../../core/time/clock.ts'
import { beginText } from '../../core/time/dateTexts.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { evaluate } from '../../hos/evaluate.ts'
import {
  breakLength,
  comingNext,
  type Gauge,
  type GaugeState,
  gauges,
  hasGauges,
  urgency,
} from '../../hos/gauges/gauges.ts'
import type { Basis } from '../../hos/violations.ts'
import type { MoveType } from '../../records/log/duty.ts'
import { DRIVING, type Duty, type ElogRow } from '../../records/log/elogRow.ts'
import { LONGEST_ABSENCE } from '../../records/log/hisWord.ts'
import { unknownHours } from '../../records/log/hoursLeft.ts'

/** What the home page shows now, and what its hours are worked out from. */
export type Glance = {
  notedAt: number
  /** When the app was last known to run. The next start reckons the driver's absence from then. */
  lastAwake: number
  duty: Duty
  moveType: MoveType
  language: string
  isNight: boolean
  driver: string
  truck: string
  document: string
  /** When and where the duty began. */
  since: number
  place: string
  /** Undefined where the hours depend on the way that the truck has gone, as with a radius. */
  log?: Basis
  limits: Pick<GaugeState, 'isCanadian' | 'cycle' | 'restart'> & { takingBreak: boolean }
}

export type Sight = Omit<Glance, 'notedAt' | 'lastAwake' | 'log' | 'limits'> & {
  begin: string
  /** Undefined where only the log itself can tell them. */
  hours?: Gauge[]
}

/** What a start shows if it falls between two minutes. */
export type Step = Sight & { from: number; until: number }

function sightAt(now: number, glance: Glance): Sight {
  const { notedAt: _, lastAwake: __, log: ___, limits: ____, ...shown } = glance
  return { ...shown, begin: beginText(glance.since, now), hours: hoursAt(now, glance) }
}

function hoursAt(now: number, { log, limits, duty }: Glance): Gauge[] | undefined {
  if (!hasGauges(build) || !log || log.rules.isExempt) return undefined
  const today = setToMidnightTz(now)
  const { rows, track, rules } = log
  const judged = evaluate(today, broughtUpTo(now, duty, rows), track, rules, now)?.today
  if (!judged) return undefined
  const us = { ...unknownHours(), ...judged.us }
  const canadian = { ...unknownHours(), ...judged.canadian }
  return gauges({
    ...limits,
    hours: { us, canadian, takingBreak: limits.takingBreak },
    hasNewRules: now > rules.newRulesFrom,
    untilBreak: judged.untilBreak,
    duty,
    breakTaken: breakLength(limits.isCanadian ? canadian : us, now),
    now,
  })
}

/** Completes the log up to `now` with the present duty. Over midnight that goes on in a new row. */
function broughtUpTo(now: number, duty: Duty, rows: ElogRow[]): ElogRow[] {
  const today = setToMidnightTz(now)
  const endtime = roundLastMin(now) + MINUTE
  const last = rows.findLast(tellsTime)
  if (last && last.logdate < today) {
    const row = newRow({ status: duty, starttime: today, endtime }) as ElogRow
    return [...broughtUpTo(today - MINUTE, duty, rows), row]
  }
  if (!last || last.status === duty) return rows.map((row) => (row === last ? { ...row, endtime } : row))
  if (last.endtime >= endtime) return rows
  return [...rows, newRow({ status: duty, starttime: last.endtime, endtime }) as ElogRow]
}

/**
 * All steps, one after the other. A rest may last until the end of tomorrow. Work lasts only as long as a driver can be
 * away and still be taken to work on. Yields undefined between two judgements, so that taps can come between them.
 */
export function* stepsOf(glance: Glance): Generator<Step | undefined> {
  const { notedAt, lastAwake, duty } = glance
  const end = duty >= DRIVING ? lastAwake + LONGEST_ABSENCE : dayDelta(setToMidnightTz(notedAt), 2)
  for (let from = notedAt; from < end; ) {
    const sight = sightAt(from, glance)
    const until = yield* endOfStep(sight, from, end, glance)
    const last = sightAt(until - MINUTE, glance)
    const hours = sight.hours?.map((gauge, index) => {
      const runs = gauge.left !== last.hours?.[index].left
      return runs ? { ...gauge, ends: roundLastMin(from) + gauge.left! } : gauge
    })
    yield { ...sight, hours, from, until }
    from = until
  }
}

/** Finds the first minute in which more changes than the numbers. */
function* endOfStep(first: Sight, from: number, end: number, glance: Glance): Generator<undefined, number> {
  const begin = roundLastMin(from)
  const goesOn = (minutes: number) =>
    isLike(first, sightAt(begin + minutes * MINUTE, glance), minutes * MINUTE)
  let [held, other] = [0, Math.ceil((end - begin) / MINUTE)]
  if (goesOn(other - 1)) return end
  while (other - held > 1) {
    yield
    const middle = (held + other) >> 1
    if (goesOn(middle)) held = middle
    else other = middle
  }
  return begin + other * MINUTE
}

function isLike(sight: Sight, later: Sight, passed: number): boolean {
  const runsOn = ({ left }: Gauge, index: number) => {
    const then = later.hours![index].left
    return then === left || then === left! - passed
  }
  return formOf(sight) === formOf(later) && (sight.hours?.every(runsOn) ?? true)
}

const formOf = ({ begin, duty, hours }: Sight) =>
  JSON.stringify([
    begin,
    hours && comingNext(hours, duty)?.name,
    hours?.map((gauge) => [gauge.name, gauge.full, gauge.left && 1, urgency(gauge)]),
  ])
