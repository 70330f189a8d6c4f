import type { NewDuty } from './addNewDuty.ts'
import type { ChangeOptions, DayChange } from './changeDay.ts'

export type SplicedDuty = Omit<NewDuty, 'odometer' | 'reason' | 'eventstatus' | 'assetid'> & {
  /** By the driver, in the duty edit screen. */
  manualEdit?: boolean
  /** A whole past day filled with off duty. */
  forceOffDuty?: boolean
}

/**
 * Places a duty into its log day, whatever lies there: rows give way as far as it covers them. `driving stands`:
 * recorded driving would have to give way, and nothing was changed.
 */
export async function insertDuty(
  _duty: SplicedDuty,
  _options?: Pick<ChangeOptions, 'table'>,
): Promise<DayChange | 'driving stands'> {
  return 'unchanged'
}
