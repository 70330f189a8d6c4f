/*
 * Runs the download of a driver's log, and its interplay with the upload, on a phone with a
 * simulated carrier and a clock that the tests move on. Each test starts with Dale signed in and
 * his log in doubt, then puts rows on the phone, at the server or on both, and compares the two
 * sides after the transfers. The server takes a day as a whole, so many tests check that a day
 * which is known only in part on the phone doesn't wipe out the rest of it there.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { type LogRow, logRow } from '../../../sim/carrier/logRow.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { loadSettings } from '../../config/store/loadSettings.ts'
import { DOWNLOAD_ELD_TO_DEVICE } from '../../core/commands.ts'
import { resetRecords } from '../../core/record.ts'
import { busy } from '../../core/screen/prompts/busy.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, IN_STEP_WITH_SERVER, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { doubtLogs, noteLogJoined } from '../../elog/joinedLog.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { checkDayTotals } from '../../elog/rows/dayTotals.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { textOf } from '../../elog/testing/testLog.ts'
import { dropSentDays, queueAgain } from '../../elog/wholeDays.ts'
import { isTodayReady } from '../../recording/day/todayReady.ts'
import { setCurrentDuty } from '../../recording/dutyChange.ts'
import { startUpdateElog } from '../../recording/minute/minuteUpdate.ts'
import { gates } from '../../records/app/gates.ts'
import {
  BY_DRIVER,
  CERTIFIED,
  DRIVING,
  type Duty,
  type ElogRow,
  OFF_DUTY,
  ON_DUTY,
} from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import uploadFolder from '../start.ts'
import { downloadLog } from './logDownload.ts'
import { toServer } from './logRow.ts'
import { uploadELD } from './logUpload.ts'

/**
 * `begin` replaces both of these, so the helpers below read them when they are called and keep no
 * copy.
 */
let carrier = openCarrier()
let time: SteppedTime

beforeEach(() => begin('2024-06-12T08:00:20'))

async function begin(now: string) {
  setHomeTimeZone(-6, false)
  time = steppedTime(now)
  carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  // The drivers have never signed in on this phone: their logs are in doubt.
  await doubtLogs(carrier.holdings.drivers.map(({ id }) => id))
}

/** The driver's days are gone from the phone, as after a change of his home terminal. */
async function leavesDays(): Promise<void> {
  await doubtLogs([getPeopleID()])
  await dropSentDays()
}

/**
 * `rowid` is named because `*` leaves SQLite's implicit one out. The order by start and status is
 * the one into which the first test sorts the server's rows, so that it can compare them by index.
 */
const rowsOnPhone = (driver = getPeopleID()) =>
  db.read<ElogRow>('SELECT rowid, * FROM elog WHERE peopleid = ? ORDER BY starttime, status', [driver])
/**
 * Certifications are left out, as only duties have a span to show. In the expected texts the star
 * stands on rows that came from the server.
 */
const todaysLog = async () => textOf((await readDay(todayMidnight())).filter(isDutyRow), todayMidnight())
/**
 * This is the carrier's own array for whoever is signed in now: a `push` on it changes what the
 * server holds, and after a change of driver it gives another log.
 */
const rowsOnServer = () => carrier.holdings.logs[getPeopleID()]

const dutyOf = ({ DUTYSTATUS, STARTTIME, ENDTIME }: LogRow) => [DUTYSTATUS, STARTTIME, ENDTIME]

/** A missing value may be 0 on the phone and an empty text at the server, or the other way round: both become empty. */
const travelling = (row: object) =>
  Object.entries(row).map(([name, value]) => `${name} ${Number(value) === 0 ? '' : value}`)
/**
 * Takes only the names that the server's row has, and in its order, as `travelling` makes a list
 * in which the order counts.
 */
const asSent = (row: ElogRow, like: LogRow) =>
  Object.fromEntries(Object.keys(like).map((name) => [name, toServer(row)[name]]))

