/*
 * Runs the upkeep of records and backup files on a simulated phone whose clock the tests set, so
 * that age limits can be checked from both sides. Every test begins at noon on 10 June 2026 with
 * an empty phone and user 7 signed in, and the dates in file names are chosen around that moment.
 * The open log number and the open prompt outlive a test, so the tests that change them put them
 * back.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import '../../../sim/queues.ts'
import type { SimulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { setPeopleID, setUserID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { beginDiagnosticFile, openLogNumber } from '../../core/deviceLog.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { changeDay, IN_STEP_WITH_SERVER, NO_CHANGE } from '../../elog/changeDay.ts'
import { DAY, rowsOf } from '../../elog/testing/testLog.ts'
import { refused } from '../../platform/tried.ts'
import { backUpLog } from '../log/saveLog.ts'
import { beginDiagnostics, endFullDiagnostics } from './liveDiagnostics.ts'
import { removeOldOutputFiles, removeOldTemporaryFiles } from './oldFiles.ts'
import { cleanRecords } from './purge.ts'
import { hourlyBackup } from './rounds.ts'
import { nextFolderNumber, renameBackupFolder } from './setAside.ts'

let phone: SimulatedPhone
let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2026-06-10T12:00')
  onTestFinished(cancelAll)
  phone = await emptyPhone()
  setUserID('7')
})

async function names(
  folder: 'cache/tempfiles' | 'storage/' | 'storage/hosbackupdata' | 'storage/hosbackupdata1',
) {
  const found = await phone.files.list(folder)
  return found.ok ? found.value.map(({ name }) => name) : found.why
}

test.each([
  { table: 'hist', column: 'rectime', days: 1 },
  { table: 'eventlog', column: 'rectime', days: 31 },
  { table: 'enginetrans', column: 'recordtime', days: 31 },
  { table: 'periodic', column: 'transtime, recordtime', days: 183 },
  { table: 'unassigned_reviewed', column: 'endtime', days: 14 },
  { table: 'gpslog', column: 'timestamp', days: 7 },
])('$table keeps its rows for $days days, while somebody is signed in', async ({ table, column, days }) => {
  const limit = Date.now() - days * DAY_UNIX
  const columns = column.split(',').length
  // One row is a second past the limit, the other a second short of it. In `periodic` both columns
  // get the same time, since the purge wants both to be past the limit.
  for (const at of [limit - SECOND, limit + SECOND])
    await db.write(`INSERT INTO ${table} (${column}) VALUES (${Array(columns).fill(at)})`)
  const left = () => db.read(`SELECT rowid FROM ${table}`)
  setUserID('')
  await cleanRecords()
  expect(await left()).toHaveLength(2)
  setUserID('7')
  await cleanRecords()
  expect(await left()).toEqual([{ rowid: 2 }])
})

test('the log keeps 183 days, driving and certified days included; a colleague’s stays', async () => {
  const oldest = dayDelta(DAY, -183)
  const drives = async (day: number) => {
    const inserts = rowsOf('cert 0-0, off 0-6, drive 6-24', day)
    await changeDay(day, () => ({ ...NO_CHANGE, inserts }), IN_STEP_WITH_SERVER)
  }
  // Driver 7 comes last, and so is the one signed in when the purge runs.
  for (const driver of [8, 7]) {
    setPeopleID(driver)
    await drives(dayDelta(oldest, -1))
    await drives(oldest)
  }
  await cleanRecords()
  expect(await db.read('SELECT DISTINCT peopleid, logdate FROM elog ORDER BY peopleid, logdate')).toEqual([
    { peopleid: 7, logdate: oldest },
    { peopleid: 8, logdate: dayDelta(oldest, -1) },
    { peopleid: 8, logdate: oldest },
  ])
})

test('a clock that leaps ahead costs neither log nor backups', async () => {
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('off 0-6, drive 6-9, on 9-12') }))
  await cleanRecords()
  await backUpLog()
  // The aging time was stored as noon on 10 June 2026. The leap of a year moves it by one day
  // only, to 11 June, while by the phone's clock the log would be long past its 183 days.
  time.is('2027-06-10T12:00')
  await backUpLog()
  await cleanRecords()
  await backUpLog()
  // The clock is now behind the stored time. The smaller of the two counts, so the aging time goes
  // back to 13:00 on 10 June.
  time.is('2026-06-10T13:00')
  await cleanRecords()
  expect(await db.read('SELECT status FROM elog')).toHaveLength(3)
  expect(await names('storage/hosbackupdata')).toContain('elogs-7-20260610.txt')
})

test('temporary files go after two days, but none that still waits for the server', async () => {
  const write = (name: string, size = 1) => phone.files.write(`cache/tempfiles/${name}`, new Uint8Array(size))
  const waiting = ['signed.png', 'photo.jpg', 'drawn.png', 'said.wav']
  const lasting = ['safteyofficial.png', 'lastsig.png']
  // Yesterday began at midnight on 9 June. These files are a minute older than that, and
  // `yesterday.png` is a minute newer.
  time.is('2026-06-08T23:59')
  for (const name of [...waiting, ...lasting, 'sent.png', 'v1.APK']) await write(name)
  const newer = `v${Number(build.appVersion.replaceAll('.', '')) + 1}.apk`
  await write(newer, 23_000_000)
  // One byte short of a whole package, so its high version doesn't save it.
  await write('v99999.apk', 22_999_999)
  // Large enough, but three digits get a zero at the end: it counts as 1000, which is not above
  // the app's own version.
  await write('v100.apk', 23_000_000)
  time.is('2026-06-09T00:01')
  await write('yesterday.png')
  time.is('2026-06-10T12:00')
  await db.write("INSERT INTO signature (filepath) VALUES ('cache/tempfiles/signed.png')")
  // The recording's path names another folder. It is kept all the same, since only the last part
  // of a path is compared.
  await db.write(`INSERT INTO picture (mainpic, annotatepic, audiofile)
    VALUES ('cache/tempfiles/photo.jpg', 'cache/tempfiles/drawn.png', 'file:///old/tempfiles/said.wav')`)

  // While the list of waiting files can't be read, nothing may be deleted: all 12 files must still
  // be there.
  const unread = vi.spyOn(db, 'tryRead').mockResolvedValue(refused('failed'))
  await removeOldTemporaryFiles()
  unread.mockRestore()
  expect(await names('cache/tempfiles')).toHaveLength(12)
  await removeOldTemporaryFiles()
  expect(await names('cache/tempfiles')).toEqual([...waiting, ...lasting, newer, 'yesterday.png'])
})

test('ELD output files go two days after their date; what only looks like one stays', async () => {
  // The names tell 8 June, 9 June and 31 February. At noon on 10 June the first is 2.5 days old
  // and goes, the second is 1.5 days old and stays. The third tells no real day, so it has no age.
  const files = [
    'Smith6789060826123-000000.txt',
    'Smith6789060926123-000000.txt',
    'Smith6789023126123-000000.txt',
  ]
  for (const name of [...files, 'Smith6789060826123-00000.txt', 'memsnap-7.txt'])
    await phone.files.write(`storage/${name}`, 'x')
  await phone.files.write(`storage/hosbackupdata/${files[0]}`, 'x')
  await removeOldOutputFiles()
  expect(await names('storage/')).toEqual([
    ...files.slice(1),
    'Smith6789060826123-00000.txt',
    'memsnap-7.txt',
    'hosbackupdata',
  ])
  expect(await names('storage/hosbackupdata')).toEqual([files[0]])
})

test('each run writes its device log to a file of its own, and to the next one when that is full', async () => {
  await beginDiagnosticFile(0)
  // The highest number is not the last one written, and as text `4` would rank above `10`. The
  // next file must still be 11.
  for (const number of [0, 10, 4])
    await phone.files.write(`storage/hosbackupdata/DiagnosticLive-${number}.txt`, 'x')
  await beginDiagnostics()
  expect(openLogNumber).toBe(11)

  for (const [size, number] of [
    [600_000, 11],
    [600_001, 12],
  ]) {
    await phone.files.write('storage/hosbackupdata/DiagnosticLive-11.txt', new Uint8Array(size))
    await endFullDiagnostics()
    expect(openLogNumber).toBe(number)
  }
  await beginDiagnosticFile(0)
})

// The plain name counts as 0, so 1 comes next. Gaps are not filled: 7 alone leads to 8. Other text
// around the name gives -1, the same as no folder.
test.each([
  { folders: [], next: -1 },
  { folders: ['hosbackupdata'], next: 1 },
  { folders: ['hosbackupdata', 'hosbackupdata1'], next: 2 },
  { folders: ['hosbackupdata7'], next: 8 },
  { folders: ['oldhosbackupdata', 'hosbackupdata_old'], next: -1 },
])('beside $folders the next backup folder is set aside as $next', async ({ folders, next }) => {
  for (const folder of folders) await phone.files.makeFolder(`storage/${folder}`)
  expect(await nextFolderNumber()).toBe(next)
})

test('a backup folder that is set aside keeps its files, and a new one begins', async () => {
  await phone.files.write('storage/hosbackupdata/Engine-6-2026.csv', 'x')
  expect(await renameBackupFolder('hosbackupdata', 'hosbackupdata1')).toBe(true)
  expect(await names('storage/hosbackupdata1')).toEqual(['Engine-6-2026.csv'])
})

test('the driver is told once that the app may not write, until he has closed that', async () => {
  phone.files.isAllowed = async () => false
  const opened = prompt.count
  // The first hour raises the prompt. In the second it is still open, so no other is shown or left
  // waiting, and only then is it closed.
  for (const closes of [false, true]) {
    hourlyBackup()
    await time.passes(HOUR)
    expect([prompt.count - opened, prompt.waiting.length]).toEqual([1, 0])
    if (closes) modalButton(1)
  }
  // The check is told of the closing asynchronously. Only after that may it raise the prompt
  // again.
  await time.passes(MINUTE)
  hourlyBackup()
  await time.passes(MINUTE)
  expect(prompt.count - opened).toBe(2)
  modalButton(1)
})
