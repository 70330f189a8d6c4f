/*
 * Runs the log's write path: rows given as short text go in through `changeDay`, or through
 * functions such as `lockElog` and `takeServerDay`, and are read back with `readDay`. Outcome and
 * stored rows are often checked together, since a refused plan must leave the day as it was. The
 * signed-in driver, the download flag, the day summaries and the queue of failed changes are
 * shared state, so the order of calls matters, and so does each missing `await`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { setPeopleID } from '../config/signIn.ts'
import { MINUTE } from '../core/text/units.ts'
import { refused } from '../platform/tried.ts'
import { type DaySummary, eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../records/log/elogRow.ts'
import { logLoading } from '../records/log/logLoading.ts'
import { adoptRows } from './adoptRows.ts'
import { checkElogLock, lockElog, removeLogSignOff } from './certification.ts'
import { changeDay, logChanged, NO_CHANGE, readDay } from './changeDay.ts'
import { isAssumed } from './rows/claim.ts'
import { isWaiting } from './rows/heard.ts'
import { markSent, takeServerDay } from './serverCopy.ts'
import { at, DAY, row, rowsOf, textOf } from './testing/testLog.ts'

const NEXT_DAY = at('24')

beforeEach(async () => {
  await emptyPhone()
})

const add = (text: string, day = DAY) => changeDay(day, () => ({ ...NO_CHANGE, inserts: rowsOf(text, day) }))
const log = async (day = DAY) => textOf(await readDay(day), day)
const remove = (from: string, until: string) =>
  changeDay(DAY, (rows) => ({
    ...NO_CHANGE,
    deletes: rows.filter(({ starttime }) => at(from) <= starttime && starttime < at(until)),
  }))
/**
 * Touches just the rows that are stored when the plan runs. On an empty day it changes nothing, so
 * a missing note shows that the plan ran too early.
 */
const withNote = (note: string) => (rows: ElogRow[]) => ({
  ...NO_CHANGE,
  updates: rows.map((entry) => ({ ...entry, reason: note })),
})

test.each([
  { next: 'open', text: 'off?7 0-6, on 6-8', isHisWord: true },
  { next: 'signed by an older phone', text: 'off?7 0-6, on 6-8, cert 0-0', isHisWord: false },
])(
  'a rest that he signs goes on behind midnight as his word, where the next day is $next',
  async ({ text, isHisWord }) => {
    await add('on 7-17, off?7 17-24')
    await add(text, NEXT_DAY)
    expect(await lockElog(DAY)).toBe('changed')
    const [rest] = await readDay(NEXT_DAY)
    expect(isAssumed(rest)).toBe(!isHisWord)
  },
)

test('two drivers on one tablet never see each other', async () => {
  await add('on 8-9')
  setPeopleID(8)
  await add('off 8-9')
  await changeDay(DAY, withNote('mine'))
  expect(await log()).toBe('off 8-9')
  setPeopleID(7)
  expect(await readDay(DAY)).toMatchObject([{ status: 3, reason: '' }])
})

test('a change belongs to the driver who made it, also when another signs in before it is stored', async () => {
  // Without `await`, the sign-in below comes before the row is stored. `changeDay` takes the
  // driver's ID before its first pause, so the row still goes to driver 7.
  const change = add('on 8-9')
  setPeopleID(8)
  await change
  expect(await log()).toBe('')
})

test("the carrier's copy of his log never reaches the driver who signs in before it is stored", async () => {
  const taken = takeServerDay(DAY, [], copyOf('on 8-9'))
  setPeopleID(8)
  await taken
  expect(await log()).toBe('')
  setPeopleID(7)
  expect(await log()).toBe('on 8-9')
})

test('changes that come together are stored one after the other, and the same entry once', async () => {
  // All three are asked for before the first is stored, yet each plan gets the rows that its
  // predecessor left: the second insert is dropped as a double, and the third call finds one row
  // to note. Read side by side, both inserts would see an empty day.
  const outcomes = await Promise.all([add('on 8-9'), add('on 8-9'), changeDay(DAY, withNote('Loading'))])
  expect(outcomes).toEqual(['changed', 'unchanged', 'changed'])
  expect(await readDay(DAY)).toMatchObject([{ reason: 'Loading' }])
})

test('a new row may lie where another was that moves away in the same change', async () => {
  await add('on 8-9')
  // The new row has the old span of the moved one. It isn't dropped as a double, because it is
  // compared with the row as updated, 9-10, and not as stored, 8-9.
  await changeDay(DAY, ([moved]) => ({
    ...NO_CHANGE,
    updates: [{ ...moved, starttime: at('9'), endtime: at('10') }],
    inserts: rowsOf('on 8-9'),
  }))
  expect(await log()).toBe('on 8-9, on 9-10')
})

