import { isCanadianRuleSet } from '../../config/facts/ruleChoices.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'

/** What the driver has worked in his cycle, by the rules in force, in hours of two decimals. Today's, whatever day is shown. */
export function cycleRecap() {
  const { cycleHoursRemainingPastDays, cycleTotalUsed, cycleLeftToday } = isCanadianRuleSet()
    ? hoursLeft.canadian
    : hoursLeft.us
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
