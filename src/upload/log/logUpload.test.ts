/*
 * Runs the upload against a simulated carrier and phone, and checks that both end with the same
 * log whatever goes wrong between them. A test puts duties into the phone's log with `writes` or
 * `change`, sets a trouble or an edit by the office, uploads, and lets time pass. Then `copies`
 * reads both sides in the same form, so that they can be compared field by field. The carrier, the
 * phone and the clock are shared variables that are set anew before each test. A trouble has to be
 * set before the upload that is to meet it.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { authorityAt } from '../../../sim/carrier/logRow.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_ELD_LOG } from '../../core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { calendarOf, dayDelta, instantOf, setHomeTimeZone, setToMidnightTz } from '../../core/time/clock.ts'
import { checkElogLock, lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import {
  CERTIFIED,
  DRIVING,
  type Duty,
  type ElogRow,
  FUEL,
  OFF_DUTY,
  ON_DUTY,
  SLEEPER,
} from '../../records/log/elogRow.ts'
import uploadFolder from '../start.ts'
import { planFiling } from './logDays.ts'
import { toServer } from './logRow.ts'
import { earlierDaysSent, uploadELD } from './logUpload.ts'

/**
 * Opened here already because MIDNIGHT needs Dale's time zone when the module loads. Each test
 * then gets a carrier of its own.
 */
let carrier = openCarrier()
let phone: Awaited<ReturnType<typeof driverPhone>>
let time: SteppedTime

const MIDNIGHT = instantOf({ year: 2024, month: 6, day: 12 }, carrier.driver('Dale').zone)
/**
 * Counts from the start of 12 June and may leave that day: at(-5) is 19:00 on the 11th, and at(25)
 * is 01:00 on the 13th.
 */
const at = (hour: number) => MIDNIGHT + hour * HOUR

beforeEach(async () => {
  carrier = openCarrier(MIDNIGHT)
  phone = await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  time = steppedTime('2024-06-12T06:00')
})

/**
 * The plan names just what it changes, as NO_CHANGE fills in the rest. The hour picks the day
 * whose rows the plan gets, so at 30 it works on 13 June.
 */
const change = (hour: number, plan: (rows: ElogRow[]) => Partial<DayPlan>) =>
  changeDay(setToMidnightTz(at(hour)), (rows) => ({ ...NO_CHANGE, ...plan(rows) }), {
    mayCutDriving: 'AOBRD day',
  })

/**
 * Files the row on the day in which `from` lies and doesn't look for overlaps. The hours a test
 * chooses have to fit together and end by midnight.
 */
const writes = (status: Duty, from: number, to: number, reason = '') =>
  change(from, () => ({
    inserts: [newRow({ status, starttime: at(from), endtime: at(to), reason, lat: '37.06', lon: '-94.54' })],
  }))

/** Today's log on the phone and at the server, both in the server's form. */
async function copies(person = getPeopleID()) {
  // Earlier days are left out on both sides. A test about older days has to read the table and the
  // carrier's log itself.
  const sql = 'SELECT * FROM elog WHERE peopleid = ? AND logdate >= ? ORDER BY starttime'
  const rows = await db.read<ElogRow>(sql, [person, MIDNIGHT])
  // These rows aren't sorted here, so a comparison with toEqual also needs the server to hold them
  // in the order of their start.
  const server = carrier.holdings.logs[person].filter(({ STARTTIME }) => STARTTIME >= MIDNIGHT)
  return {
    phone: rows.map(toServer),
    server,
    unsent: rows.filter((row) => row.uploaded !== 1).length,
  }
}

/** The driver deletes the first duty; the second one now begins where that one began. */
const withoutFirst = ([first, second]: ElogRow[]) => ({
  deletes: [first],
  updates: [{ ...second, starttime: first.starttime }],
})

