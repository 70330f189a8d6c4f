import { ownHours } from '../../config/facts/ruleChoices.ts'

/** What the driver has worked in his cycle, by the rules in force, in hours of two decimals. Today's, whatever day is shown. */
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
