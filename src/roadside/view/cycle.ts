import { ownHours } from '../../config/facts/ruleChoices.ts'

/** The driver's hours on duty in his present cycle, as 10.75. Counted until today, whatever day the officer looks at. */
export function cycleRecap() {
  const { cycleHoursRemainingPastDays, cycleTotalUsed, cycleLeftToday } = ownHours()
  return {
    cycleHoursRemainingPastDays: cycleHoursRemainingPastDays.map(({ logDate, totalOnDuty }) => ({
      logDate,
      totalOnDuty: twoDecimals(totalOnDuty),
    })),
    cycleTotalUsed: twoDecimals(cycleTotalUsed),
    cycleLeftToday: twoDecimals(cycleLeftToday),
  }
}

const twoDecimals = (hours: number) => Math.round(100 * hours) / 100
