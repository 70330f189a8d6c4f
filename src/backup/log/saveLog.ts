import { db } from '../../config/db.ts'
import { configNumber, configText, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { partition } from '../../core/lists.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { logChanged } from '../../elog/changeDay.ts'
import { phone } from '../../platform/phone.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { backupPath, getBackupFileList, removeEngineFile, writeBackupFile } from '../folder/backupFolder.ts'
import { headerLine, lineOf } from './logText.ts'

const BLOCK = 100
const FILES_KEPT = 14

/** The name of the backup of a day: `elogs-17-20260610.txt`. It holds the whole log as it was on that day. */
export const logBackupName = (day: number, driver = getPeopleID()) =>
  `elogs-${driver}-${formatDate(day, 'YYYYMMDD')}.txt`

export async function backUpLog(): Promise<void> {
  const driver = getPeopleID()
  const today = todayMidnight()
  const name = logBackupName(today, driver)
  const found = await db.tryRead('SELECT 1 FROM elog LIMIT 1')
  if (driver <= 0 || !found.ok) return
  const isEmpty = found.value.length === 0
  if (!(await isReplaceable(name, isEmpty))) return

  deviceLog(`saveElogToFile: file system open: ${name}`, 'always')
  if (!(await writeLog(name))) return
  await setConfigSettingsStr('LOG_BACKUPS_TODAY', name)
  if (!isEmpty) await saveToDownloads(name, today)
  await removeOldBackups(driver)
}

/**
 * Whether today's backup may be written over. An empty log replaces none. A backup that another database has written
 * may be all that is left of a lost log: it is renamed, with the time at which it was written in its name.
 */
async function isReplaceable(name: string, isEmpty: boolean): Promise<boolean> {
  const before = await phone.files.stat(backupPath(name))
  if (!before.ok) return before.why === 'missing'
  if (isEmpty) return false
  if (configText('LOG_BACKUPS_TODAY') === name) return true
  const writtenAt = formatDate(before.value.changedAt, 'HH:mm:ss').replaceAll(':', '')
  const kept = name.replace('.txt', `-${writtenAt}.txt`)
  return (await phone.files.move(backupPath(name), backupPath(kept))).ok
}

const MOST_TRIES = 3

/** If the log changes meanwhile, it is read anew: rows from before and after a change don't fit together. */
async function writeLog(name: string, tries = MOST_TRIES): Promise<boolean> {
  const reading = { isDisturbed: false }
  const written = await writeBackupFile(name, logLines(name, reading))
  return written.ok || (tries > 1 && writeLog(name, tries - 1))
}

async function* logLines(name: string, reading: { isDisturbed: boolean }): AsyncGenerator<string> {
  const deafen = logChanged.on(() => {
    reading.isDisturbed = true
  })
  try {
    yield headerLine(name)
    for (const block of partition(await readRowids(), BLOCK))
      yield (await readRows(block)).map(lineOf).join('')
    if (reading.isDisturbed) throw new Error('the log changed meanwhile')
  } finally {
    deafen()
  }
}

async function readRowids(): Promise<number[]> {
  const found = await db.tryRead<Pick<ElogRow, 'rowid'>>('SELECT rowid FROM elog ORDER BY starttime, rowid')
  if (!found.ok) throw new Error(found.detail)
  return found.value.map(({ rowid }) => rowid)
}

async function readRows(rowids: number[]): Promise<ElogRow[]> {
  const rows = await db.tryRead<ElogRow>(
    `SELECT rowid, * FROM elog WHERE rowid IN (SELECT value FROM json_each(?)) ORDER BY starttime, rowid`,
    [JSON.stringify(rowids)],
  )
  if (!rows.ok) throw new Error(rows.detail)
  return rows.value
}

/** Copies the backup to the downloads once a day. There it stays even if the app is removed. */
async function saveToDownloads(name: string, today: number): Promise<void> {
  const { platform } = await phone.device.details()
  if (platform !== 'Android' || configNumber('SAVE_ELOGS_TO_DOWNLOADS') === today) return
  // The copy is there already: it was made before the app was installed anew.
  if ((await phone.files.stat(`downloads/${name}`)).ok) return
  const copied = await phone.files.copy(backupPath(name), `downloads/${name}`)
  if (copied.ok) await storeSettings({ SAVE_ELOGS_TO_DOWNLOADS: today })
}

/** Each backup holds the whole log, so the last ones are enough. */
async function removeOldBackups(driver: number): Promise<void> {
  const names = await getBackupFileList(`elogs-${driver}-`)
  // The list also has the office's versions of log days: "officeelogs-17-..." contains the tag.
  const own = names.filter((name) => name.startsWith('elogs-')).toSorted()
  for (const name of own.slice(0, -FILES_KEPT)) {
    await removeEngineFile(name)
    await phone.files.remove(`downloads/${name}`)
  }
}

/** The name of a change that the office proposes to a log day: `20260610-17-1781067600000.txt`. */
const CHANGE_NAME = /^\d{8}--?\d+-\d+\.txt$/

/**
 * Keeps the office's version of a log day until the driver decides on it. `logFileDate` is the end of the file's name:
 * the day as YYYYMMDD, the number of the change, and the day's midnight. False if the phone couldn't store it.
 */
export async function keepOfficesVersion(logFileDate: string, logFileStr: string): Promise<boolean> {
  if (!CHANGE_NAME.test(logFileDate)) return false
  const name = `officeelogs-${getPeopleID()}-${logFileDate}`
  deviceLog(`saveElogToFile: file system open: ${name}`, 'always')
  return (await writeBackupFile(name, [logFileStr])).ok
}
