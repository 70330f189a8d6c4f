import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showWork } from './backupWork.ts'
import { insertUnknown } from './knownRecords.ts'
import { type EngineRecord, engineFileName, isDatedWrong, type Month } from './monthFile.ts'
import { recordsOf } from './readMonth.ts'

/**
 * Brings back those of the driver's records of a month that the database lacks. All are compared: new records come in
 * from the first minute on, so the newest one in the database doesn't tell what is missing before it.
 */
export async function restoreMonth(month: Month): Promise<void> {
  const name = engineFileName(month.start)
  const driver = getPeopleID()
  const isWanted = (record: EngineRecord) =>
    record.peopleid === driver &&
    record.transtime >= month.start &&
    record.transtime < month.end &&
    !isDatedWrong(record)

  await showWork('restoring', async (progress) => {
    let restored = 0
    try {
      for await (const { records, share } of recordsOf(name)) {
        const stored = await insertUnknown(records.filter(isWanted))
        if (!stored.ok) throw new Error(stored.detail)
        restored += stored.value.rowsAffected
        progress(share)
      }
    } catch (fault) {
      deviceLog(`${name} was not restored to its end: ${fault}`, 'always')
    }
    if (restored > 0) deviceLog(`${restored} engine records came back from ${name}`, 'always')
  })
}
