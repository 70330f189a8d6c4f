import { notBuilt } from '../core/notBuilt.ts'

/** Hours off duty that begin a new cycle; 0 where none does. */
export function getCycleResetHours(_selection: number): number {
  notBuilt('getCycleResetHours')
  return 34
}

/** Of the rules in force: hours until a new cycle, and the cycle's limit in ms. */
export const getCountryRestartCycle = () => 34
export const getCountryCycle = () => 0

/** Whether the US rules of 2020 hold at that time. */
export const new2020Rules = (_time = Date.now()) => true

export const isCanadianRuleSet = () => false
