import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { engineFileName, type Month, monthBefore } from './monthFile.ts'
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
    await completeFile(month)
  }
  reload.isDone = true
}

/** Writes this month's file anew, and completes last month's. */
export async function updateBackupRecords(): Promise<void> {
  if (!reload.isDone || !isSwitchedOn() || getPeopleID() <= 0) return
  await completeFile(monthBefore(Date.now(), 1))
  await getMultipleBlocks(monthBefore(Date.now(), 0))
}

/**
 * Writes a month's file that is missing, and that of a past month which lacks something: its last hour, or what a device
 * has told late.
 */
async function completeFile(month: Month): Promise<void> {
  const file = backupPath(engineFileName(month.start))
  const found = await phone.files.stat(file)
  const isPast = month.end <= Date.now()
  const isWanted = found.ok
    ? isPast && (await hasRecordsSince(month, found.value.changedAt - WRITING))
    : found.why === 'missing'
  if (isWanted) await getMultipleBlocks(month)
  else deviceLog(`File ${file} exists!`)
}

/** A record that comes in while its file is written may miss it. */
const WRITING = 5 * MINUTE

async function hasRecordsSince({ start, end }: Month, time: number): Promise<boolean> {
  const sql =
    'SELECT 1 FROM periodic WHERE transtime >= ? AND transtime < ? AND recordtime BETWEEN ? AND ? LIMIT 1'
  return (await db.read(sql, [start, end, time, Date.now()])).length > 0
}
