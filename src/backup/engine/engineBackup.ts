import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { engineFileName, type Month, monthBefore } from './monthFile.ts'
import { restoreMonth } from './restoreMonth.ts'
import { writeMonth } from './saveMonth.ts'

/** The files have been read in this run. Until then they may hold records that the database has lost, and aren't written anew. */
const reload = record(() => ({ isDone: false }))

const isSwitchedOn = () => configNumber('RELOAD_PERIODIC_FROM_LOCAL') !== 0

/** Brings back this month's records that the database lacks, and those of `monthsBack` before it. Then writes the missing files. */
export async function restoreMonths(monthsBack: number): Promise<void> {
  if (!isSwitchedOn()) return
  for (let back = monthsBack; back >= 0; back--) {
    const month = monthBefore(Date.now(), back)
    await restoreMonth(month)
    await completeFile(month)
  }
  reload.isDone = true
}

export async function saveRecentMonths(): Promise<void> {
  if (!reload.isDone || !isSwitchedOn() || getPeopleID() <= 0) return
  await completeFile(monthBefore(Date.now(), 1))
  await writeMonth(monthBefore(Date.now(), 0))
}

/** Writes a month's file if it is missing, or if records of a past month have come in since. */
async function completeFile(month: Month): Promise<void> {
  const file = backupPath(engineFileName(month.start))
  const found = await phone.files.stat(file)
  const isPast = month.end <= Date.now()
  const isWanted = found.ok
    ? isPast && (await hasRecordsSince(month, found.value.changedAt - WRITING))
    : found.why === 'missing'
  if (isWanted) await writeMonth(month)
  else deviceLog(`File ${file} exists!`)
}

/** How long a file is being written at most. Records that come in meanwhile may be missing in it. */
const WRITING = 5 * MINUTE

async function hasRecordsSince({ start, end }: Month, time: number): Promise<boolean> {
  const sql =
    'SELECT 1 FROM periodic WHERE transtime >= ? AND transtime < ? AND recordtime BETWEEN ? AND ? LIMIT 1'
  return (await db.read(sql, [start, end, time, Date.now()])).length > 0
}
