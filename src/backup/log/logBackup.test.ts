/*
 * Runs the backup of the driver's log and its way back against a simulated phone, with a database
 * and a clock that moves only as a test lets it. Most tests store rows through `drives`, let
 * `backUpLog` write them into a file, empty the table with `isLost` and compare what
 * `updateLogFromFile` brings back with an earlier `log()`. Others write a file by hand, or replace
 * a method of the database or the phone, to see that a failure leaves log and files as they were.
 * `phone` and `time` are shared by the helpers and set anew before each test, so no test relies on
 * one before it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { simulatedDatabases } from '../../../sim/phone/databases.ts'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import type { SimulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { DAY_UNIX, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { at, DAY, rowsOf } from '../../elog/testing/testLog.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { getViolations } from '../../hos/violations.ts'
import { refused } from '../../platform/tried.ts'
import { CERTIFIED, type ElogRow, US_VIOLATION } from '../../records/log/elogRow.ts'
import { getBackupFileList } from '../folder/backupFolder.ts'
import { CHOOSE_FILE } from './logFile.ts'
import { previewLogFile, updateLogFromFile } from './restoreLog.ts'
import { backUpLog, keepOfficesVersion } from './saveLog.ts'

/**
 * The name that a backup gets at the simulated date. The 7 between the dashes is the driver, and a
 * restore goes on only if it is the one signed in.
 */
const TODAY = 'elogs-7-20260610.txt'
const YESTERDAY = dayDelta(DAY, -1)

let phone: SimulatedPhone
let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2026-06-10T12:00')
  // A timer left over from one test would otherwise go off during the next.
  onTestFinished(cancelAll)
  phone = await emptyPhone()
})

/**
 * Stores rows told in short: `drive 6-9` is driving from 6 to 9 o'clock, and `cert 0-0` begins and
 * ends at the same moment. The columns in `more` go over those of each row.
 */
async function drives(text: string, day = DAY, more: Partial<ElogRow> = {}): Promise<void> {
  const inserts = rowsOf(text, day).map((row) => ({ ...row, ...more }))
  await changeDay(day, () => ({ ...NO_CHANGE, inserts }))
}
/**
 * Taken before a test puts a mock in its place. The mock passes statements on to this one; if it
 * called `db.transact`, it would call itself without end.
 */
const found = db.transact
/**
 * Rows that start at the same moment are told apart by `rowid`, so that two readings of an
 * unchanged log have the same order.
 */
const ROWS = 'SELECT * FROM elog ORDER BY peopleid, starttime, rowid'
const log = () => db.read<ElogRow>(ROWS)
const isLost = () => db.write('DELETE FROM elog')
/**
 * If the file can't be read, the reason stands in for its text, so a comparison that fails shows
 * why.
 */
async function fileText(name: string): Promise<string> {
  const read = await phone.files.readText(`storage/hosbackupdata/${name}`)
  return read.ok ? read.value : read.why
}
const writeFile = (name: string, text: string) => phone.files.write(`storage/hosbackupdata/${name}`, text)
const filesIn = async (folder: 'storage/hosbackupdata' | 'downloads/') => {
  const found = await phone.files.list(folder)
  return found.ok ? found.value.map(({ name }) => name) : found.why
}
const told = () => phone.dialogs.open.at(-1)?.message

/** More than a block, of which a hundred begin at the same moment. */
async function manyRows(): Promise<void> {
  // Start and end are 9 o'clock for each of the 130 rows. Only the number, 0 to 129, in `odometer`
  // and `violation` tells them apart, so reading on by time alone would lose or repeat some at the
  // edge of a block.
  const fuelled = (number: number) => ({ status: 30, starttime: at('9'), endtime: at('9'), odometer: number })
  const [row] = rowsOf('fuel 9-9')
  const inserts = Array.from({ length: 130 }, (_, number) => ({
    ...row,
    ...fuelled(number),
    violation: `${number}`,
  }))
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts }))
}

