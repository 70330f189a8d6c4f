import { DATABASE } from '../../config/database/databaseName.ts'
import { TABLES } from '../../config/database/tables.ts'
import { configText, storeSettingsWith } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { allQueues, isWaiting, type QueueTable } from '../../core/queues.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { phone } from '../../platform/phone.ts'
import type { Database, SqlRow, Statement } from '../../platform/storage/database.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { writeBackupFile } from '../folder/backupFolder.ts'
import { headerLine, lineOf } from './logText.ts'

/**
 * A database that was set aside may still be read, whole or in part. Once, what waited there for the carrier goes into the
 * queues of the one that took its place; its log becomes a backup like the others, for the driver to restore.
 */
export async function bringBackSetAside(): Promise<void> {
  const driver = getPeopleID()
  const done = configText('SET_ASIDE_READ_FOR').split(';').filter(Boolean)
  if (driver <= 0 || done.includes(String(driver))) return
  const opened = await phone.databases.openSetAside(DATABASE)
  // What can't be opened now is tried again at the next start.
  if (!opened.ok || !(await keepAsBackup(opened.value, driver))) return
  const waiting = await Promise.all(allQueues().map((queue) => waitingIn(opened.value, queue, driver)))
  // In one transaction with the note, so that nothing comes twice.
  await storeSettingsWith(waiting.flat(), { SET_ASIDE_READ_FOR: [...done, driver].join(';') })
}

/** None where they can't be read. */
async function rowsOf(old: Database, sql: string, driver: number): Promise<SqlRow[]> {
  const read = await old.transact([{ sql, values: [driver] }])
  return read.ok ? read.value[0].rows : []
}

/** Named by its last row: a time stands in the name of what a lost database has left. */
async function keepAsBackup(old: Database, driver: number): Promise<boolean> {
  const sql = 'SELECT rowid, * FROM elog WHERE peopleid = ? ORDER BY starttime, rowid'
  const log = (await rowsOf(old, sql, driver)) as ElogRow[]
  if (log.length === 0) return true
  const last = log.at(-1)!.starttime
  const name = `elogs-${driver}-${formatDate(last, 20)}-${formatDate(last, 22).replaceAll(':', '')}.txt`
  return (await writeBackupFile(name, [headerLine(name), ...log.map(lineOf)])).ok
}

async function waitingIn(old: Database, queue: QueueTable, driver: number): Promise<Statement[]> {
  const { table } = queue
  const rows = await rowsOf(old, `SELECT * FROM ${table} WHERE ${isWaiting(queue)}`, driver)
  return rows.map((row) => {
    // The new table counts its rows by itself.
    if (TABLES[table].created.includes('PRIMARY KEY')) delete row.id
    const columns = Object.keys(row)
    const sql = `INSERT INTO ${table} (${columns}) VALUES (${columns.map(() => '?')})`
    return { sql, values: Object.values(row) }
  })
}
