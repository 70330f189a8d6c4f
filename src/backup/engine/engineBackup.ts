import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { phone } from '../../platform/phone.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { engineFileName, monthBefore } from './monthFile.ts'
import { loadMonthOfBackupFromTime } from './restoreMonth.ts'
import { getMultipleBlocks } from './saveMonth.ts'

/** Until the files have been read in this run, they may hold what the database has lost. */
const reload = record(() => ({ isDone: false }))

const isSwitchedOn = () => configNumber('RELOAD_PERIODIC_FROM_LOCAL') !== 0

/** Brings back what the database lacks of this month and so many before it, the oldest first, and writes the files that are missing. */
export async function checkAndLoadEngineBackupFile(monthsBack: number): Promise<void> {
  if (!isSwitchedOn()) return
  for (let back = monthsBack; back >= 0; back--) {
    const month = monthBefore(Date.now(), back)
    await loadMonthOfBackupFromTime(month)
    const file = backupPath(engineFileName(month.start))
    const found = await phone.files.stat(file)
    if (found.ok) deviceLog(`File ${file} exists!`)
    else if (found.why === 'missing') await getMultipleBlocks(month)
  }
  reload.isDone = true
}

/** Writes this month's file anew. */
export async function updateBackupRecords(): Promise<void> {
  if (!reload.isDone || !isSwitchedOn() || getPeopleID() <= 0) return
  await getMultipleBlocks(monthBefore(Date.now(), 0))
}