test('what was lost comes back row by row, and goes to the server again', async () => {
  await drives('off 0-6, drive 6-9, inspection 9-9, on 9-24', YESTERDAY, { uploaded: 1 })
  // A line break and quotes must not split the row's line in the file, and the city "0" must not
  // be taken for nothing.
  await drives('off 0-6, drive 6-9, on 9-12', DAY, { reason: 'Line 1\nLine "2"', city: '0', timezone: 5 })
  await manyRows()
  for (const day of [YESTERDAY, DAY]) await getViolations(day)
  await drives('cert 0-0', YESTERDAY)
  const before = await log()
  const wishes = vi.fn()
  onTestFinished(logUploadWanted.on(wishes))

  await backUpLog()
  await isLost()
  expect((await updateLogFromFile(TODAY))?.map(({ logDate }) => logDate)).toEqual([YESTERDAY, DAY])
  // Compares the rows without regard to their order. `uploaded` is made equal on both sides, as
  // yesterday's rows were stored with 1 and restored ones are to be sent again.
  const inOrder = (rows: object[]) => rows.map((row) => JSON.stringify({ ...row, uploaded: 0 })).sort()
  expect(inOrder(await log())).toEqual(inOrder(before))
  expect(phone.dialogs.toasts.at(-1)?.message).toMatch(`Restore Complete for ${TODAY}`)
  await time.passes(30 * SECOND)
  expect(wishes).toHaveBeenCalled()
})

test('a lost day of whose violations its file is silent has to be certified anew', async () => {
  // Thirteen days off duty, from 14 days back to 2 days back. The 13 hours of driving on the next
  // day, from 3 to 16, are then more than the 11 that the US rules allow.
  for (let back = 14; back > 1; back--) await drives('off 0-24', dayDelta(DAY, -back))
  await drives('off 0-3, drive 3-16, off 16-24, cert 0-0', YESTERDAY)
  await backUpLog()
  await isLost()
  await updateLogFromFile(TODAY)
  const found = (await log()).filter((row) => !isDutyRow(row)).map(({ status }) => status)
  expect(found).toContain(US_VIOLATION)
  expect(found).not.toContain(CERTIFIED)
})

test('a file holds the rows of both drivers of the tablet, and brings back those of its own', async () => {
  await drives('on 8-9')
  setPeopleID(8)
  await drives('off 8-9', YESTERDAY)
  // Holds the rows of both drivers, as `log` doesn't filter by person. The first restore finds
  // nothing missing and has to leave both as they are.
  const ofColleague = await log()
  setPeopleID(7)
  await backUpLog()
  // The line with the file's name, one row of each driver, and the empty text behind the last line
  // break.
  expect((await fileText(TODAY)).split('\n')).toHaveLength(4)
  await updateLogFromFile(TODAY)
  expect(await log()).toEqual(ofColleague)
  await isLost()
  await updateLogFromFile(TODAY)
  expect(await log()).toMatchObject([{ peopleid: 7 }])
})

/**
 * Has the four numbers without which `rowIn` a line is no row: day, status, start and end.
 */
const OWN_ROW = { peopleid: 7, logdate: DAY, status: 3, starttime: at('8'), endtime: at('9') }
const NO_MATCH = 'File restore aborted. File does not match the logged in user.'

// One bad line makes the whole file unusable, even behind a good one. Blank lines don't count, so
// a file with only its name line is readable but has nothing to restore. `elogs-7.txt` has two
// parts between dashes where three are needed, so it belongs to nobody.
test.each([
  {
    file: 'cut inside a line',
    text: `${JSON.stringify(OWN_ROW)}\n{"peopleid":7,"logda`,
    says: 'opening the',
  },
  { file: 'of something else', text: '<html>\n</html>', says: 'opening the' },
  { file: 'with a row that has no time', text: '{"peopleid":7,"logdate":1,"status":3}', says: 'opening the' },
  {
    file: 'with a duty that there is not',
    text: JSON.stringify({ ...OWN_ROW, status: -1 }),
    says: 'opening the',
  },
  { file: 'without a row', text: '{"ELOG_FILE_NAME":"elogs-7-20260609.txt"}\n\n', says: 'nothing' },
  {
    file: 'of the co-driver’s rows only',
    text: JSON.stringify({ ...OWN_ROW, peopleid: 8 }),
    says: 'nothing',
  },
  { file: 'of another driver', name: 'elogs-8-20260609.txt', text: JSON.stringify(OWN_ROW), says: NO_MATCH },
  { file: 'of nobody', name: 'elogs-7.txt', text: JSON.stringify(OWN_ROW), says: NO_MATCH },
  { file: 'that is gone', name: 'elogs-7-20250101.txt', says: 'getting the restore file' },
])('a file $file changes nothing, and the driver hears why', async (given) => {
  const { name = 'elogs-7-20260609.txt', text, says } = given
  await drives('off 0-6, drive 6-9')
  const before = await log()
  // The case without a text writes no file, so that reading it fails as missing.
  if (text) await writeFile(name, text)
  expect(await updateLogFromFile(name)).toBeUndefined()
  expect(told()).toContain(says)
  expect(await log()).toEqual(before)
})

