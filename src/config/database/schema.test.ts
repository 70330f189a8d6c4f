/*
 * Runs `createTables` on a simulated phone and checks what it adds, what it keeps and when it
 * writes nothing. Each test begins with an open database without tables and calls `createTables`
 * once for each start of the app. Databases of earlier builds are made by hand or by dropping a
 * part. A full phone is played by replacing `transact` on the opened database, which works because
 * `db` uses the same object.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { build } from '../../core/build.ts'
import { phone, usePhone } from '../../platform/phone.ts'
import { refused } from '../../platform/tried.ts'
import { db, openKVDDatabase } from '../db.ts'
import { createTables } from './schema.ts'

beforeEach(async () => {
  usePhone(simulatedPhone())
  await openKVDDatabase()
})

async function columns(table: string): Promise<string[]> {
  const found = await db.read<{ name: string }>('SELECT name FROM pragma_table_info(?)', [table])
  return found.map(({ name }) => name)
}
const versions = () => db.read('SELECT rowid, ver FROM dbver')

test('a new database gets every table and index, and tells that the app is newly installed', async () => {
  expect(await createTables()).toEqual({ ok: true, value: { appReinstalled: true } })
  // SQLite keeps tables and indexes of its own under names with this beginning, such as
  // `sqlite_sequence` for AUTOINCREMENT. They are not counted.
  const parts = await db.read<{ type: string }>(
    "SELECT type FROM sqlite_master WHERE name NOT LIKE 'sqlite_%'",
  )
  expect(parts.filter(({ type }) => type === 'table')).toHaveLength(37)
  expect(parts.filter(({ type }) => type === 'index')).toHaveLength(15)

  const elog = await columns('elog')
  // `created` declares 25 columns. Of the five in `added` only `citydist` is new, so it comes last
  // and makes 26.
  expect(elog).toHaveLength(26)
  expect(elog.at(-1)).toBe('citydist')
  expect(await columns('elogedit')).toEqual(elog)
  // `added` names `signed1` to `signed5` again, but `created` has them already. Only the six after
  // them are appended.
  expect((await columns('signature')).slice(-6)).toEqual([
    'sigtype',
    'pictime',
    'sigx',
    'sigy',
    'rectime',
    'peopleid',
  ])
})

test('the first row tells which build ran last, the second marks the start', async () => {
  await createTables()
  expect(await versions()).toEqual([{ rowid: 1, ver: '3' }])
  // The second start finds one row and replaces it by two; the third finds both as wanted and
  // leaves them. The row ids begin at 1 again because the table is emptied before the new rows go
  // in.
  for (const _start of ['second', 'third']) {
    expect(await createTables()).toEqual({ ok: true, value: { appReinstalled: false } })
    expect(await versions()).toEqual([
      { rowid: 1, ver: build.appVersion },
      { rowid: 2, ver: '3' },
    ])
  }
})

test('the tables of an earlier build keep their rows and get what they lack', async () => {
  const old = 'peopleid INTEGER NOT NULL DEFAULT -1, logdate INTEGER, status INTEGER, starttime INTEGER'
  await db.write(`CREATE TABLE elog (${old})`)
  await db.write(`CREATE TABLE elogedit (${old})`)
  await db.write('CREATE TABLE periodic (peopleid INTEGER, assetid INTEGER, transtime INTEGER)')
  await db.write('INSERT INTO elog (status) VALUES (2)')
  await createTables()

  const added = 'SELECT status, citydist, driveodomedit, authority FROM elog'
  // The old row gets the defaults of the declarations in `added`, as these come first when a table
  // is completed. `citydist` has no default and stays null.
  expect(await db.read(added)).toEqual([{ status: 2, citydist: null, driveodomedit: 0, authority: '' }])
  expect(await columns('elogedit')).toEqual(await columns('elog'))
  // With INDEXED BY the statement fails if the index is missing. Success shows that `vin` was
  // added before the index on it was created.
  expect(
    await db.tryRead('SELECT vin FROM periodic INDEXED BY vinAssetidPeriodicIdx WHERE vin = 1'),
  ).toMatchObject({
    ok: true,
  })
})

test.each([
  { brings: 'an index', lacks: 'DROP INDEX logdateElogIdx' },
  { brings: 'a column to a queue', lacks: 'ALTER TABLE sendqueue DROP COLUMN peopleid' },
])('a full phone opens its log though an update brings $brings', async ({ lacks }) => {
  await createTables()
  await db.write(lacks)
  const opened = await phone.databases.open('kavrindb')
  if (!opened.ok) throw new Error('not open')
  const { transact } = opened.value
  // Reads still work, but a transaction with any other statement is refused. That hits the version
  // marks of this second start, too.
  opened.value.transact = async (statements) =>
    statements.every(({ sql }) => sql.trim().startsWith('SELECT'))
      ? transact(statements)
      : refused('failed', 'disk full')
  // The start succeeds since the one missing part matches `CAN_WAIT`. A missing column of `elog`
  // or `settings` would make it fail.
  expect(await createTables()).toEqual({ ok: true, value: { appReinstalled: false } })
})

test('a start on a complete database only looks', async () => {
  await createTables()
  // The second start still writes, as it puts the app's version before the schema's. Only from the
  // third on is there nothing left to store.
  await createTables()
  const asked: string[] = []
  const opened = await phone.databases.open('kavrindb')
  if (!opened.ok) throw new Error('not open')
  const { transact } = opened.value
  opened.value.transact = (statements) => {
    asked.push(...statements.map(({ sql }) => sql.trim().split(' ')[0]))
    return transact(statements)
  }
  await createTables()
  // One SELECT looks at the schema and one reads `dbver`. The transaction that follows has no
  // statements.
  expect(asked).toEqual(['SELECT', 'SELECT'])
})

test('the time of a position is stored as whole digits', async () => {
  await createTables()
  // The column is declared TEXT, so SQLite turns the number into text. Bound as a floating-point
  // number it would end in `.0`.
  await db.write('INSERT INTO gpslog (timestamp) VALUES (?)', [1_736_744_400_000])
  expect(await db.read('SELECT timestamp FROM gpslog')).toEqual([{ timestamp: '1736744400000' }])
})
