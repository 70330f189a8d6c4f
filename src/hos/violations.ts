import { notBuilt } from '../core/notBuilt.ts'

/** Judges a log day and stores what changed: its violations, notes and hourly rows, and today's hours left. */
export async function getViolations(_day: number, _options: { force?: boolean } = {}): Promise<void> {
  notBuilt('getViolations')
}

/** While a page asks something that a new violation would disturb. It lapses after a minute. */
export function disableViolationProcessing(_isDisabled: boolean): void {
  notBuilt('disableViolationProcessing')
}

/** Every log day from today back to the day after this one, and the shown day again. */
export async function recalculateViolations(_endDate: number): Promise<void> {
  notBuilt('recalculateViolations')
}
