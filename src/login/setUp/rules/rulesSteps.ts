/*
 * Makes two steps of the set-up out of the rules and the operating zone. A tap on either page
 * starts a check whose promise is kept in one shared variable, and both `leave` functions await
 * it. The rules step fills its draft on entering and saves it on leaving; the zone step only
 * waits.
 */
import { isCanadian } from '../../../config/facts/ruleChoices.ts'
import { configNumber, isConfigTrue } from '../../../config/settings.ts'
import { build } from '../../../core/build.ts'
import { cycleName, opZone, type RuleCountry } from '../../../core/cycles.ts'
import { text } from '../../../i18n/text.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { checkCycleResetPermission, RULES_PAGE } from './chooseCycle.ts'
import { checkOperatingZoneChange, type OperatingZone, ZONE_PAGE } from './operatingZone.ts'
import { saveRules, takeStoredRules } from './rulesDraft.ts'

/** The question that follows a tap on another cycle. The step isn't left before the driver has answered it. */
let answered: Promise<void> = Promise.resolve()

export function pickCycle(country: RuleCountry, cycle: number): Promise<void> {
  answered = checkCycleResetPermission(country, cycle)
  return answered
}

export function pickZone(zone: OperatingZone): Promise<void> {
  answered = checkOperatingZoneChange(zone)
  return answered
}

/**
 * If the carrier sets the rules, both steps vanish, unless `liteVer` or `drav` is 1.
 */
const hasRulesStep = () => build.liteVer === 1 || build.drav === 1 || !isConfigTrue('RULES_COMPANY_SET')

export const rulesSteps: SetUpStep[] = [
  {
    page: RULES_PAGE,
    title: 'Rules',
    shows: () => text(cycleName(configNumber('CYCLE')) ?? 'Exempt Driver'),
    isOffered: hasRulesStep,
    enter: takeStoredRules,
    async leave() {
      // Must come before saving: the draft would otherwise be stored while the question is still
      // open.
      await answered
      await saveRules()
      return true
    },
  },
  {
    page: ZONE_PAGE,
    title: 'Operating Zone',
    // Zones are stored from 1: zone 1 reads `opZone[0]`.
    shows: () => text(opZone[configNumber('OPERATING_ZONE') - 1] ?? ''),
    isOffered: () => hasRulesStep() && isCanadian(),
    async leave() {
      await answered
      return true
    },
  },
]