test('after two days of lost replies, refusals and silence phone and server hold the same log', async () => {
  time.is('2024-06-12T00:00')
  // This test doesn't call uploadELD. What reaches the server is sent by the program's own
  // listeners and timers while the hours pass.
  uploadFolder.listen()
  const troubles = [
    'loses replies',
    'refuses',
    'breaks',
    'wi-fi login',
    'down',
    'slow',
    'rejects keys',
  ] as const
  // Troubles repeat after 7 hours, duties after 4 and deletions after 5. These cycles meet again
  // only after 140 hours, so within 48 hours no combination of the three comes twice.
  for (let hour = 0; hour < 48; hour++) {
    // From hour 12 to hour 35 the server is down in place of the trouble whose turn it is, so a
    // whole day's rows pile up across a midnight.
    const isDayOfSilence = hour >= 12 && hour < 36
    carrier.suffer({ kind: isDayOfSilence ? 'down' : troubles[hour % troubles.length], ms: 40 * SECOND })
    await writes(([OFF_DUTY, ON_DUTY, DRIVING, SLEEPER] as const)[hour % 4], hour, hour + 1, `hour ${hour}`)
    if (hour % 5 === 3) await change(hour, withoutFirst)
    await time.passes(HOUR)
  }
  // Makes sure that the troubles have left something behind. Otherwise the quiet hour that follows
  // would prove nothing.
  expect((await copies()).unsent).toBeGreaterThan(0)

  carrier.suffer()
  await time.passes(HOUR)
  const { phone, server, unsent } = await copies()
  // The loop writes 48 rows. The deletions at hours 3, 8, 13 and so on up to 43 take away 9 of
  // them, which leaves 39.
  expect(phone).toHaveLength(39)
  expect(server).toEqual(phone)
  expect(unsent).toBe(0)
})

test.each([
  ['no network', MINUTE],
  ['refuses', 10 * MINUTE],
  ['wi-fi login', 10 * MINUTE],
] as const)('a log that met "%s" for hours goes soon after', async (trouble, soon) => {
  // A missing network is a matter of the phone, while the other two troubles lie with the server,
  // where requests still arrive.
  if (trouble === 'no network') phone.network.switchTo('none')
  else carrier.suffer({ kind: trouble })
  await writes(DRIVING, 0, 5)
  await uploadELD('test')
  await time.passes(2 * HOUR + 30 * SECOND)

  phone.network.switchTo('4g')
  carrier.suffer()
  // Nobody asks for an upload again, so the row has to go by the program's own retry. It gets one
  // minute once the network is back, and ten once the server has recovered.
  await time.passes(soon)
  expect((await copies()).server).toHaveLength(1)
})

test('a carrier that wants the log from tomorrow on has today all the same', async () => {
  // at(24) is the next midnight, so the row from 0 to 5 lies wholly before the date that the
  // carrier has set.
  uploads.logUploadFromDate = at(24)
  await writes(DRIVING, 0, 5)
  await uploadELD('test')
  expect(await copies()).toMatchObject({ server: [{ DUTYSTATUS: DRIVING }], unsent: 0 })
})

test('a slow server that comes late to an old copy of the day gets the new one again', async () => {
  await writes(OFF_DUTY, 0, 3)
  // Because of `times: 1` just the first upload is slow. The server comes to it after two minutes,
  // while the newer copy is sent after one.
  carrier.suffer({ kind: 'slow', ms: 2 * MINUTE, command: SEND_ELD_LOG, times: 1 })
  void uploadELD('test')
  await time.passes(MINUTE)
  await writes(ON_DUTY, 3, 5)
  await uploadELD('test')
  await time.passes(2 * MINUTE)
  // Three minutes have passed. The server has one row although the phone has two, because the old
  // copy came last and replaced the new one.
  expect((await copies()).server).toHaveLength(1)

  // No further upload is asked for here: the phone itself has to send the day again.
  await time.passes(10 * MINUTE)
  const { phone, server } = await copies()
  expect(phone).toHaveLength(2)
  expect(server).toEqual(phone)
})

