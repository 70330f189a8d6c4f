export { CANADIAN_RULES, getCycleCountry, type RuleCountry, US_RULES } from '../core/cycles.ts'
