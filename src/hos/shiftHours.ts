import { HOUR } from '../core/units.ts'
import { US_RULES } from '../elog/cycleCountry.ts'
import type { DayRow } from '../elog/dayRows.ts'
import { OFF_DUTY } from '../records/elogRow.ts'
import { drivingWithinWork } from './canadianDay.ts'
import { drivingIn, isWork, runsOf } from './duties.ts'
import type { Limits } from './limits.ts'
import type { LogDay } from './logDay.ts'
import type { Pass } from './pass.ts'
import { isExemptThroughout } from './rules.ts'
import { pauseIn, type Shifts } from './shift.ts'
import { shortHaulRadius } from './shortHaulRadius.ts'

/** What is left of today's shift, and when a driver who stops working now may begin anew. */
export function shiftHours(log: LogDay, { limits, shifts }: Pass) {
  const { now, rules } = log
  const maxDriveHours = limits.window
  const whole = {
    maxDriveHours,
    shiftHoursRemaining: limits.window,
    driveHoursRemaining: limits.driving * HOUR,
  }
  if (isLifted(log, limits)) return { ...whole, ...resetsFrom(now, limits), startBreak: 0 }

  const worked = log.duties.findLast(isWork)
  const resets = worked ? resetsFrom(worked.endtime, limits) : { endShiftReset: -1, endCycleReset: -1 }
  const hours = { maxDriveHours, ...hoursOfShift(log, limits, shifts), ...resets }
  const isInRadius = rules.shortHaul100 && !shortHaulRadius(log.day, log.marks, rules).isOutside
  if (isInRadius) return { ...hours, endCycleReset: resetsFrom(now, limits).endCycleReset, startBreak: 0 }
  return { ...hours, startBreak: breakStart(log.duties) }
}

/** By an agriculture exemption, for now or for good. */
export const isLifted = ({ rules }: LogDay, { country }: Limits) =>
  isExemptThroughout(rules) || (country === US_RULES && rules.now.agExempt)

const resetsFrom = (time: number, { rest, restart }: Limits) => ({
  endShiftReset: time + rest * HOUR,
  endCycleReset: time + restart * HOUR,
})

function hoursOfShift(log: LogDay, limits: Limits, shifts: Shifts) {
  const shift = { starttime: shifts.rests.at(-1)!.endtime, endtime: log.duties.at(-1)!.endtime }
  const elapsed = shift.endtime - shift.starttime - pauseIn(shift, log, limits, shifts)
  const shiftHoursRemaining = within(limits.window, limits.window - elapsed)
  const driving = limits.driving * HOUR - drivingIn(log.duties, shift.starttime)
  const allowed =
    limits.country === US_RULES ? driving : Math.min(driving, drivingWithinWork(log, shift.starttime))
  return { shiftHoursRemaining, driveHoursRemaining: within(shiftHoursRemaining, allowed) }
}

const within = (most: number, time: number) => Math.max(0, Math.min(most, time))

/** A break over midnight is one break. */
function breakStart(duties: DayRow[]): number {
  const run = runsOf(duties, ({ status }) => status === OFF_DUTY).at(-1)
  return run?.at(-1) === duties.at(-1) ? (run?.[0].starttime ?? 0) : 0
}
