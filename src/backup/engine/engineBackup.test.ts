/*
 * Checks that the monthly text files and the `periodic` table make good each other's losses. Most
 * tests put rows straight into the table, run `restoreMonths` or `saveRecentMonths`, and then
 * compare the table with the June file. The order matters: `saveRecentMonths` does nothing until
 * `restoreMonths` has finished once in the same run. The clock is set by hand, since it decides
 * which months are past and which records lie in the future. The last tests deal with single lines
 * and wrongly dated records.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { setConfigID } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { instantOf } from '../../core/time/clock.ts'
import { phone } from '../../platform/phone.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'
import { backupPath, getBackupFileList } from '../folder/backupFolder.ts'
import { restoreMonths, saveRecentMonths } from './engineBackup.ts'
import { isDatedWrong, lineOf, readLine } from './monthFile.ts'

const FILE = backupPath('Engine-6-2026.csv')
const COLLEAGUE = 9
const noon = (day: number, month = 6, year = 2026) => instantOf({ year, month, day, hour: 12 })

const carrier = openCarrier()

beforeEach(async () => {
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  steppedTime('2026-06-20T12:00')
})

/**
 * Overriding a field keeps its place among the keys, and `store` relies on that. By default a
 * record is written down a millisecond after its own time and counts as sent.
 */
const recordOf = (transtime: number, given = {}) => ({
  peopleid: getPeopleID(),
  assetid: 118,
  histtime: transtime,
  transtime,
  recordtime: transtime + 1,
  iosixstr: '1250,88,5000.5,5120.55,37.08,-94.51',
  firmware: '412',
  vin: '1XKYDP9X1KJ253118',
  uploaded: 1,
  covered: 0,
  pluginmfg: 10,
  ...given,
})

/**
 * The first record's keys name the columns for all the others, so every record needs the same keys
 * in the same order, and there must be at least one.
 */
async function store(...records: ReturnType<typeof recordOf>[]) {
  const names = Object.keys(records[0])
  const sql = `INSERT INTO periodic (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`
  await db.writeAll(
    sql,
    records.map((record) => Object.values(record)),
  )
}

/**
 * The text settles the order of records that share a moment; the time alone would leave it open.
 */
const stored = () => db.read<PeriodicRow>('SELECT * FROM periodic ORDER BY transtime, iosixstr')
/**
 * Gives the reason in place of the text if the file can't be read, such as "missing".
 */
const fileText = async () => {
  const read = await phone.files.readText(FILE)
  return read.ok ? read.value : read.why
}
const loseDatabase = () => db.write('DELETE FROM periodic')

test('a month of records comes back as it was, also those that share a moment', async () => {
  const minutes = Array.from({ length: 2100 }, (_, minute) => recordOf(noon(18) + minute * MINUTE))
  // Each twin shares truck and time with another record and differs in its text. `insertUnknown`
  // takes a record for known once the table has one of that truck and time, so twins must come
  // back in the same insert.
  const twins = [398, 399, 400, 401, 799, 800].map((minute) =>
    recordOf(noon(18) + minute * MINUTE, { iosixstr: `${minute}`, covered: 5 }),
  )
  await store(...minutes, ...twins)
  // The carrier never got these.
  await db.write('UPDATE periodic SET uploaded = 0 WHERE transtime > ?', [noon(19)])
  const before = await stored()
  await restoreMonths(2)
  // The file ends with a line break, so splitting it yields one empty piece more than there are
  // records: 2107 for 2106.
  expect((await fileText()).split('\n')).toHaveLength(before.length + 1)

  await loseDatabase()
  await restoreMonths(2)
  const after = await stored()
  // Rows that are inserted again may get other row ids, so these are left out of the comparison.
  const withoutPlace = (rows: object[]) => rows.map((row) => ({ ...row, rowid: 0 }))
  expect(withoutPlace(after)).toEqual(withoutPlace(before))

  await restoreMonths(2)
  expect(await stored()).toHaveLength(before.length)
})

test('live records that come before the reload keep nothing of their month away', async () => {
  await store(recordOf(noon(3)), recordOf(noon(4)), recordOf(noon(5), { peopleid: COLLEAGUE }))
  await restoreMonths(0)
  await loseDatabase()
  await store(recordOf(noon(20)))

  // Stands for a new start of the app: `reload.isDone` is false again. The driver is signed in, so
  // it isn't for want of him that `saveRecentMonths` writes nothing.
  resetRecords()
  signIn(carrier.driver('Dale'))
  await saveRecentMonths()
  expect(await fileText()).not.toContain(String(noon(20)))

  await restoreMonths(0)
  // The colleague's record of the 5th doesn't return to the table, yet it must survive in the file
  // when that is written anew.
  expect((await stored()).map(({ transtime }) => transtime)).toEqual([noon(3), noon(4), noon(20)])
  await saveRecentMonths()
  const times = (await fileText()).split('\n').map((line) => line.split('|')[3])
  // The time is the fourth field of a line. The `undefined` comes from the empty piece after the
  // last line break.
  expect(times).toEqual([...[3, 4, 5, 20].map((day) => String(noon(day))), undefined])
})

