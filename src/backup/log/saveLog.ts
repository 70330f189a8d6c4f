import { db } from '../../config/db.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { dayDelta, todayMidnight } from '../../core/clock.ts'
import { formatDate } from '../../core/dateTexts.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { partition } from '../../core/lists.ts'
import { phone } from '../../platform/phone.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { backupPath, getBackupFileList, removeEngineFile, writeBackupFile } from '../folder/backupFolder.ts'
import { headerLine, lineOf } from './logText.ts'

const BLOCK = 100
/** As long as the log itself is kept. */
const DAYS_KEPT = 183

/** The backup of one day, which holds the whole log as it was then. */
export const logBackupName = (day: number, driver = getPeopleID()) =>
  `elogs-${driver}-${formatDate(day, 20)}.txt`

/** Keeps the whole log in today's backup file. */
export async function saveElogToFile(): Promise<void> {
  const driver = getPeopleID()
  const today = todayMidnight()
  const name = logBackupName(today, driver)
  const found = await db.tryRead<Pick<ElogRow, 'rowid'>>('SELECT rowid FROM elog ORDER BY starttime, rowid')
  if (driver <= 0 || !found.ok) return
  const rowids = found.value.map(({ rowid }) => rowid)
  const before = await phone.files.stat(backupPath(name))
  // A log that was lost takes no backup with it.
  if (rowids.length === 0 && before.ok) return

  deviceLog(`saveElogToFile: file system open: ${name}`, 'always')
  const written = await writeBackupFile(name, logLines(name, rowids, before.ok ? before.value.size : 0))
  if (!written.ok) return
  if (rowids.length > 0) await saveToDownloads(name, today)
  await removeOldBackups(driver, today)
}

async function* logLines(name: string, rowids: number[], sizeBefore: number): AsyncGenerator<string> {
  yield headerLine(name)
  let size = 0
  for (const block of partition(rowids, BLOCK)) {
    const lines = (await readRows(block)).map(lineOf).join('')
    size += lines.length
    yield lines
  }
  if (size < sizeBefore / 2) await keepFullerFile(name)
}

async function readRows(rowids: number[]): Promise<ElogRow[]> {
  const rows = await db.tryRead<ElogRow>(
    `SELECT rowid, * FROM elog WHERE rowid IN (SELECT value FROM json_each(?)) ORDER BY starttime, rowid`,
    [JSON.stringify(rowids)],
  )
  if (!rows.ok) throw new Error(rows.detail)
  return rows.value
}

/** Most of the log is gone since the last backup: the driver may want that one back. */
async function keepFullerFile(name: string): Promise<void> {
  const kept = name.replace('.txt', `-${Date.now()}.txt`)
  const copied = await phone.files.copy(backupPath(name), backupPath(kept))
  if (!copied.ok) throw new Error(`${kept}: ${copied.why}`)
}

/** Once a day. There it outlasts the app. */
async function saveToDownloads(name: string, today: number): Promise<void> {
  const { platform } = await phone.device.details()
  if (platform !== 'Android' || configNumber('SAVE_ELOGS_TO_DOWNLOADS') >= today) return
  const copied = await phone.files.copy(backupPath(name), `downloads/${name}`)
  if (copied.ok) await storeSettings({ SAVE_ELOGS_TO_DOWNLOADS: today })
}

async function removeOldBackups(driver: number, today: number): Promise<void> {
  const oldest = logBackupName(dayDelta(today, -DAYS_KEPT), driver)
  const names = await getBackupFileList(`elogs-${driver}-`)
  for (const name of names) if (name.startsWith('elogs-') && name < oldest) await removeEngineFile(name)
}

/** The change of a log day that the office proposes: `20260610-17-1781067600000.txt`. */
const CHANGE_NAME = /^[\w-]+\.txt$/

/**
 * Keeps the office's version of a log day until the driver decides on it. `logFileDate` is the rest of the file's name:
 * the day as YYYYMMDD, the number of the change and the day's midnight. False when the phone didn't take it.
 */
export async function saveElogToFileFromStr(logFileDate: string, logFileStr: string): Promise<boolean> {
  if (!CHANGE_NAME.test(logFileDate)) return false
  const name = `officeelogs-${getPeopleID()}-${logFileDate}`
  deviceLog(`saveElogToFile: file system open: ${name}`, 'always')
  return (await writeBackupFile(name, [logFileStr])).ok
}