test('a log that the phone can’t store stays as it was', async () => {
  await drives('off 0-6, on 6-9', YESTERDAY)
  await backUpLog()
  await isLost()
  await drives('off 0-8, on 8-9', YESTERDAY)
  const before = await log()
  const store = vi.spyOn(db, 'transact')
  // Refuses only transactions of several statements. Single ones still go through to the real
  // database.
  store.mockImplementation(async (statements) =>
    statements.length > 1 ? refused('failed', 'full') : found(statements),
  )
  expect(await updateLogFromFile(TODAY)).toBeUndefined()
  store.mockRestore()
  expect(told()).toContain('could not store')
  expect(await log()).toEqual(before)
})

test('an office’s change with nothing where a note must be is stored whole; the certified day refuses it', async () => {
  await drives('off 0-6, on 6-9, inspection 6-6')
  // The office changes only what it has.
  await db.write('UPDATE elog SET uploaded = 1')
  // The first line has no driver, as JSON leaves out what is undefined, so the row falls to the
  // file's owner. "NULL" as a text counts as nothing, and a missing reason becomes an empty text.
  const lines = [
    {
      ...OWN_ROW,
      peopleid: undefined,
      sessionid: 17,
      status: 0,
      starttime: DAY,
      endtime: at('7'),
      city: 'NULL',
    },
    {
      ...OWN_ROW,
      status: 2,
      starttime: at('7'),
      endtime: at('9'),
      eventstatus: 2,
      reason: null,
      timezone: null,
    },
  ]
  const text = lines.map((line) => `${JSON.stringify(line)}\n`).join('')
  // One name has a path in it and the other has no date. Both must be refused without a file, as
  // the next step takes the first file of the folder.
  for (const name of [`../7-${DAY}.txt`, `0NaNaNaN-17-${DAY}.txt`])
    expect(await keepOfficesVersion(name, text)).toBe(false)
  expect(await keepOfficesVersion(`20260610-17-${DAY}.txt`, text)).toBe(true)
  const [name] = await filesIn('storage/hosbackupdata')

  await updateLogFromFile(name, 'duty statuses')
  const changed = await log()
  // The office's duties, 0 to 7 and 7 to 9, replace the driver's, while his inspection at 6 stays.
  expect(changed).toMatchObject([
    { status: 0, endtime: at('7'), city: null, reason: '' },
    { status: 6 },
    { status: 2, starttime: at('7'), reason: '' },
  ])
  await drives('cert 0-0')
  expect(await updateLogFromFile(name, 'duty statuses')).toBeUndefined()
  expect(told()).toContain('certified log')
  expect(await log()).toHaveLength(4)
})

test('an office’s change stays within the day that it names, and tells nothing of the future', async () => {
  await drives('on 6-9', YESTERDAY)
  await drives('off 0-12')
  const before = await log()
  const change = (more: object) => `${JSON.stringify({ ...OWN_ROW, ...more })}\n`
  // `logdate` is the same in the three lines, so only their times show what lies outside the day.
  // The first is cut to start at midnight, the second ends at about the present instead of 24, and
  // the third, wholly on the day before, is dropped.
  const day = { starttime: at('6', YESTERDAY), endtime: at('9') }
  await keepOfficesVersion(
    `20260610-17-${DAY}.txt`,
    [
      change({ ...day, status: 2, eventstatus: 2 }),
      change({ starttime: at('9'), endtime: at('24') }),
      change({ starttime: at('8', YESTERDAY), endtime: at('9', YESTERDAY) }),
    ].join(''),
  )
  await updateLogFromFile(`officeelogs-7-20260610-17-${DAY}.txt`, 'duty statuses')
  expect(await log()).toMatchObject([
    before[0],
    { status: 2, starttime: DAY, endtime: at('9') },
    { status: 3, starttime: at('9'), endtime: at('12:01') },
  ])
})

test('a preview tells waiting time and truck, and stores nothing', async () => {
  // The waiting time is the fourth part between the bars, and is shown only once the setting is
  // on. The space before 45 stays.
  await writeFile(TODAY, JSON.stringify({ ...OWN_ROW, assetid: 0, authority: '||| 45|' }))
  expect(await previewLogFile(TODAY)).toMatchObject([
    { logDate: DAY, recs: [{ status: 3, waitTime: '', assetName: 'none' }] },
  ])
  await storeSettings({ OIL_WAITING_TIME_EXCEPTION: 'true' })
  expect(await previewLogFile(TODAY)).toMatchObject([{ recs: [{ waitTime: ' 45' }] }])
  expect(await log()).toEqual([])
})

