/*
 * Builds the lists of countries, cycles and restarts to choose from, each with a translated text
 * and the number that stands for it.
 */
import {
  CANADIAN_RULES,
  cycleList,
  getCycleCountry,
  type RuleCountry,
  US_RULES,
} from '../../../core/cycles.ts'
import { restartOf } from '../../../hos/rules/cycleTable.ts'
import { restartOfCanadian } from '../../../hos/rules/switchCountry.ts'
import { text } from '../../../i18n/text.ts'

type Choice = { value: number; text: string }

export const countryChoices = (): { value: RuleCountry; text: string }[] => [
  { value: US_RULES, text: text('United States') },
  { value: CANADIAN_RULES, text: text('Canada') },
]

/**
 * A cycle's number is its place in `cycleList` plus one, so the numbering must come before the
 * filter. Zero is added for both countries.
 */
export const cycleChoices = (country: RuleCountry): Choice[] => [
  ...cycleList
    .map((name, place) => ({ value: place + 1, text: text(name) }))
    .filter(({ value }) => getCycleCountry(value) === country),
  { value: 0, text: text('Exempt Driver') },
]

const HOURS_34 = 2
const HOURS_24 = 1
const NO_RESTART = 0

/** The restarts to choose from. In Canada they depend on the cycle. The present choice is always among them. */
export function restartChoices(country: RuleCountry, cycle: number, now: number): Choice[] {
  const usual = country === US_RULES ? [HOURS_34, HOURS_24] : [restartOfCanadian(cycle), NO_RESTART]
  // The set drops a present choice that is usual anyway: a US driver with 2 gets 2 and 1, one with
  // 0 gets 2, 1 and 0.
  return [...new Set([...usual, now])].map((value) => {
    const hours = restartOf(value)
    return { value, text: hours ? text('{0} hours off duty', hours) : text('No restart') }
  })
}
