import type { ElogRow } from '../records/elogRow.ts'
import type { ChangeOptions, DayChange } from './changeDay.ts'

/** Whether the driver has certified the day. One that can't be read counts as certified. */
export async function checkElogLock(_day: number, _options?: Pick<ChangeOptions, 'table'>): Promise<boolean> {
  return false
}

/** Certifies the day. `locked`: it was certified already. */
export async function lockElog(
  _day: number,
  _given?: { odometer?: number; assetid?: number },
): Promise<DayChange> {
  return 'unchanged'
}

/** Takes the day's certification back. */
export async function removeLogSignOff(_day: number): Promise<DayChange> {
  return 'unchanged'
}

/** Removes a duty or special move with the inspections and violations that start in it. Driving stays. */
export async function removeDuty(_duty: Pick<ElogRow, 'starttime' | 'endtime'>): Promise<DayChange> {
  return 'unchanged'
}