// The second and third dates follow the clock changes in the United States of 10 March and 3
// November 2024, so that their two weeks span one.
test.each(['2024-06-12T08:00', '2024-03-15T08:00', '2024-11-08T08:00'])(
  'on %s a new phone gets the two weeks that the server holds, row for row',
  async (now) => {
    await begin(now)
    await downloadLog()
    const server = rowsOnServer()
      .filter(({ STARTTIME }) => STARTTIME >= dayDelta(todayMidnight(), -14))
      .sort((a, b) => a.STARTTIME - b.STARTTIME || a.DUTYSTATUS - b.DUTYSTATUS)
    const phone = await rowsOnPhone()
    // A row too many on the phone has no partner and throws, and one too few makes the lists
    // differ in length, so the counts are checked as well.
    expect(phone.map((row, index) => travelling(asSent(row, server[index])))).toEqual(server.map(travelling))
    expect(phone.every(({ uploaded }) => uploaded === 1)).toBe(true)
    expect((await checkDayTotals()).daysAreFull).toBe(true)
    expect(busy).toEqual({ isShown: false, modalMessage: 'ELD Data Loading - 92% complete' })

    // A second download must leave the rows as they are. The comparison includes `rowid`, so rows
    // that were deleted and stored again under new numbers would show.
    await downloadLog()
    expect(await rowsOnPhone()).toEqual(phone)
  },
)

test.each([
  { kind: 'down' },
  { kind: 'wi-fi login' },
  { kind: 'refuses' },
  { kind: 'breaks' },
  { kind: 'rejects keys' },
  { kind: 'slow', ms: HOUR },
] as const)('a server that is $kind keeps nobody from his work, and the log comes later', async (trouble) => {
  carrier.suffer(trouble)
  // Not awaited, as the prompt has to be seen while the download is still under way.
  void downloadLog()
  expect(busy.isShown).toBe(true)
  // After a minute the driver is let in without his log, even if the answer is still to come, as
  // with the server that takes an hour.
  await time.passes(MINUTE + SECOND)
  expect(busy.isShown).toBe(false)
  expect(gates.deferredLogin).toBe(true)
  expect(await rowsOnPhone()).toEqual([])

  carrier.suffer()
  // The trouble is over, but nothing here calls `downloadLog` again: the phone has to try anew by
  // itself within these two minutes.
  await time.passes(2 * MINUTE)
  expect(logLoading).toMatchObject({ getElogActive: false, downloadEldDay: -1 })
  expect((await checkDayTotals()).dayTotals.size).toBe(14)
})

test('a new phone that gets the log late adds to it, and replaces nothing that the server knows', async () => {
  const { zone } = carrier.driver('Dale')
  const morning = { STARTTIME: todayMidnight(), ENDTIME: todayMidnight() + 7 * HOUR }
  rowsOnServer().push(logRow({ DUTYSTATUS: DRIVING, ...morning }, zone))
  const before = rowsOnServer().map(dutyOf)
  uploadFolder.listen()
  carrier.suffer({ kind: 'wi-fi login' })
  await downloadLog()
  await isTodayReady()
  await startUpdateElog()
  await time.passes(5 * MINUTE)
  carrier.suffer()
  await time.passes(HOUR)
  // The rows that the server had must still come first and unchanged. New ones may only follow
  // them.
  expect(rowsOnServer().map(dutyOf).slice(0, before.length)).toEqual(before)
  expect((await checkDayTotals()).dayTotals.size).toBe(14)
  expect(await todaysLog()).toBe('drive* 0-7, off 7-9:06')
})

test('what the driver does while his log comes joins it at its own time', async () => {
  const { zone } = carrier.driver('Dale')
  const [STARTTIME, ENDTIME] = [todayMidnight(), todayMidnight() + 7 * HOUR]
  rowsOnServer().push(logRow({ DUTYSTATUS: OFF_DUTY, STARTTIME, ENDTIME }, zone))
  carrier.suffer({ kind: 'slow', ms: 50 * SECOND, times: 1 })
  void downloadLog()
  await time.passes(SECOND)
  // The change comes one second into an answer that takes 50. It is not awaited, as a phone
  // without the log may hold it back until the copy is there.
  void setCurrentDuty(ON_DUTY)
  await time.passes(MINUTE)
  expect(await todaysLog()).toBe('off* 0-7, off 7-8, on 8-8:01')
})

test('a driver who has his log already is not held up while more of it comes', async () => {
  // The value that a finished download leaves behind, so the phone takes the log as present.
  logLoading.downloadEldDay = -1
  carrier.suffer({ kind: 'slow', ms: 50 * SECOND, times: 1 })
  const coming = downloadLog()
  // Awaited before the clock moves on, unlike in the test above: the change must not wait for the
  // copy.
  await setCurrentDuty(ON_DUTY)
  expect(await todaysLog()).toBe('off 0-8, on 8-8:01')

  await time.passes(MINUTE)
  await coming
  expect((await checkDayTotals()).dayTotals.size).toBe(14)
})