test.each(['never been sent', 'gone up before, without an answer'])(
  'a log that has %s gets to the carrier from a phone that stays full, and what the office has said there stands',
  async (before) => {
    await writes(ON_DUTY, 0, 3)
    await uploadELD('test')
    await writes(OFF_DUTY, 3, 5)
    carrier.suffer({ kind: before === 'never been sent' ? 'down' : 'loses replies' })
    // In the other case nothing is sent yet, so the server doesn't know the second duty. Here it
    // has the duty, but the phone hasn't heard so.
    if (before !== 'never been sent') await uploadELD('test')
    await writes(DRIVING, 5, 6)
    // SQLite now refuses to write, as on a full phone. The third duty had to be stored before
    // this, and from here on the phone can't note in its log what the server has answered.
    await db.write('PRAGMA query_only = ON')
    carrier.suffer()
    await uploadELD('test')
    expect((await copies()).server).toHaveLength(3)

    carrier.officeEdits(getPeopleID(), at(1), { DUTYSTATUS: SLEEPER })
    // The phone still holds the first duty as ON_DUTY and can't store the office's change. Sent as
    // if it were news, its old row would undo that change.
    await uploadELD('test')
    await uploadELD('test')
    expect((await copies()).server[0].DUTYSTATUS).toBe(SLEEPER)

    await db.write('PRAGMA query_only = OFF')
    // With the database writable again, two uploads are enough for the phone to take over SLEEPER
    // and for both sides to agree on all three duties.
    await uploadELD('test')
    await uploadELD('test')
    const duties = [SLEEPER, OFF_DUTY, DRIVING].map((DUTYSTATUS) => ({ DUTYSTATUS }))
    expect(await copies()).toMatchObject({ phone: duties, server: duties, unsent: 0 })
  },
)

const edited = (row: ElogRow) => ({ ...row, reason: 'Loading' })

test.each<[string, (rows: ElogRow[]) => Partial<DayPlan>]>([
  ['changes', ([first]) => ({ updates: [edited(first)] })],
  ['deletes', ([first]) => ({ deletes: [first] })],
  ['adds', () => ({ inserts: [newRow({ status: DRIVING, starttime: at(5), endtime: at(6) })] })],
])('what the driver %s while the day is on its way goes with the next upload', async (_, plan) => {
  await writes(OFF_DUTY, 0, 3)
  await writes(ON_DUTY, 3, 5)
  // The server needs 5 seconds. The change comes after 2, the answer to the older copy after 5,
  // and the next upload after 7. If that answer marked the changed day as sent, the change would
  // stay on the phone.
  carrier.suffer({ kind: 'slow', ms: 5 * SECOND, command: SEND_ELD_LOG, times: 1 })
  void uploadELD('test')
  await time.passes(2 * SECOND)
  await change(0, plan)
  await time.passes(5 * SECOND)
  await uploadELD('test')
  const { phone, server, unsent } = await copies()
  expect(server).toEqual(phone)
  expect(unsent).toBe(0)
})

test('two drivers on one tablet send their own rows only, also when they swap while a log is on its way', async () => {
  const [renee, marcus] = [carrier.driver('Renee'), carrier.driver('Marcus')]
  signIn(renee)
  await writes(DRIVING, 0, 4, 'by Renee')
  // Renee's log is on its way for 3 seconds, and Marcus signs in after one. The answer to her
  // upload therefore comes when he is the driver.
  carrier.suffer({ kind: 'slow', ms: 3 * SECOND, command: SEND_ELD_LOG, times: 1 })
  void uploadELD('test')
  await time.passes(SECOND)
  signIn(marcus)
  await writes(SLEEPER, 0, 4, 'by Marcus')
  await time.passes(20 * SECOND)
  await uploadELD('test')
  expect((await copies(marcus.id)).server).toMatchObject([{ REASON: 'by Marcus' }])
  // Her row still waits, because an answer that comes after the swap doesn't mark it as sent. It
  // goes when she signs in again.
  expect((await copies(renee.id)).unsent).toBe(1)

  signIn(renee)
  await uploadELD('test')
  expect(await copies(renee.id)).toMatchObject({ server: [{ REASON: 'by Renee' }], unsent: 0 })
  // Marcus still has his one row at the server, so nothing of hers was filed under his name.
  expect((await copies(marcus.id)).server).toHaveLength(1)
})

