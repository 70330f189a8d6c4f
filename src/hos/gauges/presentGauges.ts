import { getCurrentCountry, isAlbertaRules, new2020Rules } from '../../config/facts/ruleChoices.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { duty } from '../../records/log/duty.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { runningBreak } from '../exemptions/exemptions.ts'
import { cycleLimit, restartHours } from '../rules/driversChoice.ts'
import { breakDue } from '../violations.ts'
import { type Gauge, gauges } from './gauges.ts'

/** The limits of the country whose rules hold now, as the driver has chosen them. */
export const chosenLimits = () => ({
  isCanadian: getCurrentCountry() === CANADIAN_RULES,
  cycle: isAlbertaRules() ? 0 : cycleLimit(),
  restart: restartHours(),
})

/** The gauges, by the hours that were judged last. */
export const presentGauges = (now: number): Gauge[] =>
  gauges({
    ...chosenLimits(),
    hours: hoursLeft,
    hasNewRules: new2020Rules(now),
    untilBreak: breakDue.left,
    duty: duty.currentDuty,
    breakTaken: runningBreak(now),
    now,
  })
