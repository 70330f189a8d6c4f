import type { buildOf } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { roundLastMin, roundNextXMin } from '../../core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY } from '../../records/log/elogRow.ts'
import type { HoursLeft, hoursLeft } from '../../records/log/hoursLeft.ts'
import { REST_BREAK } from '../limits/restBreak.ts'

export type GaugeName = 'driving' | 'shift' | 'cycle' | 'untilBreak' | 'break' | 'shiftReset' | 'cycleReset'

export type Gauge = {
  name: GaugeName
  /** In ms; undefined where the rules know no such limit, or haven't been applied yet. */
  left: number | undefined
  /** The whole scale, in ms. */
  full: number
  /**
   * The time at which nothing is left, where only the clock decides that. Only the hours that `start/glance/` shows
   * while the log opens have it: no rules are applied then.
   */
  ends?: number
}

export type GaugeState = {
  hours: Pick<typeof hoursLeft, 'us' | 'canadian' | 'takingBreak'>
  isCanadian: boolean
  /** By the US rules of 2020 the break is due after 8 hours of driving; before them, 8 hours after the last break. */
  hasNewRules: boolean
  /** In ms, until the 30-minute break is due; undefined where none is needed. */
  untilBreak: number | undefined
  duty: Duty
  /** The driver's cycle in ms, and the hours that restart it; 0 without one. */
  cycle: number
  restart: number
  /** The length of the running break, in ms. */
  breakTaken: number
  now: number
}

const WITH_GAUGES = ['liteVer', 'server40', 'brisoleld', 'halveld', 'drav'] as const

/** Whether this edition's home page shows them. */
export const hasGauges = (edition: ReturnType<typeof buildOf>) =>
  edition.vexaeld === 2 || WITH_GAUGES.some((flag) => edition[flag] === 1)

export function gauges(state: GaugeState): Gauge[] {
  const { hours, isCanadian, cycle, restart } = state
  const own = isCanadian ? hours.canadian : hours.us
  const shiftRest = own.shiftRest ?? 10 * HOUR
  return [
    { name: 'driving', left: own.driveHoursRemaining, full: own.drivingLimit ?? 11 * HOUR },
    { name: 'shift', left: own.shiftHoursRemaining, full: own.maxDriveHours ?? 14 * HOUR },
    { name: 'cycle', left: cycle ? own.cycleHoursRemaining : undefined, full: cycle },
    breakGauge(own, state),
    { name: 'shiftReset', left: untilReset(own.endShiftReset, shiftRest, state), full: shiftRest },
    { name: 'cycleReset', left: untilReset(own.endCycleReset, restart * HOUR, state), full: restart * HOUR },
  ]
}

/** The length of the running break in ms, counted in whole minutes of the clock; 0 without a break. */
export const breakLength = ({ startBreak }: Pick<HoursLeft, 'startBreak'>, now: number) =>
  startBreak ? Math.max(0, roundLastMin(now) - startBreak) : 0

/** The running break, or the time until the next one is due. Driving off ends it, too. Until today is judged, its length isn't known. */
function breakGauge(own: HoursLeft, { hours, hasNewRules, untilBreak, breakTaken, duty }: GaugeState): Gauge {
  if (hours.takingBreak && duty === OFF_DUTY) {
    const left = own.driveHoursRemaining === undefined ? undefined : Math.max(0, REST_BREAK - breakTaken)
    return { name: 'break', left, full: REST_BREAK }
  }
  return { name: 'untilBreak', left: untilBreak, full: (hasNewRules ? 8 : 14) * HOUR }
}

/** The rest that a new shift or cycle still needs; all of it while the driver works. Rounded up to a minute: 0 means that it is over. */
function untilReset(end: number | undefined, full: number, { duty, now }: GaugeState): number | undefined {
  if (!full || end === undefined) return undefined
  return duty >= DRIVING ? full : Math.min(full, roundNextXMin(Math.max(0, end - now), 1))
}

/** If two limits end at the same time, the first in this list is shown. A cycle that is used up ends the shift, too. */
const LIMITS: GaugeName[] = ['cycle', 'shift', 'driving', 'untilBreak']

/**
 * The limit that the driver meets first if he works on. If he must rest, the rest that he still needs. Undefined while
 * yesterday's log has a hole: then only the cycle is known, and another limit may come first.
 */
export function comingNext(all: Gauge[], duty: Duty): Gauge | undefined {
  const gaugeOf = (name: GaugeName) => all.find((gauge) => gauge.name === name && gauge.left !== undefined)
  const firstOf = (limits: GaugeName[]) =>
    limits.flatMap((name) => gaugeOf(name) ?? []).sort((a, b) => a.left! - b.left!)[0]
  if (!gaugeOf('driving')) return undefined
  if (duty >= DRIVING) return firstOf(LIMITS)

  const first = firstOf(LIMITS.filter((name) => name !== 'untilBreak'))
  const reset = first.name === 'cycle' ? 'cycleReset' : 'shiftReset'
  const rests: GaugeName[] = first.left === 0 ? ['break', reset] : ['break']
  // In Canada a driver can have used up the hours of the calendar day, although he has rested long enough for a new shift.
  return rests.map(gaugeOf).find((rest) => rest?.left) ?? first
}

/** "last" in the last hour of a limit, "low" in the hour before it. The end of a rest is no reason to warn. */
export function urgency({ name, left }: Gauge): 'last' | 'low' | 'fine' {
  if (left === undefined || !LIMITS.includes(name)) return 'fine'
  return left <= HOUR ? 'last' : left <= 2 * HOUR ? 'low' : 'fine'
}
