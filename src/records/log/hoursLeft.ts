// What the rules still allow today. Written by hos/; whether the driver takes his break, by recording/.
import type { RuleCountry } from '../../core/cycles.ts'
import { record } from '../../core/record.ts'

/** By one country's rules; undefined while today can't be judged. Durations in ms. */
export type HoursLeft = {
  driveHoursRemaining: number | undefined
  shiftHoursRemaining: number | undefined
  cycleHoursRemaining: number | undefined
  /** Off duty, until a new shift may begin. */
  shiftRest: number | undefined
  /** When a shift and a cycle begin anew; -1 without any work. */
  endShiftReset: number | undefined
  endCycleReset: number | undefined
  /** Of the running break; 0 without one. */
  startBreak: number
  /** The length of the shift's window, which is no limit of driving, and that limit. */
  maxDriveHours: number | undefined
  drivingLimit: number | undefined
  /** Hours on duty of each past day of the cycle, oldest first, their sum, and what is left of it. */
  cycleHoursRemainingPastDays: { logDate: number; totalOnDuty: number }[]
  cycleTotalUsed: number
  cycleLeftToday: number
  /** 0 while unknown. */
  lastCycleReset: number
}

export const unknownHours = (): HoursLeft => ({
  driveHoursRemaining: undefined,
  shiftHoursRemaining: undefined,
  cycleHoursRemaining: undefined,
  shiftRest: undefined,
  endShiftReset: undefined,
  endCycleReset: undefined,
  startBreak: 0,
  maxDriveHours: undefined,
  drivingLimit: undefined,
  cycleHoursRemainingPastDays: [],
  cycleTotalUsed: 0,
  cycleLeftToday: 0,
  lastCycleReset: 0,
})

export const hoursLeft = record(() => ({
  us: unknownHours(),
  canadian: unknownHours(),
  /** Whose rules hold now; undefined before today has been judged. */
  ruleCountry: undefined as RuleCountry | undefined,
  /** Driving time before the next 30-minute break; under the older rules when it is due. 0 without one. */
  nextBreak: Date.now(),
  takingBreak: false,
  startOfCycle: 0,
  /** The first past day of today's cycle whose duties leave a hole; 0 without one. */
  missingDutyDate: 0,
  /** Canada: no 24 hours off duty in the last 14 days. */
  forteenDayViolation: false,
  /** A rest of a split that waits for its second part: its end, its length, and the driving left between the two. */
  resetSleep: 0,
  waitingOnSplit: 0,
  splitDrivingHoursRemaining: 0,
}))

export const areHoursKnown = () =>
  [hoursLeft.us, hoursLeft.canadian].some((hours) => hours.driveHoursRemaining !== undefined)
