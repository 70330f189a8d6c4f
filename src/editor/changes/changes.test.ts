/*
 * Follows the office's change requests from their arrival to the driver's answer, on a simulated
 * phone and server. Some requests come through the server; `officeAsksFor` writes others straight
 * to a file, which allows one request over two days. The tests compare the log, the notes, the
 * list of files and the count of requests, because an answer has to leave all of these in
 * agreement. They also cover requests that the app answers without the driver.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { keepOfficesVersion } from '../../backup/log/saveLog.ts'
import { getPeopleID, setPeopleID } from '../../config/signIn.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { lockElog, removeLogSignOff } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { notes } from '../../engine/upkeep/testing/records.ts'
import { checkForOfficeRequests } from '../../jobs/sync/reply/officeNews.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'
import { goToChangeRequests } from '../goToPages.ts'
import { isDifferent, openChangeRequests } from './logChangeRequests.ts'

/**
 * Duties with their hours of the day. A test that expects `LOG` again says that the day was left
 * alone.
 */
const LOG = 'off 0-8, on* 8-17, off 17-24'

async function afterTwoDays() {
  const world = await simulatedDay()
  // The day before yesterday, then yesterday. The order matters: `officeAsksFor` assigns its
  // versions by place, and names the file by the first day.
  const days = [2, 1].map((back) => dayDelta(todayMidnight(), -back))
  for (const day of days)
    await changeDay(day, (deletes) => ({ ...NO_CHANGE, deletes, inserts: rowsOf(LOG, day) }), {
      mayCutDriving: 'copy of the server',
    })
  // Other rows than duties are left out, so an inspection wouldn't show in these texts.
  const logs = () => Promise.all(days.map(async (day) => textOf((await readDay(day)).filter(isDutyRow), day)))

  /** The office's version of both days lies in one file, named by the first. */
  async function officeAsksFor(...versions: string[]) {
    // The first version is for `days[0]`, the second for `days[1]`. With one version the request
    // says nothing about the second day.
    const rows = versions.flatMap((version, place) => rowsOf(version, days[place]))
    const lines = rows.map((row) => JSON.stringify({ ...row, peopleid: getPeopleID(), sessionid: 17 }))
    // For 8 June 2026 the name begins with '20260608-17-', followed by the day's midnight in
    // milliseconds. The 17 is also in each row, and comes back in the notes.
    await keepOfficesVersion(`${formatDate(days[0], 'YYYYMMDD')}-17-${days[0]}.txt`, lines.join('\n'))
    await goToChangeRequests()
    const opened = openChangeRequests()
    // Gives the page time to list its files, as the next line takes the first of them.
    await world.time.passes(SECOND)
    await opened.selectRestoreFile(opened.page.fileList![0])
    return opened
  }
  return { ...world, days, logs, officeAsksFor }
}

