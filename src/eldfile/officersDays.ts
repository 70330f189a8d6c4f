import { getCurrentCountry } from '../config/facts/ruleChoices.ts'
import { CANADIAN_RULES } from '../core/cycles.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import type { DayRange } from './load/load.ts'

/** Today and as many days before it as the law lets an officer see: of the country in which he stops the truck. */
export const officersDays = (today = todayMidnight()): DayRange => ({
  firstDay: dayDelta(today, getCurrentCountry() === CANADIAN_RULES ? -14 : -7),
  lastDay: today,
})
