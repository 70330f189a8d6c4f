import { getCurrentCountry } from '../config/facts/ruleChoices.ts'
import { CANADIAN_RULES } from '../core/cycles.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import type { DayRange } from './load/load.ts'

/** The days that an officer may see: today and 7 days before it in the US, 14 in Canada. The country in which he stops the truck counts. */
export const officersDays = (today = todayMidnight()): DayRange => ({
  firstDay: dayDelta(today, getCurrentCountry() === CANADIAN_RULES ? -14 : -7),
  lastDay: today,
})