test("the office's version of a day replaces the phone's, but not what the driver changes meanwhile", async () => {
  await writes(ON_DUTY, 0, 3)
  await writes(OFF_DUTY, 3, 5)
  await uploadELD('test')
  carrier.officeEdits(getPeopleID(), at(1), { REASON: 'Yard work', AUTHORITY: '' })
  // The new odometer gives the phone something to send. The answer to that upload then brings the
  // office's version.
  await change(0, ([first]) => ({ updates: [{ ...first, odometer: 5 }] }))
  carrier.suffer({ kind: 'slow', ms: 5 * SECOND, command: SEND_ELD_LOG, times: 1 })
  void uploadELD('test')
  await time.passes(2 * SECOND)
  await change(0, ([, second]) => ({ updates: [edited(second)] }))
  await time.passes(5 * SECOND)
  // The first row takes the office's text. The second was changed 2 seconds into the upload, after
  // the copy had left, and keeps the driver's text.
  expect((await copies()).phone).toMatchObject([{ REASON: 'Yard work' }, { REASON: 'Loading' }])

  await uploadELD('test')
  const { phone, server } = await copies()
  expect(server).toEqual(phone)
})

test("what the driver deletes while the office's version comes is gone there, too", async () => {
  await writes(ON_DUTY, 0, 3)
  await writes(OFF_DUTY, 3, 5)
  await uploadELD('test')
  const AUTHORITY = authorityAt('Joplin, MO -- 1 Miles N')
  carrier.officeEdits(getPeopleID(), at(4), { REASON: 'Yard work', AUTHORITY })
  // The change to the first row starts the upload, and the same row is deleted while the answer is
  // on its way. The answer, which still knows the row, mustn't bring it back.
  await change(0, ([first]) => ({ updates: [{ ...first, odometer: 5 }] }))
  carrier.suffer({ kind: 'slow', ms: 5 * SECOND, command: SEND_ELD_LOG, times: 1 })
  void uploadELD('test')
  await time.passes(2 * SECOND)
  await change(0, ([first]) => ({ deletes: [first] }))
  await time.passes(5 * SECOND)

  await uploadELD('test')
  const { phone, server, unsent } = await copies()
  // The array has to match in length, too: one row is left, and it carries the office's text
  // although the day was changed meanwhile.
  expect(phone).toMatchObject([{ REASON: 'Yard work' }])
  expect(server).toEqual(phone)
  expect(unsent).toBe(0)
})

test("a note, and a fuel stop taken out, stand beside the office's change, though the upload got no answer", async () => {
  await writes(ON_DUTY, 0, 3)
  await writes(OFF_DUTY, 3, 5)
  // A fuel stop has no length: it begins and ends at hour 1, inside the duty from 0 to 3.
  await change(1, () => ({ inserts: [newRow({ status: FUEL, starttime: at(1), endtime: at(1) })] }))
  await uploadELD('test')
  carrier.officeEdits(getPeopleID(), at(1), { REASON: 'Yard work' })
  await change(0, (rows) => ({
    updates: rows.filter(({ status }) => status === OFF_DUTY).map((row) => ({ ...row, reason: 'Lunch' })),
    deletes: rows.filter(({ status }) => status === FUEL),
  }))
  carrier.suffer({ kind: 'down' })
  // This upload fails, so the driver's note and deletion are still unsent when the office's
  // version arrives with the next one. They have to be kept apart from what the office has
  // changed.
  await uploadELD('test')
  carrier.suffer()
  await uploadELD('the answer is the version of the office')
  await uploadELD('test')
  const { phone, server } = await copies()
  expect(phone).toMatchObject([{ REASON: 'Yard work' }, { REASON: 'Lunch' }])
  expect(server).toEqual(phone)
})

test("a day that the driver signs while the office's version comes stays signed when only a note differs", async () => {
  await writes(ON_DUTY, 0, 3, 'Loading')
  await uploadELD('test')
  carrier.officeEdits(getPeopleID(), at(1), { REASON: 'Yard work' })
  await change(0, ([first]) => ({ updates: [{ ...first, odometer: 5 }] }))
  carrier.suffer({ kind: 'slow', ms: 5 * SECOND, command: SEND_ELD_LOG, times: 1 })
  void uploadELD('test')
  await time.passes(2 * SECOND)
  // The signature is set after the upload has left, so the server's answer knows nothing of it. As
  // the office has changed a text and no duty, the signature stays and the text is still taken
  // over.
  await lockElog(MIDNIGHT)
  await time.passes(5 * SECOND)
  expect((await copies()).phone).toMatchObject([{ DUTYSTATUS: CERTIFIED }, { REASON: 'Yard work' }])
})

