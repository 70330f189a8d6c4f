/*
 * Runs restores end to end against a simulated phone, driver and server. Each test first writes
 * and uploads two versions of a day, so that the server holds restore points, then restores one
 * through the page or directly through getLogSnapShot. Time is simulated: background work started
 * with void moves on only when time.passes() is awaited, and checks made before that would see the
 * old state.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_ELD_LOG } from '../../core/commands.ts'
import { pageStack, popPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { DRIVING, SLEEPER } from '../../records/log/elogRow.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'
import { goToLogSnapShots } from '../goToPages.ts'
import { getLogSnapShot, getLogSnapShotList, logSnapShots } from './logSnapShots.ts'
import { openLogSnapShots } from './snapShotPage.ts'

/** Yesterday's log was sent as "off 0-8, on* 8-17, off 17-24", and changed since. */
async function changedDay() {
  const world = await simulatedDay()
  const { time } = world
  const day = dayDelta(Date.now(), -1)
  // Replaces the whole day: each present row is deleted and the new log inserted, so nothing of
  // the previous version is left on the phone.
  const write = (log: string) =>
    changeDay(day, (rows) => ({ ...NO_CHANGE, deletes: rows, inserts: rowsOf(log, day) }), {
      mayCutDriving: 'copy of the server',
    })
  // The upload and the minute after each write let the server take in one version before the next
  // replaces it.
  for (const log of ['off 0-8, on* 8-17, off 17-24', 'off 0-10, drive 10-11, off 11-24']) {
    await write(log)
    void uploadELD('Test')
    await time.passes(MINUTE)
  }
  await setCurrentLogDate(day)
  const log = async () => textOf(await readDay(day), day)
  return { ...world, day, log }
}

