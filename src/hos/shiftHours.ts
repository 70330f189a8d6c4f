/*
 * Works out how much driving and how much of the window the running shift has left, and when shift
 * and cycle would reset if the driver stopped working. The full limits serve as defaults, and
 * hoursOfShift and the resets are laid over them. Results are in ms; of the limits, the window is
 * in ms already, while driving, rest and restart are in hours.
 */
import { CANADIAN_RULES, US_RULES } from '../core/cycles.ts'
import { HOUR } from '../core/units.ts'
import { drivingWithinWork } from './canadianDay.ts'
import { drivingIn, isWork } from './duties.ts'
import type { Pass } from './judge.ts'
import type { Limits } from './limits.ts'
import type { LogDay } from './logDay.ts'
import { isExemptThroughout } from './rules.ts'
import { pauseIn, type Shifts } from './shift.ts'
import { shortHaulRadius } from './shortHaulRadius.ts'

/** What is left of today's shift, and when a driver who stops working now may begin anew. */
export function shiftHours(log: LogDay, { limits, shifts }: Pass) {
  const { now, rules } = log
  const whole = {
    maxDriveHours: limits.window,
    shiftHoursRemaining: limits.window,
    driveHoursRemaining: limits.driving * HOUR,
  }
  if (isLifted(log, limits)) return { ...whole, ...resetsFrom(now, limits) }

  // Rest since the last work already counts towards the resets: with a rest of 10 hours, work
  // until 18:00 gives 4:00. Without any work in the log both are -1.
  const worked = log.duties.findLast(isWork)
  const resets = worked ? resetsFrom(worked.endtime, limits) : { endShiftReset: -1, endCycleReset: -1 }
  const hours = { ...whole, ...hoursOfShift(log, limits, shifts), ...resets }
  // Within the short-haul radius the cycle reset counts from now instead of from the last work.
  const isInRadius = rules.shortHaul100 && !shortHaulRadius(log.day, log.marks, rules).isOutside
  return isInRadius ? { ...hours, endCycleReset: resetsFrom(now, limits).endCycleReset } : hours
}

/** By an agriculture exemption, for now or for good. */
export const isLifted = ({ rules }: LogDay, { country }: Limits) =>
  isExemptThroughout(rules) || (country === US_RULES && rules.now.agExempt)

const resetsFrom = (time: number, { rest, restart }: Limits) => ({
  endShiftReset: time + rest * HOUR,
  endCycleReset: time + restart * HOUR,
})

function hoursOfShift(log: LogDay, limits: Limits, shifts: Shifts) {
  // The rests are sorted by their ends, and shiftsOf never leaves them empty. A full rest that
  // still runs ends with the last duty, so the shift has no length and the limits are whole.
  const shift = { starttime: shifts.rests.at(-1)!.endtime, endtime: log.duties.at(-1)!.endtime }
  const elapsed = shift.endtime - shift.starttime - pauseIn(shift, log, limits, shifts)
  const shiftHoursRemaining = within(limits.window, limits.window - elapsed)
  const driving = limits.driving * HOUR - drivingIn(log.duties, shift.starttime)
  const hasWorkLimits = limits.country === CANADIAN_RULES && !limits.cycle?.isProvincial
  const allowed = hasWorkLimits ? Math.min(driving, drivingWithinWork(log, shift.starttime)) : driving
  // Driving can't outlast the window: with 5 hours of driving but 3 of the window left, 3 remain.
  return { shiftHoursRemaining, driveHoursRemaining: within(shiftHoursRemaining, allowed) }
}

const within = (most: number, time: number) => Math.max(0, Math.min(most, time))