test('what waits for the server goes there before its copy comes', async () => {
  const starttime = dayDelta(todayMidnight(), -20) + 6 * HOUR
  const own = newRow({ status: ON_DUTY, starttime, endtime: starttime + HOUR, reason: 'Fuel stop' })
  await changeDay(own.logdate, () => ({ ...NO_CHANGE, inserts: [own] }))
  await noteLogJoined(getPeopleID())
  // The uploads aren't listening yet, so the fuel stop can't leave the phone. The download must
  // then bring nothing, and the phone keeps its single row.
  await downloadLog()
  expect(await rowsOnPhone()).toHaveLength(1)

  uploadFolder.listen()
  await time.passes(MINUTE)
  expect((await checkDayTotals()).dayTotals.size).toBe(14)
  expect(rowsOnServer()[0]).toMatchObject({ STARTTIME: starttime, REASON: 'Fuel stop' })
})

test('an answer that comes after another driver has signed in is dropped', async () => {
  const [renee, marcus] = [carrier.driver('Renee'), carrier.driver('Marcus')]
  signIn(renee)
  carrier.suffer({ kind: 'slow', ms: 20 * SECOND, times: 1 })
  void downloadLog()
  await time.passes(SECOND)
  signIn(marcus)
  await time.passes(MINUTE)
  expect(await rowsOnPhone(renee.id)).toEqual([])
  const ownTimes = carrier.holdings.logs[marcus.id].map(({ STARTTIME }) => STARTTIME)
  // The latest row is left out, as the phone may have made it itself. The others must have come
  // from Marcus's log.
  const pastTimes = (await rowsOnPhone(marcus.id)).map(({ starttime }) => starttime).slice(0, -1)
  expect(ownTimes).toEqual(expect.arrayContaining(pastTimes))
  // Without this the comparison above would also pass with an empty log, as an empty list is
  // contained in every other.
  expect(pastTimes.length).toBeGreaterThan(13)
})

test('a log that was cut at the midnights of another home terminal is cut at these', async () => {
  const morning = { STARTTIME: todayMidnight(), ENDTIME: todayMidnight() + 7 * HOUR }
  rowsOnServer().push(logRow({ DUTYSTATUS: DRIVING, ...morning }, carrier.driver('Dale').zone))
  uploadFolder.listen()
  await downloadLog()
  // Midnight now comes an hour earlier, at 05:00 UTC and not at 06:00. `morning` was worked out
  // before and keeps its moments: it lies at 1 to 8 o'clock on the new clock, within one day, and
  // so must stay in one piece.
  setHomeTimeZone(-5, false)
  await leavesDays()
  await setCurrentDuty(ON_DUTY)
  await uploadELD('test')
  expect(rowsOnServer().map(dutyOf)).toContainEqual([DRIVING, morning.STARTTIME, morning.ENDTIME])

  const { dayTotals } = await checkDayTotals()
  // The first day and today may be incomplete, so only the twelve between them must have 24 hours.
  expect([...dayTotals.values()].slice(1, -1)).toEqual(Array(12).fill(24 * HOUR))
})

const hoursOfToday = (from: number, to: number) => [
  todayMidnight() + from * HOUR,
  todayMidnight() + to * HOUR,
]

/**
 * Writes to the phone alone: the server learns of the row by an upload.
 */
function writes(status: Duty, from: number, to: number) {
  const [starttime, endtime] = hoursOfToday(from, to)
  return changeDay(todayMidnight(), () => ({
    ...NO_CHANGE,
    inserts: [newRow({ status, starttime, endtime })],
  }))
}

/**
 * Writes to the server alone, as another phone would have done: this one learns of the row by a
 * download.
 */
function doesElsewhere(DUTYSTATUS: number, from: number, to: number): void {
  const [STARTTIME, ENDTIME] = hoursOfToday(from, to)
  rowsOnServer().push(logRow({ DUTYSTATUS, STARTTIME, ENDTIME }, carrier.driver('Dale').zone))
}

test('what a new driver takes out of his first day stays out, also when the app starts before it is sent', async () => {
  carrier.holdings.logs[getPeopleID()] = []
  await writes(OFF_DUTY, 0, 6)
  await writes(ON_DUTY, 6, 7)
  await lockElog(todayMidnight())
  await uploadELD('test')
  // The two duties and the certification from `lockElog`.
  expect(rowsOnServer()).toHaveLength(3)

  const isRest = ({ status }: ElogRow) => status === OFF_DUTY
  // Deletes the work and the certification, and lengthens the rest from 0-6 to 0-7, so that it
  // covers the hour that was taken out.
  const restAlone = (rows: ElogRow[]) => ({
    ...NO_CHANGE,
    deletes: rows.filter((row) => !isRest(row)),
    updates: rows.filter(isRest).map((row) => ({ ...row, endtime: row.endtime + HOUR })),
  })
  await changeDay(todayMidnight(), restAlone, { evenCertified: true })
  // Stands for a restart: what was in memory is gone and the settings are read from the database.
  // The phone must still know that its day is the newer one, or the server's copy would bring the
  // deleted hour back.
  resetRecords()
  await loadSettings()
  signIn(carrier.driver('Dale'))
  await uploadELD('test')
  expect(rowsOnServer().map(dutyOf)).toEqual([[OFF_DUTY, ...hoursOfToday(0, 7)]])
})

