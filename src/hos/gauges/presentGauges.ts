import { isAlbertaRules, isCanadianRuleSet, new2020Rules } from '../../config/facts/ruleChoices.ts'
import { duty } from '../../records/log/duty.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { breakMinutes } from '../exemptions/exemptions.ts'
import { getCountryCycle, getCountryRestartCycle } from '../rules/driversChoice.ts'
import { breakDue } from '../violations.ts'
import { type Gauge, gauges } from './gauges.ts'

/** The limits that the driver has chosen. */
export const chosenLimits = () => ({
  isCanadian: isCanadianRuleSet(),
  cycle: isAlbertaRules() ? 0 : getCountryCycle(),
  restart: getCountryRestartCycle(),
})

/** By the hours that were judged last. */
export const presentGauges = (now: number): Gauge[] =>
  gauges({
    ...chosenLimits(),
    hours: hoursLeft,
    hasNewRules: new2020Rules(now),
    untilBreak: breakDue.left,
    duty: duty.currentDuty,
    breakTaken: breakMinutes(now),
    now,
  })
