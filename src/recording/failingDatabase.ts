import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { saveEldEvent } from '../elog/events/eldEvents.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'

const { after } = ownTimers()

/** Reports that the database fails. The report itself must be stored there, so it is tried again every 30 s. */
export async function reportFailingDatabase(logDate = Date.now()): Promise<void> {
  const event = { eventCode: 'R', freq: malfunctions.eldEventReportFrequency, logDate }
  if (await saveEldEvent('System is not able to record data', event)) return
  after('malfunction event', 30 * SECOND, () => reportFailingDatabase(logDate))
}
