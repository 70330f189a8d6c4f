// The time by which old records and backups are judged. Nothing brings them back once they are gone, so a clock that leaps
// ahead takes it along by steps, and can be set right before it has cost the log.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { DAY_UNIX } from '../../core/text/units.ts'

const LONGEST_STEP = DAY_UNIX

export const agingTime = () => Math.min(Date.now(), configNumber('RECORDS_AGED_UNTIL') || Infinity)

/** Before each round of the purge. */
export async function advanceAgingTime(): Promise<number> {
  const last = configNumber('RECORDS_AGED_UNTIL') || Infinity
  const time = Math.min(Date.now(), last + LONGEST_STEP)
  await storeSettings({ RECORDS_AGED_UNTIL: time })
  return time
}
