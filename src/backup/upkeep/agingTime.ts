// The time by which the age of records and backups is judged. What is deleted by it never comes back. So if the phone's
// clock leaps ahead, this time follows only step by step, and the clock can be set right before it has cost the log.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { DAY_UNIX } from '../../core/text/units.ts'

const LONGEST_STEP = DAY_UNIX

export const agingTime = () => Math.min(Date.now(), configNumber('RECORDS_AGED_UNTIL') || Infinity)

/** To be called before old records are deleted. */
export async function advanceAgingTime(): Promise<number> {
  const last = configNumber('RECORDS_AGED_UNTIL') || Infinity
  const time = Math.min(Date.now(), last + LONGEST_STEP)
  await storeSettings({ RECORDS_AGED_UNTIL: time })
  return time
}
