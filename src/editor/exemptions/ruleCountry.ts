import { notBuilt } from '../../core/notBuilt.ts'

/** Offers the rules of the other country. */
export async function toggleRuleCountry(): Promise<void> {
  notBuilt('toggleRuleCountry')
}
