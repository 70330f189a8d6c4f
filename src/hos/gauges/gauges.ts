import type { buildOf } from '../../core/build.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { roundLastMin, roundNextXMin } from '../../core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY } from '../../records/log/elogRow.ts'
import type { HoursLeft, hoursLeft } from '../../records/log/hoursLeft.ts'

export type GaugeName = 'driving' | 'shift' | 'cycle' | 'untilBreak' | 'break' | 'shiftReset' | 'cycleReset'

export type Gauge = {
  name: GaugeName
  /** In ms; undefined where the rules know no such limit, or haven't been applied yet. */
  left: number | undefined
  /** The whole scale, in ms. */
  full: number
  /** When nothing is left, where that hangs on the clock alone. Only a picture that no rules judge again tells it. */
  ends?: number
}

export type GaugeState = {
  hours: Pick<typeof hoursLeft, 'us' | 'canadian' | 'takingBreak'>
  isCanadian: boolean
  /** Of the 2020 rules: the break counts from driving, not from the clock. */
  hasNewRules: boolean
  /** Until the 30-minute break is due; undefined where none is needed. */
  untilBreak: number | undefined
  duty: Duty
  /** The driver's cycle in ms, and the hours that restart it; 0 without one. */
  cycle: number
  restart: number
  /** Of the running break, in ms. */
  breakTaken: number
  now: number
}

/** Whether this edition's home page shows them. */
export const hasGauges = ({
  liteVer,
  server40,
  brisoleld,
  halveld,
  drav,
  vexaeld,
}: ReturnType<typeof buildOf>) =>
  Boolean(liteVer || server40 || brisoleld || halveld || drav || vexaeld === 2)

/** What the six gauges show. */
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

const BREAK = 30 * MINUTE

/** Of the running break in ms, by whole minutes of the clock. */
export const breakLength = ({ startBreak }: Pick<HoursLeft, 'startBreak'>, now: number) =>
  startBreak ? Math.max(0, roundLastMin(now) - startBreak) : 0

/** A break ends with the rest, also where the truck has ended it. Until today is judged, nobody knows how long it has run. */
function breakGauge(own: HoursLeft, { hours, hasNewRules, untilBreak, breakTaken, duty }: GaugeState): Gauge {
  if (hours.takingBreak && duty === OFF_DUTY) {
    const left = own.driveHoursRemaining === undefined ? undefined : Math.max(0, BREAK - breakTaken)
    return { name: 'break', left, full: BREAK }
  }
  return { name: 'untilBreak', left: untilBreak, full: (hasNewRules ? 8 : 14) * HOUR }
}

/** The rest that is missing for a new shift or cycle: all of it while the driver works. 0 only when it is over. */
function untilReset(end: number | undefined, full: number, { duty, now }: GaugeState): number | undefined {
  if (!full || end === undefined) return undefined
  return duty >= DRIVING ? full : Math.min(full, roundNextXMin(Math.max(0, end - now), 1))
}

/** Of two that end together, the one that also ends the other comes first. */
const LIMITS: GaugeName[] = ['cycle', 'shift', 'driving', 'untilBreak']

/**
 * The limit that the driver meets first if the work goes on. For who must rest, the end of that rest. While yesterday's log lacks
 * something, only the cycle is known, and another limit may come first.
 */
export function comingNext(all: Gauge[], duty: Duty): Gauge | undefined {
  const isAtWork = duty >= DRIVING
  const gaugeOf = (name: GaugeName) => all.find((gauge) => gauge.name === name && gauge.left !== undefined)
  const limits = LIMITS.filter((name) => isAtWork || name !== 'untilBreak').flatMap(
    (name) => gaugeOf(name) ?? [],
  )
  if (!gaugeOf('driving')) return undefined
  const [first] = limits.sort((a, b) => a.left! - b.left!)
  if (isAtWork) return first
  if (gaugeOf('break')?.left) return gaugeOf('break')
  if (first?.left !== 0) return first
  // In Canada the day's hours can be used up behind a whole rest.
  const rest = gaugeOf(first.name === 'cycle' ? 'cycleReset' : 'shiftReset')
  return rest?.left ? rest : first
}

/** The last hour, and the one before it. A rest that ends soon is no warning. */
export function urgency({ name, left }: Gauge): 'last' | 'low' | 'fine' {
  if (left === undefined || !LIMITS.includes(name)) return 'fine'
  return left <= HOUR ? 'last' : left <= 2 * HOUR ? 'low' : 'fine'
}