test('a driver learns that the office has changed a day since he signed it', async () => {
  await writes(ON_DUTY, 0, 3)
  await lockElog(MIDNIGHT)
  await uploadELD('test')
  carrier.officeEdits(getPeopleID(), at(1), { DUTYSTATUS: OFF_DUTY })
  // Nothing has changed on the phone since the last upload. Without this the day would have no
  // reason to go up, and no answer would bring the office's change.
  await queueAgain(MIDNIGHT, MIDNIGHT)
  await uploadELD('test')
  const message =
    'Your log of 06/12 has been changed since you certified it. Please check it and certify it again.'
  expect(phone.dialogs.open).toMatchObject([{ message }])
})

/** The server accepts every log, and answers with these fields, too. */
function serverAnswers(reply: object): void {
  phone.http.server = () => JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', ...reply })
}

/**
 * Has just the three fields without which storedRow drops a row. Everything else, such as the
 * position, is missing.
 */
const listed = (hour: number) => ({ DUTYSTATUS: OFF_DUTY, STARTTIME: at(hour), ENDTIME: at(hour + 1) })

// A success alone doesn't confirm a day; the answer has to list rows of it. The row at -5 lies on
// the evening before, and 'ok' and null have neither a start nor an end. With FORCE_OFF the list
// would replace the phone's rows, so an empty or foreign list could otherwise wipe out the day.
test.each([
  { lists: 'nothing', reply: {} },
  { lists: 'another day', reply: { ELDLIST: [listed(-5)] } },
  { lists: 'no rows', reply: { ELDLIST: ['ok', null] } },
  { lists: 'another day as the one that counts', reply: { ELDLIST: [listed(-5)], FORCE_OFF: 1 } },
  { lists: 'nothing as what counts', reply: { ELDLIST: [], FORCE_OFF: 1 } },
])('a yes that lists $lists leaves the day waiting', async ({ reply }) => {
  await writes(DRIVING, 0, 5)
  serverAnswers(reply)
  await uploadELD('test')
  expect(await copies()).toMatchObject({ phone: [{ DUTYSTATUS: DRIVING }], unsent: 1 })
})

test("the office's version is sent back to nobody, wherever it lies", async () => {
  await writes(DRIVING, 0, 1)
  await uploadELD('test')
  await queueAgain(MIDNIGHT, MIDNIGHT)
  serverAnswers({ ELDLIST: [listed(0)], FORCE_OFF: 1 })
  await uploadELD('test')
  // The answer gives no position, so the row is named as an unidentified location. Naming it is no
  // change by the driver, and the row doesn't wait for an upload.
  const AUTHORITY = authorityAt('* Unidentified Location')
  expect(await copies()).toMatchObject({ phone: [{ DUTYSTATUS: OFF_DUTY, AUTHORITY }], unsent: 0 })
})

test("what was recorded after the end of the office's version stays, and goes to the server", async () => {
  await writes(ON_DUTY, 0, 2)
  await uploadELD('test')
  carrier.officeEdits(getPeopleID(), at(1), { DUTYSTATUS: OFF_DUTY })
  // The office knows the duty as ending at 2. On the phone it has run on until 3, and driving from
  // 3 to 5 has followed.
  await change(0, ([running]) => ({ updates: [{ ...running, endtime: at(3) }] }))
  await writes(DRIVING, 3, 5)
  await uploadELD('test')
  // The office's row covers 0 to 2. The rest of the running duty, from 2 to 3, and the driving
  // from 3 to 5 wait for the next upload.
  expect((await copies()).unsent).toBe(2)

  await uploadELD('test')
  expect((await copies()).server).toMatchObject([
    { DUTYSTATUS: OFF_DUTY, ENDTIME: at(2) },
    { DUTYSTATUS: ON_DUTY, STARTTIME: at(2), ENDTIME: at(3) },
    { DUTYSTATUS: DRIVING, STARTTIME: at(3), ENDTIME: at(5) },
  ])
})

