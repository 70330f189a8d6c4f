import { HOUR, MINUTE } from '../core/units.ts'
import { DRIVING, type Duty } from '../records/elogRow.ts'
import type { hoursLeft } from '../records/hoursLeft.ts'

export type GaugeName = 'driving' | 'shift' | 'cycle' | 'untilBreak' | 'break' | 'shiftReset' | 'cycleReset'

export type Gauge = {
  name: GaugeName
  /** In ms; undefined before the rules have been applied. */
  left: number | undefined
  /** The whole scale, in ms; 0 where the rules have no such limit. */
  full: number
}

export type GaugeState = {
  hours: typeof hoursLeft
  isCanadian: boolean
  /** Of the 2020 rules: the break counts from driving, not from the clock. */
  hasNewRules: boolean
  duty: Duty
  /** The driver's cycle in ms, and the hours that restart it. */
  cycle: number
  restart: number
  /** Of the running break, in ms. */
  breakTaken: number
  now: number
}

const BREAK = 30 * MINUTE

/** What the six gauges show. */
export function gauges(state: GaugeState): Gauge[] {
  const { hours, isCanadian, cycle, restart } = state
  const own = isCanadian ? hours.canadian : hours.us
  const window = hours.us.maxDriveHours ?? hours.canadian.maxDriveHours ?? 14 * HOUR
  return [
    { name: 'driving', left: own.driveHoursRemaining, full: 11 * HOUR },
    { name: 'shift', left: own.shiftHoursRemaining, full: window },
    { name: 'cycle', left: own.cycleHoursRemaining, full: cycle },
    breakGauge(state),
    { name: 'shiftReset', left: untilReset(own.endShiftReset, 10 * HOUR, state), full: 10 * HOUR },
    { name: 'cycleReset', left: untilReset(own.endCycleReset, restart * HOUR, state), full: restart * HOUR },
  ]
}

function breakGauge({ hours, isCanadian, hasNewRules, duty, breakTaken, now }: GaugeState): Gauge {
  if (hours.takingBreak) return { name: 'break', left: Math.max(0, BREAK - breakTaken), full: BREAK }
  const full = (hasNewRules ? 8 : 14) * HOUR
  const isDue = !isCanadian && duty >= DRIVING && hours.nextBreak > 0
  const left = hasNewRules ? hours.nextBreak : hours.nextBreak - now
  return { name: 'untilBreak', left: isDue ? Math.max(0, left) : 0, full }
}

/** The rest that is missing for a new shift or cycle: all of it while the driver works. */
function untilReset(end: number | undefined, full: number, { duty, now }: GaugeState): number | undefined {
  if (duty >= DRIVING) return full
  return end === undefined ? undefined : Math.min(full, Math.max(0, end - now))
}

/** Which limit the driver meets first if the work goes on. */
export function nextLimit(all: Gauge[]): Gauge | undefined {
  const limits = all.filter(
    ({ name, left }) => left !== undefined && (name === 'untilBreak' ? left > 0 : isLimit(name)),
  )
  return limits.sort((a, b) => a.left! - b.left!)[0]
}

const isLimit = (name: GaugeName) => name === 'driving' || name === 'shift' || name === 'cycle'

/** Steps of the warning. */
const UNITS: Partial<Record<GaugeName, number>> = {
  driving: HOUR,
  shift: HOUR,
  cycle: HOUR,
  untilBreak: HOUR,
  break: MINUTE,
}

/** The last hour, and the one before it. A rest that ends soon is no warning, and neither is a break that isn't due. */
export function urgency({ name, left = 0 }: Gauge): 'last' | 'low' | 'fine' {
  const unit = UNITS[name]
  if (!unit || (name === 'untilBreak' && left === 0)) return 'fine'
  return left <= unit ? 'last' : left <= 2 * unit ? 'low' : 'fine'
}