test('what the carrier’s office asks for is shown beside the log, and stands once the driver accepts it', async () => {
  const { server, time, driver, days, logs } = await afterTwoDays()
  server.holdings.devices[getPeopleID()] = { details: '', isSignedIn: true }
  // The server needs the driver's log before the office can ask for a change in it.
  void uploadELD('Test')
  await time.passes(2 * MINUTE)
  // 9:00 lies within the duty from 8 to 17, so that is the duty the office changes.
  server.asksForChange(days[1] + 9 * 60 * MINUTE, { DUTYSTATUS: 1, REASON: 'Slept, says the dispatcher' })
  await time.passes(2 * MINUTE)
  expect(officeMessages.changeRequestCount).toBe(1)

  await goToChangeRequests()
  expect(topPage()).toBe('logchangerequests')
  const { page, selectRestoreFile, updateRestoreFile } = openChangeRequests()
  await time.passes(SECOND)
  await selectRestoreFile(page.fileList![0])
  // Status and reason differ while both times match, so the page can mark just the fields that
  // changed.
  expect(page.changeLog.filter(isDifferent)).toMatchObject([
    { status: 1, statusMatch: false, starttimeMatch: true, endtimeMatch: true, reasonMatch: false },
  ])
  expect(page.currentLog.filter(isDifferent)).toMatchObject([{ status: ON_DUTY }])

  driver.answers('Yes')
  await updateRestoreFile()
  // Only the duty that the office named has changed; the day before is as it was.
  expect(await logs()).toEqual([LOG, 'off 0-8, sleep^ 8-17, off 17-24'])
  expect(await notes('Accepted Log Change')).toEqual([
    expect.stringMatching(/^Accepted Log Change Request For 06\/09\/2026, sessionid: \d+$/),
  ])
  // An accepted request must leave both the page and the count, else the driver would be asked
  // again.
  expect([page.fileList, officeMessages.changeRequestCount]).toEqual([[], 0])
  await time.passes(2 * MINUTE)
  // The accepted change has to travel back: yesterday's first three duties at the server are now
  // off, sleeping, off.
  const atServer = server.holdings.logs[getPeopleID()].filter(({ STARTTIME }) => STARTTIME >= days[1])
  expect(atServer.slice(0, 3).map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([0, 1, 0])
})

test('of today the office asks for no more than it has changed, whatever the driver has done since', async () => {
  const { server, time, driver } = await simulatedDay()
  server.holdings.devices[getPeopleID()] = { details: '', isSignedIn: true }
  await driver.goes(ON_DUTY)
  await time.passes(10 * MINUTE)
  server.asksForChange(todayMidnight(), { REASON: 'Slept at home' })
  await time.passes(10 * MINUTE)
  // Happens after the office has asked. This newer duty must not appear as a difference, though
  // the office's version can't contain it.
  await driver.goes(OFF_DUTY)
  await time.passes(2 * MINUTE)

  await goToChangeRequests()
  const { page, selectRestoreFile } = openChangeRequests()
  await time.passes(SECOND)
  await selectRestoreFile(page.fileList![0])
  const differing = [page.changeLog, page.currentLog].map((duties) => duties.filter(isDifferent))
  // One row from each side: the duty that began at midnight, with nothing but its reason changed.
  expect(differing.flat()).toMatchObject([
    { starttime: todayMidnight(), reasonMatch: false, endtimeMatch: true },
    { starttime: todayMidnight(), reasonMatch: false, endtimeMatch: true },
  ])
})

test('a request over two days changes none when one of them is certified', async () => {
  const { phone, driver, days, logs, officeAsksFor } = await afterTwoDays()
  // Both days would change, so a half-applied request would show in the first day's log.
  const { page, updateRestoreFile } = await officeAsksFor('off 0-9, on^ 9-24', 'sleep^ 0-24')
  await lockElog(days[1])
  driver.answers('Close')
  await updateRestoreFile()
  expect(await logs()).toEqual([LOG, LOG])
  // The request stays selected, as it has been neither accepted nor rejected.
  expect(page.selected).toBeDefined()
  expect(await notes('Accepted Log Change')).toEqual([])

  // Signed while the question was open.
  await removeLogSignOff(days[1])
  // Not awaited, since the day is to be locked while the question is still open.
  const accepted = updateRestoreFile()
  await expect.poll(() => phone.dialogs.open.at(-1)?.title).toBe('ACCEPT LOG CHANGES')
  await lockElog(days[1])
  driver.answers('Yes')
  await accepted
  // The lock counts at the moment of storing, not just when the question is asked: even after
  // 'Yes' neither day changes.
  expect(await logs()).toEqual([LOG, LOG])
  expect(await notes('Accepted Log Change')).toEqual([])
})

// Cases that leave the driver's duties the same in substance: a rest of 17-24 equals 17-20 and
// 20-24 together, and neither the move nor the inspection changes a duty.
test.each([
  { differs: 'nothing', version: LOG },
  { differs: 'the number of rows for one rest', version: 'off 0-8, on* 8-17, off 17-20, off 20-24' },
  { differs: 'a special move', version: 'off 0-8, on* 8-17, yard 8-17, off 17-24' },
  { differs: 'an inspection', version: 'inspection 8-8' },
])('a request in which $differs differs is answered by the app itself', async ({ version }) => {
  const { driver, logs, officeAsksFor } = await afterTwoDays()
  driver.answers('Close')
  const { page } = await officeAsksFor(version)
  expect(await notes('Rejected Log Change Request since it already contains the changes for')).toHaveLength(1)
  // The request is gone from the list and no longer selected, so the driver has nothing to decide.
  expect([page.fileList, page.selected]).toEqual([[], undefined])
  expect(await logs()).toEqual([LOG, LOG])
})

// The first day is identical, so an app that compared just that one would reject the request by
// itself and lose the change of the second.
test('a request of which only the second day differs is left to the driver', async () => {
  const { officeAsksFor } = await afterTwoDays()
  const { page } = await officeAsksFor(LOG, 'sleep^ 0-24')
  expect(page.changeLog.filter(isDifferent)).toMatchObject([{ status: 1 }])
  expect([page.fileList?.length, await notes('Rejected Log')]).toEqual([1, []])
})

test('the driver rejects a change of a certified day', async () => {
  const { driver, days, logs, officeAsksFor } = await afterTwoDays()
  // A locked day can't take the change, but its request can still be turned down.
  await lockElog(days[0])
  const { page, rejectRestoreFile } = await officeAsksFor('on^ 0-24')
  driver.answers('No')
  await rejectRestoreFile()
  // 'No' answers the question whether to reject, so the request must remain.
  expect(page.fileList).toHaveLength(1)
  driver.answers('Yes')
  await rejectRestoreFile()
  expect(page.fileList).toEqual([])
  expect(await notes('Rejected Log')).toEqual(['Rejected Log Change Request for 06/08/2026, sessionid: 17'])
  expect(await logs()).toEqual([LOG, LOG])
})

test('who accepts a change of recorded driving hears that it stays as it was', async () => {
  const { phone, driver, days, logs, officeAsksFor } = await afterTwoDays()
  const driven = 'off 0-8, drive 8-17, off 17-24'
  // Puts recorded driving where the office will ask for on duty.
  await changeDay(days[0], (deletes) => ({ ...NO_CHANGE, deletes, inserts: rowsOf(driven, days[0]) }))
  const { updateRestoreFile } = await officeAsksFor('off 0-8, on^ 8-24')
  driver.answers('Yes')
  await updateRestoreFile()
  expect(phone.dialogs.toasts.at(-1)?.message).toContain('Driving that was recorded stays as it is')
  // The request for 8-24 takes effect around the driving: 8-17 stays, and on duty fills 17-24
  // alone.
  expect(await logs()).toEqual(['off 0-8, drive 8-17, on^ 17-24', LOG])
})

test('a colleague’s requests count for him alone, whatever his number begins with', async () => {
  const { officeAsksFor } = await afterTwoDays()
  await officeAsksFor('on^ 0-24')
  expect(officeMessages.changeRequestCount).toBe(1)
  // Drops the last digit: 1204 becomes 120, with which the colleague's number begins. A comparison
  // by the beginning of the file name would count his request here, too.
  setPeopleID(Math.floor(getPeopleID() / 10))
  await checkForOfficeRequests()
  expect(officeMessages.changeRequestCount).toBe(0)
})
