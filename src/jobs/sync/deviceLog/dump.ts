import { db } from '../../../config/db.ts'
import { diagnostics } from '../../../config/facts/diagnostics.ts'
import { BACKUP_FOLDER } from '../../../core/backupFolder.ts'
import { isSecret } from '../../../core/bytes/secrets.ts'
import { beginDiagnosticFile, deviceLog, openLogNumber } from '../../../core/deviceLog.ts'
import { allQueues } from '../../../core/queues.ts'
import { dumpOf } from '../../../core/text/dump.ts'
import { SECOND } from '../../../core/text/units.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { phone } from '../../../platform/phone.ts'
import type { SqlValue } from '../../../platform/storage/database.ts'
import { dumpTables, headLine } from './dumpTables.ts'

const { after } = ownTimers()

type Row = Record<string, SqlValue>

const OTHERS = ['gpslog', 'jobs', 'elog', 'periodic', 'unassigned_reviewed', 'citylocation']

/** How many rows wait, or lie, in which table. */
const counted = (): [label: string, rows: string][] => [
  ...[...allQueues().map(({ table }) => table), ...OTHERS].map((table): [string, string] => [
    `${table} TABLE DATA`,
    table,
  ]),
  ['elog (not uploaded) TABLE DATA', 'elog WHERE uploaded <> 1'],
  ['eventlog TABLE DATA (to upload)', 'eventlog WHERE uploaded = 0'],
  ['ecu TABLE DATA (to upload)', 'ecu'],
]

/** Writes into the device log what the phone holds, and begins a new file of it, so that this one can go up. */
export async function dump({ isLarge }: { isLarge: boolean }): Promise<void> {
  const most = diagnostics.showAppDiagnostics === 3 ? 5000 : 500
  await Promise.all([
    dumpSettings(),
    ...counted().map(([label, rows]) => dumpCount(label, rows)),
    ...(isLarge ? [dumpLogColumns(most), dumpBackupFolders(), dumpCities()] : []),
    dumpNewest('SEQEVENT', 'seqevent', 'eventtime', most),
    // A large dump lists the backup folders twice, as its form asks for.
    dumpBackupFolders(),
    ...(isLarge ? [dumpRouteChanges(), dumpTables()] : []),
  ])
  after('next device log', 5 * SECOND, () => void beginDiagnosticFile(openLogNumber + 1))
}

async function read(sql: string, values: SqlValue[] = []): Promise<Row[] | undefined> {
  const rows = await db.tryRead<Row>(sql, values)
  return rows.ok ? rows.value : undefined
}

async function dumpSettings(): Promise<void> {
  const rows = await read('SELECT cfgid, value FROM settings')
  if (!rows) return
  headLine('settings TABLE DATA', rows.length)
  for (const row of rows.filter(({ cfgid }) => !isSecret(String(cfgid)))) deviceLog(dumpOf(row))
}

async function dumpCount(label: string, rows: string): Promise<void> {
  const counted = await read(`SELECT count(*) AS count FROM ${rows}`)
  if (counted) headLine(label, Number(counted[0].count))
}

/** Tells only how many rows the log has, and its columns: whoever reads a device log mustn't read a driver's days. */
async function dumpLogColumns(most: number): Promise<void> {
  const rows = await read('SELECT * FROM elog ORDER BY starttime DESC LIMIT ?', [most])
  if (!rows) return
  headLine('ELOG TABLE DATA', rows.length)
  const times = ['logdatestr', 'starttimestr', 'endtimestr']
  if (rows.length > 0) deviceLog([...times, ...Object.keys(rows[0])].join(';'))
}

/** The newest rows of a table, whose time is also told as a clock reads it. */
async function dumpNewest(label: string, table: string, time: string, most: number): Promise<void> {
  const rows = await read(`SELECT * FROM ${table} ORDER BY ${time} DESC LIMIT ?`, [most])
  if (!rows) return
  headLine(`${label} TABLE DATA`, rows.length)
  if (rows.length === 0) return
  deviceLog([`${time}Str`, ...Object.keys(rows[0])].join(';'))
  for (const row of rows)
    deviceLog(
      [formatDate(Number(row[time]), 'YYYY-MM-DD HH:mm:ss'), ...Object.values(row)].map(String).join(';'),
    )
}

const dumpCities = () => dumpNewest('citylocation', 'citylocation', 'datetime', 1000)

async function dumpRouteChanges(): Promise<void> {
  const rows = await read('SELECT * FROM unscheduledstop')
  if (!rows) return
  headLine('unscheduledstop TABLE DATA', rows.length)
  for (const row of rows) deviceLog(dumpOf(row))
}

async function dumpBackupFolders(): Promise<void> {
  const found = await phone.files.list('storage/')
  if (!found.ok) return
  const folders = found.value.filter(({ name, isFolder }) => isFolder && name.includes(BACKUP_FOLDER))
  headLine('HOSBACKUP FOLDERS', folders.length)
  for (const { name } of folders) deviceLog(name)
}