test('a certified day stays as it is, alone and within a longer change, until the driver takes it back', async () => {
  await add('on 8-9')
  expect(await lockElog(DAY)).toBe('changed')
  expect([await checkElogLock(DAY), await checkElogLock(NEXT_DAY)]).toEqual([true, false])

  // Only the first of the two days is certified. Both rows go into one transaction, so the lock on
  // DAY also keeps the row after midnight out.
  const overMidnight = [row('on 23-24'), row('on 0-1', {}, NEXT_DAY)]
  const outcomes = [
    await lockElog(DAY),
    await add('off 9-10'),
    await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: overMidnight }), { lastDay: NEXT_DAY }),
  ]
  expect(outcomes).toEqual(['unchanged', 'locked', 'locked'])
  expect([await log(), await log(NEXT_DAY)]).toEqual(['cert 0-0, on 8-9', ''])

  await removeLogSignOff(DAY)
  expect(await add('off 9-10')).toBe('changed')
})

test.each([
  { becomes: '', outcome: 'driving stands' },
  { becomes: 'drive 8-9:59, drive^ 10-11', outcome: 'driving stands' },
  { becomes: 'drive 8-10, on 10-11', outcome: 'driving stands' },
  { becomes: 'drive* 8-10, drive^ 10-11', outcome: 'driving stands' },
  { becomes: 'drive 8-9, drive 9-10, drive^ 10-11, on 11-12', outcome: 'changed' },
  { becomes: 'drive 7-11', outcome: 'changed' },
  { becomes: 'off 8-12', mayCutDriving: 'copy of the server' as const, outcome: 'changed' },
])('recorded driving that would become "$becomes": $outcome', async ({ becomes, mayCutDriving, outcome }) => {
  // The hours 8-10 and 10-11 must stay covered by driving, while `drive* 11-12` may become on
  // duty. Splitting 8-10 at 9 or widening to 7-11 keeps them covered. Ending at 9:59 loses a
  // minute, and `drive*` in place of `drive` doesn't cover.
  const recorded = 'drive 8-10, drive^ 10-11, drive* 11-12'
  await add(recorded)
  const replace = (rows: ElogRow[]) => ({ ...NO_CHANGE, deletes: rows, inserts: rowsOf(becomes) })
  expect(await changeDay(DAY, replace, { mayCutDriving })).toBe(outcome)
  expect(await log()).toBe(outcome === 'changed' ? becomes : recorded)
})

test('a day’s summary tells of a certification only once that is stored', async () => {
  steppedTime('2026-06-10T18:00')
  eldSummaryObj.days = [{ RouteDay: DAY, RouteTractorID: 5, CertDateTime: 0 } as DaySummary]
  await add('on 8-9')
  vi.spyOn(db, 'transact').mockResolvedValueOnce(refused('failed'))
  expect([await lockElog(DAY), eldSummaryObj.days[0].CertDateTime]).toEqual(['failed', 0])

  const certified = lockElog(DAY)
  // The summaries are replaced while the certification is under way. The time must land in the
  // object that is in the list afterwards, not in one picked up before.
  eldSummaryObj.days = [{ ...eldSummaryObj.days[0] }]
  expect([await certified, eldSummaryObj.days[0].CertDateTime]).toEqual(['changed', Date.now()])
  expect((await readDay(DAY))[0]).toMatchObject({ status: 4, assetid: 5 })
})

test('rows that nobody owns become the driver’s, and his own are completed without being sent again', async () => {
  await db.writeAll(
    'INSERT INTO elog (peopleid, logdate, status, starttime, endtime, uploaded) VALUES (?, ?, 0, ?, ?, 1)',
    [-1, 7, 8].map((driver, hour) => [driver, DAY, at(`${hour}`), at(`${hour + 1}`)]),
  )
  await adoptRows()
  expect(
    await db.read('SELECT peopleid, eventstatus, uploaded, timezone = 99 AS lacksZone FROM elog'),
  ).toEqual([
    { peopleid: 7, eventstatus: 0, uploaded: 0, lacksZone: 0 },
    { peopleid: 7, eventstatus: 0, uploaded: 1, lacksZone: 0 },
    { peopleid: 8, eventstatus: null, uploaded: 1, lacksZone: 1 },
  ])
})

