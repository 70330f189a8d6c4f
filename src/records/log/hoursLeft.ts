// How long the driver may still drive and work by the rules. Written by hos/; `takingBreak` by recording/.
import type { RuleCountry } from '../../core/cycles.ts'
import { record } from '../../core/record.ts'

/** By one country's rules; undefined while today can't be judged. Durations in ms. */
export type HoursLeft = {
  driveHoursRemaining: number | undefined
  shiftHoursRemaining: number | undefined
  cycleHoursRemaining: number | undefined
  /** How long the driver must rest before a new shift: 10 hours in the US. */
  shiftRest: number | undefined
  /** When a new shift and a new cycle may begin, if the driver doesn't work until then. -1 if the log tells no work. */
  endShiftReset: number | undefined
  endCycleReset: number | undefined
  /** When the running break began; 0 without one. */
  startBreak: number
  /** The length of a shift: 14 hours in the US. In spite of its name, it is no limit of driving: that is `drivingLimit`, 11 hours. */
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
  /** The country whose rules count now; undefined before today has been judged. */
  ruleCountry: undefined as RuleCountry | undefined,
  /** How long the driver may drive before his next 30-minute break. Under the older rules: when that break is due. 0 if none is. */
  nextBreak: 0,
  takingBreak: false,
  startOfCycle: 0,
  /** The first past day of the cycle whose duties leave a hole; 0 without one. */
  missingDutyDate: 0,
  /** Canada: no 24 hours off duty in the last 14 days. */
  forteenDayViolation: false,
  /**
   * The driver splits his rest, and has taken the first part. When that ended, how long it was, and how long he may drive before the second
   * part.
   */
  resetSleep: 0,
  waitingOnSplit: 0,
  splitDrivingHoursRemaining: 0,
}))

export const areHoursKnown = () =>
  [hoursLeft.us, hoursLeft.canadian].some((hours) => hours.driveHoursRemaining !== undefined)
