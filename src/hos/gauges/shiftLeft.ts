import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { isWork } from '../duties.ts'
import { shortHaulRadius } from '../exemptions/shortHaulRadius.ts'
import { untilDayIsUsedUp } from '../limits/canadianDay.ts'
import { untilDayOff } from '../limits/fourteenDays.ts'
import type { Pass } from '../limits/pass.ts'
import { leftOf } from '../limits/shiftWindow.ts'
import type { LogDay } from '../logDay.ts'
import type { Limits } from '../rules/allowances.ts'
import { hasNoLimits } from '../rules/rules.ts'

/** The hours left of the present shift, and when the next shift and cycle may begin if the driver stops working now. */
export function shiftHours(log: LogDay, pass: Pass) {
  const { limits } = pass
  const { now, rules } = log
  const whole = {
    maxDriveHours: limits.window,
    drivingLimit: limits.driving * HOUR,
    shiftRest: limits.rest * HOUR,
    shiftHoursRemaining: limits.window,
    driveHoursRemaining: limits.driving * HOUR,
  }
  if (isLifted(log, limits)) return { ...whole, ...resetsFrom(now, limits) }

  const worked = log.duties.findLast(isWork)
  const resets = worked ? resetsFrom(worked.endtime, limits) : { endShiftReset: -1, endCycleReset: -1 }
  const hours = { ...whole, ...hoursOfShift(log, pass), ...resets }
  const isInRadius = rules.shortHaul100 && !shortHaulRadius(log.day, log.marks, rules).isOutside
  return isInRadius ? { ...hours, endCycleReset: resetsFrom(now, limits).endCycleReset } : hours
}

/** Whether no limit counts now: the driver is exempt from the rules, or his truck is near an agriculture source. */
export const isLifted = ({ rules }: LogDay, { country }: Limits) =>
  hasNoLimits(rules) || (country === US_RULES && rules.now.agExempt)

const resetsFrom = (time: number, { rest, restart }: Limits) => ({
  endShiftReset: time + rest * HOUR,
  endCycleReset: time + restart * HOUR,
})

/** Counts as the search for violations does. With 0 left, the next minute of driving is a violation. */
function hoursOfShift(log: LogDay, pass: Pass) {
  const { limits, shifts } = pass
  const { endtime } = log.duties.at(-1)!
  const { window, driving, onDuty } = leftOf(shifts.all.at(-1)!, endtime, log.duties, limits)
  const shiftHoursRemaining = within(limits.window, window)
  const allowed = Math.min(driving, onDuty, federalDriving(log, pass))
  return { shiftHoursRemaining, driveHoursRemaining: within(shiftHoursRemaining, allowed) }
}

/** The driving that Canada's federal rules still allow. They also limit the calendar day, and ask for a day off in 14. */
function federalDriving(log: LogDay, { limits, exempt }: Pass): number {
  const isExempt = exempt.days.length > 0 || log.rules.shortHaul100
  if (limits.country !== CANADIAN_RULES || limits.cycle?.isProvincial || isExempt)
    return Number.POSITIVE_INFINITY
  return Math.min(untilDayOff(log), untilDayIsUsedUp(log))
}

const within = (most: number, time: number) => Math.max(0, Math.min(most, time))
