import { DATABASE } from '../../config/database/databaseName.ts'
import { TABLES } from '../../config/database/tables.ts'
import { configText, storeSettingsWith } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { allQueues, ofDriver, type QueueTable } from '../../core/queues.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { savedRoute } from '../../papers/upload/routeRows.ts'
import { phone } from '../../platform/phone.ts'
import { type Database, insertInto, type SqlRow, type Statement } from '../../platform/storage/database.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { writeBackupFile } from '../folder/backupFolder.ts'
import { headerLine, lineOf } from './logText.ts'
import { updateLogFromFile } from './restoreLog.ts'

/**
 * Reads a damaged database that was set aside, as far as it can be read. This is done once for each driver. What waited
 * there for the carrier goes into the queues of the new database. The old log becomes a backup like the others, and the
 * driver is asked whether he wants it back.
 */
export async function bringBackSetAside(): Promise<void> {
  const driver = getPeopleID()
  const done = configText('SET_ASIDE_READ_FOR').split(';').filter(Boolean)
  if (driver <= 0 || done.includes(String(driver))) return
  const opened = await phone.databases.openSetAside(DATABASE)
  // If it can't be opened now, the next start tries again.
  if (!opened.ok) return
  const log = await readLog(opened.value, driver)
  const name = nameOf(log, driver)
  if (name && !(await writeBackupFile(name, [headerLine(name), ...log.map(lineOf)])).ok) return
  const logEnd = Math.max(0, ...log.filter(tellsTime).map(({ endtime }) => endtime))
  const waiting = await Promise.all(
    allQueues().map((queue) => waitingIn(opened.value, queue, driver, logEnd)),
  )
  // The note that it is done is stored in the same transaction, so that nothing comes twice.
  const note = { SET_ASIDE_READ_FOR: [...done, driver].join(';') }
  const stored = await storeSettingsWith(waiting.flat(), note)
  if (!stored.ok || !name) return
  const { button } = await raisePrompt(EARLIER_LOG).answer
  if (button === 1) await updateLogFromFile(name)
}

const EARLIER_LOG = {
  title: 'Your earlier log',
  msg: 'The log that was set aside can still be read. Restore it to get back what had not reached your carrier.',
  buttons: ['Restore', 'Cancel'],
}

const rowsOf = async (old: Database, sql: string, ...values: number[]) => (await read(old, sql, values)) ?? []

async function read(old: Database, sql: string, values: number[]): Promise<SqlRow[] | undefined> {
  const tried = await old.transact([{ sql, values }])
  return tried.ok ? tried.value[0].rows : undefined
}

/** The driver's log. If a part of it can't be read, only the days that lie there are lost. */
async function readLog(old: Database, driver: number): Promise<ElogRow[]> {
  const rows = (and: string) =>
    `SELECT rowid, * FROM elog WHERE peopleid = ? ${and} ORDER BY starttime, rowid`
  const whole = await read(old, rows(''), [driver])
  if (whole) return whole as ElogRow[]
  const days = await rowsOf(
    old,
    'SELECT DISTINCT logdate FROM elog WHERE peopleid = ? ORDER BY logdate',
    driver,
  )
  const parts = days.map(({ logdate }) => rowsOf(old, rows('AND logdate = ?'), driver, Number(logdate)))
  return (await Promise.all(parts)).flat() as ElogRow[]
}

/** The name of the new backup, with the time of its last row. Each backup of a lost database has a time in its name. */
function nameOf(log: ElogRow[], driver: number): string | undefined {
  const last = log.at(-1)?.starttime
  if (last === undefined) return undefined
  return `elogs-${driver}-${formatDate(last, 'YYYYMMDD')}-${formatDate(last, 'HH:mm:ss').replaceAll(':', '')}.txt`
}

/** Rows without a driver belong to the last one who used that database. */
const IS_LAST_DRIVER =
  "EXISTS (SELECT 1 FROM settings WHERE cfgid = 'PERSON_ID' AND CAST(value AS INTEGER) = ?1)"

/** The statements that put the rows of an old queue into the new one. What was still running there, as a clock, ended with the old log. */
async function waitingIn(
  old: Database,
  queue: QueueTable,
  driver: number,
  logEnd: number,
): Promise<Statement[]> {
  const { table, isPresentDrivers, lasts } = queue
  const whose = isPresentDrivers ? IS_LAST_DRIVER : ofDriver(queue)
  const rows = await rowsOf(old, `SELECT * FROM ${table} WHERE ${whose}`, driver)
  const inserts = rows.map((row) => {
    if (lasts) row[lasts[1]] ||= Math.max(Number(row[lasts[0]]), logEnd)
    // The new table gives each row a number of its own.
    if (TABLES[table].created.includes('PRIMARY KEY')) delete row.id
    return insertInto(table, row)
  })
  // The route that the driver has by now is newer than any from the old database. It is sent after them.
  return table === 'routedetails' && rows.length > 0 ? [...inserts, ...savedRoute()] : inserts
}