test('a record whose truck has got its number from the carrier is no new one', async () => {
  await store(recordOf(noon(3), { assetid: -7 }))
  await restoreMonths(0)
  // The file still has -7. Driver, time and text agree, so the line counts as known and no second
  // row is inserted.
  await db.write('UPDATE periodic SET assetid = 41')
  await restoreMonths(0)
  await saveRecentMonths()
  expect(await stored()).toHaveLength(1)
  expect(await fileText()).toBe(`${lineOf(recordOf(noon(3), { assetid: 41 }))}\n`)
})

test('records that cannot be read cost the old file nothing', async () => {
  await store(recordOf(noon(3)))
  await restoreMonths(0)
  const before = await fileText()
  await store(recordOf(noon(4)))
  // Without the column `vin`, reading the records fails while the table itself remains.
  await db.write('ALTER TABLE periodic RENAME COLUMN vin TO lost')
  await saveRecentMonths()
  expect(await fileText()).toBe(before)
})

test('an unsent record from the future stays out of the file until it has proved right', async () => {
  // The second record was written down a day before its own time, which marks it as one from the
  // future.
  await store(recordOf(noon(3)), recordOf(noon(4), { recordtime: noon(3) }))
  await db.write('UPDATE periodic SET uploaded = 0')
  await restoreMonths(0)
  expect(await fileText()).toBe(`${lineOf(recordOf(noon(3), { uploaded: 0 }))}\n`)
  await db.write('UPDATE periodic SET uploaded = 1')
  await saveRecentMonths()
  expect(await fileText()).toContain(String(noon(4)))
})

test('in January the months before it are those of the old year', async () => {
  steppedTime('2027-01-05T12:00')
  // Counting back from January gives the months 0 and -1, which have to become December and
  // November of 2026.
  await store(recordOf(noon(30, 11)), recordOf(noon(31, 12)), recordOf(noon(2, 1, 2027)))
  await restoreMonths(2)
  expect(await getBackupFileList('Engine-')).toEqual([
    'Engine-11-2026.csv',
    'Engine-12-2026.csv',
    'Engine-1-2027.csv',
  ])
})

test('the last hour of a month reaches its file, and so does what the device tells late', async () => {
  const lines = async () => (await fileText()).split('\n').length - 1
  steppedTime('2026-06-30T23:10')
  await store(recordOf(noon(30)))
  await restoreMonths(2)
  // Its time is 23:30, after the file was written at 23:10. At 00:10 June is past, and a record
  // newer than the file, less five minutes' allowance, has it written again.
  await store(recordOf(Date.now() + 20 * MINUTE))
  steppedTime('2026-07-01T00:10')
  await saveRecentMonths()
  expect(await lines()).toBe(2)

  steppedTime('2026-07-02T12:00')
  // An old time with a new `recordtime`: the latter is what tells that the file of June is out of
  // date.
  await store(recordOf(noon(29), { recordtime: Date.now() }))
  await restoreMonths(2)
  expect(await lines()).toBe(3)
})

test('switched off, nothing is written or read', async () => {
  setConfigID('RELOAD_PERIODIC_FROM_LOCAL', 0)
  await store(recordOf(noon(3)))
  await restoreMonths(2)
  await saveRecentMonths()
  expect(await fileText()).toBe('missing')
})

// Both conditions must hold: a version that misses the leap day, and a time after it went wrong.
// In February 2020 even version 215 is still right.
test.each([
  { firmware: '215', month: 5, isWrong: true },
  { firmware: '215B', month: 5, isWrong: false },
  { firmware: '215', month: 2, isWrong: false },
  { firmware: '308', month: 5, isWrong: false },
  { firmware: '109', month: 5, isWrong: false },
])('a record of version $firmware from month $month of 2020 may be a day behind: $isWrong', (given) => {
  expect(isDatedWrong(recordOf(noon(10, given.month, 2020), given))).toBe(given.isWrong)
})

// The older line ends after nine fields, so the last two get their defaults. A missing `histtime`
// is replaced by `transtime`, but nothing replaces a missing `transtime`.
test.each([
  { what: 'an older line', line: '7|118|1|2|3|1250,88|412|VIN|1', read: { covered: 0, pluginmfg: 1 } },
  {
    what: 'what the record lacks',
    line: '7|118|NaN|2|3|1|null|null|1|0|10',
    read: { firmware: null, vin: null },
  },
  { what: 'a line without a time', line: '7|118|1|NaN|3|1250,88|412|VIN|1|0|10', read: undefined },
  { what: 'some other text', line: 'ELOG_FILE_NAME 7', read: undefined },
])('$what is read for what it is', ({ line, read }) => {
  const found = readLine(line)
  expect(found).toEqual(read && expect.objectContaining(read))
})

test('a last line that was cut off is none', async () => {
  // The cut takes "0|10" away. `readLine` would still accept the rest and fill in defaults, so
  // only the missing line break shows that the line is incomplete.
  const [whole, cut] = [lineOf(recordOf(noon(3))), lineOf(recordOf(noon(4))).slice(0, -4)]
  await phone.files.write(FILE, `${whole}\n${cut}`)
  await restoreMonths(0)
  expect((await stored()).map(({ transtime }) => transtime)).toEqual([noon(3)])
})
