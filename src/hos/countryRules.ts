import { notBuilt } from '../core/notBuilt.ts'
import type { RuleCountry } from '../elog/cycleCountry.ts'

/** The driver, or a border that he crossed, changes the country whose rules count. */
export function setCurrentCountryRules(_country: RuleCountry, _cycle: number): void {
  notBuilt('setCurrentCountryRules')
}