test("a day stays whole when the office's version can't be stored", async () => {
  await writes(DRIVING, 0, 5)
  // Set after the duty is written, because it stops each insert into elog from here on. The
  // office's row can't be stored, so the removal of the phone's row mustn't last either, or the
  // day would be empty.
  await db.write("CREATE TRIGGER full BEFORE INSERT ON elog BEGIN SELECT RAISE(ABORT, 'full'); END")
  serverAnswers({ ELDLIST: [listed(0)], FORCE_OFF: 1 })
  await uploadELD('test')
  expect(await copies()).toMatchObject({ phone: [{ DUTYSTATUS: DRIVING }], unsent: 1 })
  await db.write('DROP TRIGGER full')
  await time.passes(MINUTE)
})

// A day 183 days back is still sent, and one 184 days back isn't, so there today's request stays
// the only one.
test.each([
  { waits: 'beyond the half year that is sent', daysAgo: 184, sent: 1 },
  { waits: 'that the server never confirms', daysAgo: 183, sent: 1 + 29 },
])('today and a day $waits make $sent requests', async ({ daysAgo, sent }) => {
  const old = dayDelta(MIDNIGHT, -daysAgo)
  const row = newRow({ status: ON_DUTY, starttime: old, endtime: dayDelta(old, 1) })
  await changeDay(old, () => ({ ...NO_CHANGE, inserts: [row] }))
  await writes(DRIVING, 0, 5)
  let requests = 0
  phone.http.server = () => {
    requests++
    // The list names today alone. The old day is never confirmed and keeps waiting, and the fixed
    // count shows that the upload gives up on it and doesn't ask without end.
    return JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', ELDLIST: [listed(0)] })
  }
  await uploadELD('test')
  expect(requests).toBe(sent)
})

test('of days that lie weeks apart the phone has lost rows: the server keeps them, and the phone gets them back', async () => {
  const days = [-20 * 24, -24]
  for (const day of days) {
    await writes(OFF_DUTY, day, day + 8)
    await writes(ON_DUTY, day + 8, day + 24)
  }
  await uploadELD('test')
  // Deletes the rows behind the program's back, so they are lost and not deleted by the driver.
  // The days then go up with their first 8 hours only, which mustn't make the server drop the
  // rest.
  await db.write('DELETE FROM elog WHERE status = ?', [ON_DUTY])
  await queueAgain(at(days[0]), at(days[1]))
  await uploadELD('test')
  const held = await db.read<ElogRow>('SELECT * FROM elog WHERE status = ? ORDER BY starttime', [ON_DUTY])
  const told = carrier.holdings.logs[getPeopleID()].filter(({ DUTYSTATUS }) => DUTYSTATUS === ON_DUTY)
  const begun = days.map((day) => at(day + 8))
  expect(held.map(({ starttime }) => starttime)).toEqual(begun)
  // The carrier's log isn't limited to these two days here, so it is enough that both rows are
  // among those it holds.
  expect(told.map(({ STARTTIME }) => STARTTIME)).toEqual(expect.arrayContaining(begun))
})

test('a row that stands on another day, or runs into the next one, is put right and not lost', () => {
  const row = (starttime: number, endtime: number, logdate: number) =>
    ({ ...newRow({ status: ON_DUTY, starttime, endtime, logdate }), rowid: 1 }) satisfies ElogRow
  const autumn = instantOf({ year: 2024, month: 11, day: 3 })
  // Shows the day and the end of each updated row. Rows that the plan would add, such as the part
  // beyond midnight, aren't looked at.
  const filed = (rows: ElogRow[]) => {
    const { updates, deletes } = planFiling(rows)
    return [
      ...updates.map(({ logdate, endtime }) => [calendarOf(logdate).day, endtime]),
      ...deletes.map(() => 'gone'),
    ]
  }
  expect(filed([row(at(1), at(2), MIDNIGHT)])).toEqual([])
  expect(filed([row(at(1), at(2), MIDNIGHT + MINUTE)])).toEqual([[12, at(2)]])
  expect(filed([row(at(25), at(26), MIDNIGHT)])).toEqual([[13, at(26)]])
  // From 20 to 26 the row crosses midnight, so it keeps its day and now ends at 24.
  expect(filed([row(at(20), at(26), MIDNIGHT)])).toEqual([[12, at(24)]])
  expect(filed([row(at(-1), at(8), MIDNIGHT)])).toEqual([[12, at(8)]])
  // Where the clocks go back on 3 November 2024, the day has 25 hours. A row of that length fits
  // into it and isn't cut.
  expect(filed([row(autumn, autumn + 25 * HOUR, autumn)])).toEqual([])
  // A row that ends before it begins covers no time on any day, so it is deleted.
  expect(filed([row(at(1), 0, MIDNIGHT)])).toEqual(['gone'])
})