test('the driver brings yesterday back as it was before his changes, and the server hears of it', async () => {
  const { day, log, time, driver, server } = await changedDay()
  await goToLogSnapShots()
  expect(topPage()).toBe('logsnapshots')
  const { page, selectLogSnapshot, saveLogSnapShot } = openLogSnapShots(day)
  // Opening the page has started loading the list; this second lets the answer arrive.
  await time.passes(SECOND)
  expect(logSnapShots.list[0]).toEqual({ ID: 0, T: -1, TStr: '< Select a Restore Point >', idx: 0 })

  // The last entry is the oldest point, with on* 8-17. The driving at 10-11 was logged after it,
  // so the restored duty is split into 8-10 and 11-17.
  driver.answers(logSnapShots.list.at(-1)!.TStr)
  await selectLogSnapshot()
  void saveLogSnapShot()
  await time.passes(SECOND)
  expect(await log()).toBe('off 0-8, on* 8-10, drive 10-11, on* 11-17, off 17-24')
  // The button is free again, and the page has closed itself.
  expect([page.disableRestore, topPage()]).toEqual([false, 'home'])
  // The restore changes the phone's log first. The hour leaves time for the upload, after which
  // the server must hold the same five duties: off, on, driving, on, off.
  await time.passes(HOUR)
  const atServer = server.holdings.logs[getPeopleID()].filter(
    ({ STARTTIME }) => dayDelta(STARTTIME, 0) === day,
  )
  expect(atServer.map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([0, 3, 2, 3, 0])
})

test('no driving comes back that was logged while the clock ran ahead', async () => {
  const { time, server } = await simulatedDay()
  const day = dayDelta(Date.now(), 0)
  const write = (log: string) =>
    changeDay(day, (rows) => ({ ...NO_CHANGE, deletes: rows, inserts: rowsOf(log, day) }), {
      mayCutDriving: 'copy of the server',
    })
  // The second version has no driving, so the driving at 22 exists only in the server's restore
  // point.
  for (const log of ['off 0-1, on* 1-2, off 2-22, drive 22-23', 'off 0-2']) {
    await write(log)
    void uploadELD('Test')
    await time.passes(MINUTE)
  }
  const points = server.holdings.restorePoints[getPeopleID()]
  const { at } = points.find(({ rows }) => rows.some(({ DUTYSTATUS }) => DUTYSTATUS === DRIVING))!
  expect(await getLogSnapShot(day, at)).toBe('changed')
  // The simulated clock hasn't reached 22 yet. The rows are cut at the present moment, which ends
  // the rest at a time the pattern leaves open and drops the driving.
  expect(textOf(await readDay(day), day)).toMatch(/^off 0-1, on\* 1-2, off 2-[\d:]+$/)
})

test('who leaves the page while his log is restored stays where he went', async () => {
  const { day, log, time, driver } = await changedDay()
  // Puts a page beneath the restore page, so that a wrong extra close would show: it would end at
  // home instead of elogedit.
  pageStack.pages = (['home', 'elogedit'] as const).map((name) => ({ name, options: {} }))
  await goToLogSnapShots()
  const { selectLogSnapshot, saveLogSnapShot } = openLogSnapShots(day)
  await time.passes(SECOND)
  driver.answers(logSnapShots.list.at(-1)!.TStr)
  await selectLogSnapshot()
  // Not awaited, so that the page is popped while the restore is still running.
  void saveLogSnapShot()
  void popPage()
  await time.passes(SECOND)
  expect([await log(), topPage()]).toEqual([
    'off 0-8, on* 8-10, drive 10-11, on* 11-17, off 17-24',
    'elogedit',
  ])
})

test('a restore that fails says so: day and page stay', async () => {
  const { day, log, time, driver, server, phone } = await changedDay()
  const before = await log()
  await goToLogSnapShots()
  const { page, selectLogSnapshot, saveLogSnapShot } = openLogSnapShots(day)
  await time.passes(SECOND)
  // Nothing has been picked yet, so the selection is still 0 and no request for a restore point is
  // made.
  void saveLogSnapShot()
  expect(phone.dialogs.open).toMatchObject([{ message: 'Please select Restore Point.' }])
  driver.answers('Ok')

  driver.answers(logSnapShots.list[1].TStr)
  await selectLogSnapshot()
  // The list is already loaded, so it is the fetch of the chosen point that fails.
  server.goesAway()
  void saveLogSnapShot()
  await time.passes(MINUTE)
  expect(phone.dialogs.open).toMatchObject([{ title: 'LOG SNAPSHOT' }])
  // The button must be free again, or the driver couldn't try once more.
  expect([await log(), page.disableRestore, topPage()]).toEqual([before, false, 'logsnapshots'])
})

test('a certified day can’t be restored', async () => {
  const { day, phone } = await changedDay()
  await lockElog(day)
  void goToLogSnapShots()
  // The call isn't awaited, as its message stays open until it is answered; the poll waits for
  // that message to appear.
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: 'LOG CERTIFIED' }])
})

test('who brings yesterday back while an answer is lost keeps it so, whatever the carrier has heard', async () => {
  const { time, server } = await simulatedDay()
  const day = dayDelta(Date.now(), -1)
  const send = async (log: string) => {
    await changeDay(day, (rows) => ({ ...NO_CHANGE, deletes: rows, inserts: rowsOf(log, day) }), {
      mayCutDriving: 'copy of the server',
    })
    void uploadELD('Test')
    await time.passes(10 * SECOND)
  }
  const before = 'sleep 0-8, on* 8-17, off 17-24'
  await send(before)
  // From here on the phone gets no answer to the logs it sends, so it can't tell whether the next
  // version has arrived.
  server.suffer({ kind: 'loses replies', command: SEND_ELD_LOG })
  // As the office had asked for, and he accepted.
  await send('off^ 0-8, on* 8-17, off 17-24')
  await getLogSnapShotList(day)
  const points = server.holdings.restorePoints[getPeopleID()]
  // Only the first version begins with sleep, which tells its restore point from the later one.
  const { at } = points.find(({ rows }) => rows[0]?.DUTYSTATUS === SLEEPER)!
  expect(await getLogSnapShot(day, at)).toBe('changed')
  // Ends the trouble. The hour then lets the pending uploads finish, and only after that does the
  // check show that the accepted version hasn't come back over the restored one.
  server.suffer()
  await time.passes(HOUR)
  expect(textOf(await readDay(day), day)).toBe(before)
})