test('the driver picks the copy that outlasted the app', async () => {
  await drives('on 8-9')
  await backUpLog()
  await isLost()
  const copy = await phone.files.readText(`downloads/${TODAY}`)
  // The name of the picked file tells no driver. The first line of its text does, and that name is
  // also the one in the message.
  phone.files.toPick = { name: 'elogs (1).txt', content: copy.ok ? copy.value : copy.why }
  await updateLogFromFile(CHOOSE_FILE)
  expect(phone.dialogs.toasts.at(-1)?.message).toMatch(`Restore Complete for ${TODAY}`)
  expect(await log()).toHaveLength(1)

  // Without a name line the file has no owner, so it is turned down before its rows are looked at.
  phone.files.toPick = { name: 'letter.txt', content: 'Dear sir' }
  expect(await updateLogFromFile(CHOOSE_FILE)).toBeUndefined()
  expect(told()).toBe(NO_MATCH)
})

test('a lost log takes no backup with it', async () => {
  await drives('off 0-6, drive 6-9, on 9-10', YESTERDAY)
  await backUpLog()
  await backUpLog()
  const good = await fileText(TODAY)
  await isLost()
  await backUpLog()
  expect(await fileText(TODAY)).toBe(good)

  // The app is installed anew, and its first backups hold what the server knew.
  phone.databases = simulatedDatabases()
  await openKVDDatabase()
  await createTables()
  await storeSettings({ LOG_BACKUPS_TODAY: '', SAVE_ELOGS_TO_DOWNLOADS: 0 })
  await drives('on 8-9')
  await backUpLog()
  await backUpLog()
  // Today's new backup and the old one, which was put aside with the time of noon in its name. The
  // second backup after the new installation must not add a third file or replace the one put
  // aside.
  expect(await getBackupFileList('elogs-7-')).toHaveLength(2)
  expect(await fileText('elogs-7-20260610-120000.txt')).toBe(good)
  expect(await phone.files.readText(`downloads/${TODAY}`)).toMatchObject({ value: good })
})

test('a log that can’t be read to its end leaves the last backup, and the copy in the downloads comes when it can', async () => {
  await manyRows()
  const write = phone.files.copy
  phone.files.copy = async () => refused('full')
  await backUpLog()
  expect(await filesIn('downloads/')).toEqual([])
  phone.files.copy = write
  const good = await fileText(TODAY)

  const read = db.tryRead
  let blocks = 0
  const failing = vi.spyOn(db, 'tryRead').mockImplementation(async (sql, values) => {
    // Counts only the queries that read blocks of the log, and refuses from the second on. Other
    // reads go through.
    if (sql.includes('json_each') && ++blocks > 1) return refused('failed')
    return read(sql, values) as never
  })
  await drives('on 8-9')
  await backUpLog()
  failing.mockRestore()
  // Makes sure that the refusal really happened. Had the log fitted into one block, the test would
  // prove nothing.
  expect(blocks).toBeGreaterThan(1)
  expect([await fileText(TODAY), await filesIn('downloads/')]).toEqual([good, []])

  await backUpLog()
  expect(await fileText(TODAY)).not.toBe(good)
  expect(await filesIn('downloads/')).toEqual([TODAY])
})

test('a log that changes while it is read is read anew', async () => {
  await manyRows()
  const read = db.tryRead
  let blocks = 0
  // The change comes only at the second block, and once. If it came at each reading, no attempt
  // could end with an unchanged log.
  const reading = vi.spyOn(db, 'tryRead').mockImplementation(async (sql, values) => {
    // The first block has been read. The new rows take the numbers of the old ones.
    if (sql.includes('json_each') && ++blocks === 2)
      await changeDay(DAY, (deletes) => ({ ...NO_CHANGE, deletes, inserts: rowsOf('off 0-6, on 6-9') }))
    return read(sql, values) as never
  })
  await backUpLog()
  reading.mockRestore()
  const before = await log()
  await isLost()
  await updateLogFromFile(TODAY)
  expect(await log()).toEqual(before)
})

test('of the whole log the last fourteen backups are enough; those of others stay', async () => {
  const others = ['elogs-8-20200101.txt', 'officeelogs-7-20200101-1-1.txt']
  for (const name of ['elogs-7-20260601-120000.txt', ...others]) await writeFile(name, 'log')
  await drives('on 8-9')
  // Backups from 10 to 29 June, of which those from the 16th on remain. The log itself doesn't
  // change in these days.
  for (let days = 0; days < 20; days++) {
    await backUpLog()
    time.sleeps(DAY_UNIX)
  }
  const own = Array.from({ length: 14 }, (_, day) => `elogs-7-202606${16 + day}.txt`)
  // The tag is found anywhere in a name, so the office's file is listed, too.
  expect((await getBackupFileList('elogs-')).toSorted()).toEqual([...own, ...others])
  expect(await filesIn('downloads/')).toEqual(own)
})