test('a log that waited while the driver changed his home terminal goes whole, cut at its midnights', async () => {
  await writes(OFF_DUTY, 0, 24, 'at home')
  await lockElog(MIDNIGHT)
  // Midnight at the new home comes an hour later, at at(1). The row's first hour now belongs to 11
  // June and the other 23 to the 12th, so it has to be cut before it is sent.
  setHomeTimeZone(-7, false)
  await uploadELD('test')
  const rows = carrier.holdings.logs[getPeopleID()].filter(({ REASON }) => REASON === 'at home')
  expect(rows.map(({ STARTTIME, ENDTIME }) => [STARTTIME, ENDTIME])).toEqual([
    [at(0), at(1)],
    [at(1), at(24)],
  ])
  // The signature has moved along: the day that begins at the new midnight still counts as
  // certified.
  expect(await checkElogLock(at(1))).toBe(true)
})

test("rows that can't be put on their day replace none of the server's", async () => {
  await writes(OFF_DUTY, 0, 24)
  await uploadELD('test')
  await writes(ON_DUTY, 24, 48)
  setHomeTimeZone(-7, false)
  // Cutting a row at the new midnights needs an insert, which is refused here. Nothing may go up
  // then, because rows filed under the old midnights could push out what the server has.
  await db.write("CREATE TRIGGER full BEFORE INSERT ON elog BEGIN SELECT RAISE(ABORT, 'full'); END")
  await uploadELD('test')
  expect(await copies()).toMatchObject({ server: [{ DUTYSTATUS: OFF_DUTY }], unsent: 1 })
})

test('a batch request waits for its turn, any other goes at once', async () => {
  const isSent = async () => (await copies()).unsent === 0
  const seen: boolean[] = []
  // The first batch request goes, as none came before it. Three minutes later one has to wait, the
  // plain request then takes both rows along, and seven minutes after that a batch request goes
  // again.
  for (const [pause, batch] of [
    [0, true],
    [3, true],
    [0, false],
    [7, true],
  ] as const) {
    await time.passes(pause * MINUTE)
    await writes(ON_DUTY, seen.length, seen.length + 1)
    await uploadELD('test', { batch })
    seen.push(await isSent())
  }
  expect(seen).toEqual([true, false, true, true])
})

test('however many ask while the log is on its way, it goes once more, and at once', async () => {
  await writes(OFF_DUTY, 0, 3)
  carrier.suffer({ kind: 'slow', ms: 20 * SECOND, command: SEND_ELD_LOG })
  void uploadELD('test')
  await time.passes(SECOND)
  await writes(ON_DUTY, 3, 5)
  // These three come while the first upload is under way. One isn't a batch request, so the upload
  // that follows doesn't wait for a batch's turn. Two uploads of 20 seconds fit into the minute.
  for (const batch of [true, false, true]) void uploadELD('test', { batch })
  await time.passes(MINUTE)
  expect((await copies()).server).toHaveLength(2)
  // Two uploads have arrived, not four: one that was under way, and one for all three requests
  // together.
  expect(carrier.holdings.restorePoints[getPeopleID()]).toHaveLength(2)
})

test('an upload ends, although somebody asks for another one whenever all is sent', async () => {
  // The listener asks again each time it is told that all is sent. If that kept the running upload
  // going, the await below wouldn't end. The listener is removed after the test, so that it
  // doesn't act in others.
  onTestFinished(earlierDaysSent.on(() => void uploadELD('again')))
  await writes(ON_DUTY, 0, 2)
  await uploadELD('test')
  expect((await copies()).unsent).toBe(0)
})
