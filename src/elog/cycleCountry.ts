export const US_RULES = 0
export const CANADIAN_RULES = 1
export type RuleCountry = typeof US_RULES | typeof CANADIAN_RULES

const US_CYCLES = [1, 2, 4, 7, 9]

/** Under whose rules a cycle selection keeps its limits. */
export const getCycleCountry = (selection: number): RuleCountry =>
  US_CYCLES.includes(selection) ? US_RULES : CANADIAN_RULES