test('a changed day goes to the server again, and still tells what that has heard of', async () => {
  await add('on 8-9, off 9-10')
  const markAll = (rows: ElogRow[]) => ({
    ...NO_CHANGE,
    updates: rows.map((entry) => ({ ...entry, uploaded: 1 })),
  })
  await changeDay(DAY, markAll, { asGiven: true })
  expect((await readDay(DAY)).map(({ uploaded }) => uploaded)).toEqual([1, 1])
  await add('drive 10-11')
  expect((await readDay(DAY)).map(({ uploaded }) => uploaded)).toEqual([1, 1, 0])

  await changeDay(DAY, markAll, { asGiven: true })
  await remove('9', '10')
  expect((await readDay(DAY)).map(isWaiting)).toEqual([true, true])
})

/**
 * Without a `rowid`, the rows count as new ones. Tests further up can use this constant, since
 * their bodies run after the whole module was evaluated.
 */
const copyOf = (text: string) => rowsOf(text).map(({ rowid, ...told }) => ({ ...told, uploaded: 1 }))

test('the server’s copy replaces what was sent and leaves what the driver did since', async () => {
  await add('off 0-8, on 8-9, inspection 8-8:10, off 9-10')
  await markSent(DAY, await readDay(DAY))
  const sent = await readDay(DAY)
  await remove('8', '9')
  await changeDay(DAY, (rows) => ({
    ...NO_CHANGE,
    updates: [{ ...rows.at(-1)!, endtime: at('11') }],
  }))
  // The duty and the inspection at 8 are in the copy, but the driver removed them after sending,
  // so they stay away. His last row, lengthened from 9-10 to 9-11, keeps just the hour that the
  // copy's `sleep 8:30-10` leaves free.
  await takeServerDay(DAY, sent, copyOf('off 0-7, sleep 7-8, on 8-9, inspection 8-8:10, sleep 8:30-10'))
  expect(await log()).toBe('off 0-7, sleep 7-8, sleep 8:30-10, off 10-11')
})

test('the server’s copy brings back no certification that was taken back meanwhile', async () => {
  await add('off 0-8')
  await lockElog(DAY)
  const sent = await readDay(DAY)
  await removeLogSignOff(DAY)
  await add('on 8-9')
  // The certification is in `sent` and in the copy but no longer on the phone, so it can be told
  // from a new one. `on 8-9` isn't in `sent`, so its absence from the copy doesn't remove it.
  await takeServerDay(DAY, sent, copyOf('off 0-8, cert 0-0'))
  expect(await log()).toBe('off 0-8, on 8-9')
})

test('what happens while the log comes from the server joins it afterwards', async () => {
  logLoading.getElogActive = true
  // Waits for the flag to fall, so awaiting it here would hold the test up before the server's
  // rows are taken.
  const change = add('on 8-9')
  await takeServerDay(DAY, [], copyOf('off 0-8'))
  expect(await log()).toBe('off 0-8')
  logLoading.getElogActive = false
  await change
  expect(await log()).toBe('off 0-8, on 8-9')
})

test('a change that failed comes before those that were asked for after it', async () => {
  steppedTime()
  vi.spyOn(db, 'transact').mockResolvedValueOnce(refused('failed'))
  // The second call tries the failed insert again before its own plan runs, and no time has to
  // pass for that. Had it overtaken the insert, its plan would have found no row to note.
  await Promise.all([add('on 8-9'), changeDay(DAY, withNote('Loading'))])
  expect(await readDay(DAY)).toMatchObject([{ reason: 'Loading' }])
})

test('later changes wait behind one that fails again, though the store would take them', async () => {
  const time = steppedTime()
  // The first refusal hits `add`, the second its retry at the start of the next call. That call
  // then fails without its plan being run. The minute that passes covers the ten seconds until
  // both are tried again, in order.
  vi.spyOn(db, 'transact').mockResolvedValueOnce(refused('failed')).mockResolvedValueOnce(refused('failed'))
  await add('on 8-9')
  expect(await changeDay(DAY, withNote('Loading'))).toBe('failed')
  await time.passes(MINUTE)
  expect(await readDay(DAY)).toMatchObject([{ reason: 'Loading' }])
})

test('a change that the store refuses is stored as soon as it can be', async () => {
  const time = steppedTime()
  const told = vi.fn()
  const stop = logChanged.on(told)
  await db.write('ALTER TABLE elog RENAME TO gone')
  expect(await add('on 8-9')).toBe('failed')
  // `once` keeps this change out of the queue, which is why the reason is still empty after the
  // retry has stored the row.
  expect(await changeDay(DAY, withNote('late'), { once: true })).toBe('failed')
  expect(told).not.toHaveBeenCalled()

  await db.write('ALTER TABLE gone RENAME TO elog')
  await time.passes(MINUTE)
  expect(await readDay(DAY)).toMatchObject([{ status: 3, reason: '' }])
  expect(told).toHaveBeenCalledWith({ day: DAY, rows: await readDay(DAY), isNews: true })
  stop()
})
