import { chosenRestart } from '../../../config/facts/ruleChoices.ts'
import { isConfigTrue } from '../../../config/settings.ts'
import { build } from '../../../core/build.ts'
import { CANADIAN_RULES, canadianCycleType, type RuleCountry, US_RULES } from '../../../core/cycles.ts'
import { topPage } from '../../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../../core/screen/prompts/prompt.ts'
import { cycleEvent } from '../../../elog/events/seqEvents.ts'
import { addSeqEvent } from '../../../elog/events/sequence.ts'
import { getCycleResetHours } from '../../../hos/rules/cycleTable.ts'
import { cycleResetTimeRemaining } from '../../../hos/rules/driversChoice.ts'
import { restartOfCanadian } from '../../../hos/rules/switchCountry.ts'
import { doneQuickStart } from '../doneQuickStart.ts'
import { quickSetup } from '../quickSetup.ts'
import { nextQuickStartStep } from '../walk.ts'
import { judgeCycle, questionFor, REFUSALS, withCycle } from './cycleChange.ts'
import { rulesDraft, saveRules, storeCycles, storedCycles } from './rulesDraft.ts'

export const RULES_PAGE = 'qs_regulation'

/** The driver has tapped another cycle. `rulesDraft` takes it only if he may change. */
export async function checkCycleResetPermission(country: RuleCountry, cycle: number): Promise<void> {
  const stored = storedCycles()
  const awaitedHours = mustReset() ? await cycleResetTimeRemaining(hoursToReset(country)) : 0
  const usMustReset = isConfigTrue('REQUIRE_US_CYCLE_RESET')
  const answer = judgeCycle({ country, cycle, stored, awaitedHours, usMustReset })
  if (answer === 'not reset') {
    const { title, message } = REFUSALS[country](awaitedHours)
    return showMessage(message, title, 'Ok')
  }
  if (answer === 'asks') return askForType(cycle)
  await take(country, cycle)
}

const hoursToReset = (country: RuleCountry) => getCycleResetHours(chosenRestart(country))

/**
 * Whether a change of cycle may need a reset. For a US cycle, `REQUIRE_US_CYCLE_RESET` must be set as well. No reset is needed
 * while the driver has a Canadian cycle that he never chose, but got with his first US one.
 */
const mustReset = () =>
  (build.canadaSpecific === 1 || isConfigTrue('REQUIRE_CA_CYCLE_RESET')) && !quickSetup.forcedOn

async function take(country: RuleCountry, cycle: number): Promise<void> {
  const before = rulesDraft.cycles
  rulesDraft.cycles = withCycle(before, country, cycle)
  if (country === CANADIAN_RULES && cycle) rulesDraft.restarts[CANADIAN_RULES] = restartOfCanadian(cycle)
  if (country === US_RULES && cycle && !before[CANADIAN_RULES]) quickSetup.forcedOn = true
  if (!cycle || !before[country]) await storeCycles()
}

/** A change between Canada's cycle 1 and cycle 2 is confirmed by the driver, and noted in the log. */
async function askForType(cycle: number): Promise<void> {
  const type = canadianCycleType(cycle)
  const hours = await cycleResetTimeRemaining(getCycleResetHours(restartOfCanadian(cycle)))
  const { button, inputFld1: comment } = await modalShowMessage({
    ...questionFor(type, hours),
    buttons: ['Yes', 'No'],
    inputFld1: { inputLabel: 'Comment', inputFld: '' },
    showLessLink: true,
  })
  if (button !== 1) return
  await addSeqEvent(cycleEvent(type, comment))
  await take(CANADIAN_RULES, cycle)
  await saveRules()
  if (topPage() === RULES_PAGE) void nextQuickStartStep(doneQuickStart)
}
