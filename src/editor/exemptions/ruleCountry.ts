/*
 * Swaps the hours rules between the US and the Canadian set after one dialog, then has the
 * violations of the shown day worked out again. The country on offer is whichever one is not in
 * force now. If the motion gate holds or the driver cancels, nothing is changed.
 */
import { chosenCycle, isCanadianRuleSet, usualCycle } from '../../config/facts/ruleChoices.ts'
import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { translate } from '../../core/text/translate.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { setCurrentCountryRules } from '../../hos/rules/switchCountry.ts'
import { getViolations } from '../../hos/violations.ts'
import { phone } from '../../platform/phone.ts'
import { eLogData } from '../../records/log/eLogData.ts'

/** Offers the other country's rules. The choice holds for every day, not only for the shown one. */
export async function toggleRuleCountry(): Promise<void> {
  if (mustWait()) return
  const isToUs = isCanadianRuleSet()
  const picked = await phone.dialogs.pick({
    title: translate(`Change to ${isToUs ? 'US' : 'Canadian'} rules?`),
    items: [{ text: translate(isToUs ? 'Switch to US' : 'Switch to Canada'), value: 'switch' }],
    preset: 'switch',
  }).answer
  if (picked === 'cancelled') return
  const country = isToUs ? US_RULES : CANADIAN_RULES
  // The cycle chosen for the new country wins, and its usual cycle fills in when there is none.
  // This is awaited so that the violations below are worked out after the switch.
  await setCurrentCountryRules(country, chosenCycle(country) || usualCycle(country))
  await getViolations(eLogData.currentLogDate, { force: true })
}