test('a driver who comes back from another phone on the same day keeps what he did there', async () => {
  uploadFolder.listen()
  carrier.holdings.logs[getPeopleID()] = []
  await writes(OFF_DUTY, 0, 3)
  await uploadELD('test')
  doesElsewhere(DRIVING, 3, 7)
  // The phone loses its own 0-3 and has not heard of 3-7. If it then sent its day with 7-8 alone,
  // both would be lost at the server.
  await leavesDays()
  await writes(ON_DUTY, 7, 8)
  await uploadELD('test')
  expect(rowsOnServer().map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([OFF_DUTY, DRIVING, ON_DUTY])
})

// An assumed rest adds nothing to the signed day, so the signature stays. Driving from 7 to 8
// makes it another day than the one that was signed, so the signature goes.
test.each([
  { phone: 'only assumes a duty', status: OFF_DUTY, from: 0, merged: [OFF_DUTY, CERTIFIED] },
  { phone: 'has recorded more', status: DRIVING, from: 7, merged: [OFF_DUTY, DRIVING] },
] as const)('a day signed on the last phone, of which this one $phone', async ({ status, from, merged }) => {
  doesElsewhere(OFF_DUTY, 0, 7)
  doesElsewhere(CERTIFIED, 0, 0)
  await writes(status, from, 8)
  await downloadLog()
  const told = (await readDay(todayMidnight())).map((row) => row.status)
  expect([...new Set(told)]).toEqual(merged)
})

test('what another phone has told late of a day three weeks ago is there when he opens it', async () => {
  const { zone } = carrier.driver('Dale')
  const day = dayDelta(todayMidnight(), -21)
  // Replaces the driver's whole log at the server, and doesn't add to it.
  const holds = (...duties: [Duty, number, number][]) => {
    carrier.holdings.logs[getPeopleID()] = duties.map(([DUTYSTATUS, from, until]) =>
      logRow({ DUTYSTATUS, STARTTIME: day + from * HOUR, ENDTIME: day + until * HOUR }, zone),
    )
  }
  // The day after is passed, and the day itself has to be on the phone afterwards. It is three
  // weeks old, so the two weeks of a plain download don't reach it.
  const opens = () => downloadLog(dayDelta(day, 1))
  holds([OFF_DUTY, 0, 24])
  await downloadLog()
  await opens()
  holds([OFF_DUTY, 0, 8], [DRIVING, 8, 9], [OFF_DUTY, 9, 24])
  // The phone still has one rest of 24 hours for that day. Once the log is in doubt, opening the
  // day again must replace it with the three rows.
  await doubtLogs([getPeopleID()])
  await downloadLog()
  await opens()
  expect(textOf(await readDay(day), day)).toBe('off* 0-8, drive* 8-9, off* 9-24')
})

test("a first day stays on the phone while the server's copy of it can't be stored", async () => {
  doesElsewhere(DRIVING, 0, 7)
  // Written before the trigger exists, as that refuses every new row in `elog`, the phone's own
  // included.
  await writes(ON_DUTY, 7, 8)
  await db.write("CREATE TRIGGER full BEFORE INSERT ON elog BEGIN SELECT RAISE(ABORT, 'full'); END")
  await uploadELD('test')
  // The driving is still the last row: the phone has kept its own day back, since sending it
  // without the copy would have replaced these hours.
  expect(rowsOnServer().map(dutyOf).at(-1)).toEqual([DRIVING, ...hoursOfToday(0, 7)])

  await db.write('DROP TRIGGER full')
  await uploadELD('test')
  const lastDuties = rowsOnServer().map(({ DUTYSTATUS }) => DUTYSTATUS)
  expect(lastDuties.slice(-2)).toEqual([DRIVING, ON_DUTY])
})

test.each([-5, -7])(
  'a day that waited while the home terminal moved to UTC%i takes no hour from its neighbours',
  async (offset) => {
    uploadFolder.listen()
    await downloadLog()
    const waiting = dayDelta(todayMidnight(), -5)
    // Removes the signature and changes the reason of each duty, so that the day differs from the
    // server's and waits to be sent, while its times stay the same.
    const noted = (rows: ElogRow[]) => ({
      ...NO_CHANGE,
      deletes: rows.filter(({ status }) => status === CERTIFIED),
      updates: rows.filter(isDutyRow).map((row) => ({ ...row, reason: 'Checked' })),
    })
    await changeDay(waiting, noted, { evenCertified: true })
    await leavesDays()
    setHomeTimeZone(offset, false)
    // Only the download is slowed down, by a second. The upload that follows is answered at the
    // usual speed.
    carrier.suffer({ kind: 'slow', ms: SECOND, command: DOWNLOAD_ELD_TO_DEVICE })
    void downloadLog()
    await time.passes(2 * SECOND)
    void uploadELD('test')
    await time.passes(2 * SECOND)

    // Counted from noon, as `waiting` is a midnight of the old terminal: at UTC-7 it is 23:00 on
    // the day before, and the five days would be the wrong ones. Noon becomes 11:00 or 13:00 and
    // stays on its date.
    const [from, to] = [-2, 2].map((days) => dayDelta(waiting + 12 * HOUR, days))
    const { dayTotals } = await checkDayTotals(from, to)
    expect([...dayTotals.values()]).toEqual(Array(5).fill(24 * HOUR))
    // The day that waited, and the parts into which it was cut anew, must all have reached the
    // server.
    expect((await rowsOnPhone()).filter(({ uploaded }) => uploaded !== 1)).toEqual([])
  },
)

test.each([-5, -7])(
  'a log that is still cut at the last midnights is cut anew at UTC%i, whole',
  async (offset) => {
    uploadFolder.listen()
    await downloadLog()
    const waiting = dayDelta(todayMidnight(), -5)
    // Only this day waits. Unlike in the test above, the days beside it stay on the phone, cut at
    // the old midnights, so the upload has to move them together with it.
    await queueAgain(waiting, waiting)
    setHomeTimeZone(offset, false)
    await uploadELD('test')
    await downloadLog()

    const [from, to] = [-2, 2].map((days) => dayDelta(waiting + 12 * HOUR, days))
    expect([...(await checkDayTotals(from, to)).dayTotals.values()]).toEqual(Array(5).fill(24 * HOUR))
  },
)

test("who signs in while the last driver's upload waits for a copy sends no day without his own", async () => {
  await writes(ON_DUTY, 7, 8)
  carrier.suffer({ kind: 'slow', ms: 5 * SECOND, command: DOWNLOAD_ELD_TO_DEVICE, times: 1 })
  void uploadELD('test')
  await time.passes(SECOND)
  signIn(carrier.driver('Renee'))
  const yesterday = dayDelta(todayMidnight(), -1)
  // Read after the change of driver, so this is Renee's log and not Dale's.
  const before = rowsOnServer().map(dutyOf)
  const row = newRow({ status: ON_DUTY, starttime: yesterday, endtime: yesterday + HOUR })
  await changeDay(yesterday, () => ({ ...NO_CHANGE, inserts: [row] }), IN_STEP_WITH_SERVER)
  // Lets the copy for Dale arrive and his upload go on, now with Renee signed in. It must not send
  // her yesterday, of which the phone has a single hour.
  await time.passes(5 * SECOND)
  expect(rowsOnServer().map(dutyOf)).toEqual(before)
})

test('"driving since midnight" on a new phone yields to the day that the server holds', async () => {
  doesElsewhere(OFF_DUTY, 0, 6)
  doesElsewhere(DRIVING, 6, 7)
  // The answer claims 0 to 8 and so covers the server's rest and driving. If it won, the rest from
  // 0 to 6 would be gone from the server after the upload.
  const [starttime, endtime] = hoursOfToday(0, 8)
  const answered = newRow({ status: DRIVING, starttime, endtime, eventstatus: BY_DRIVER })
  await changeDay(starttime, () => ({ ...NO_CHANGE, inserts: [answered] }))
  await uploadELD('test')
  expect(rowsOnServer().map(dutyOf)).toContainEqual([OFF_DUTY, ...hoursOfToday(0, 6)])
})

test('a row that the server lists twice is stored once, and one without a status not as off duty', async () => {
  doesElsewhere(DRIVING, 0, 6)
  doesElsewhere(DRIVING, 0, 6)
  // The cast gets a missing status past the type. Such a row must be dropped: read as a rest, it
  // would add a second entry to the text below.
  doesElsewhere(null as never, 6, 7)
  await downloadLog()
  expect(await todaysLog()).toBe('drive* 0-6')
})
