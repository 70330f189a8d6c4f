/*
 * Runs the home page's functions through simulated days: the duty clock, the menus, the count of
 * what waits for the carrier, signing out and the ways to other pages. `simulatedDay` comes first
 * in every test and hands out the driver, phone, server and clock that the test then moves. The
 * order of taps, outages and `time.passes` matters, as many tests are about what happens in
 * between. `followDutyClock` and `followWaiting` keep shared records up to date until the `stop`
 * they return is called.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { setConfigID } from '../config/settings.ts'
import { getPeopleID, setCurrentJobID, setRouteDetailID } from '../config/signIn.ts'
import { pageStack, topPage } from '../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { addDutyBeside } from '../elog/addDutyBeside.ts'
import { changeDay, logChanged, NO_CHANGE, readDay } from '../elog/changeDay.ts'
import { carrierKeys } from '../records/carrier/carrierKeys.ts'
import { duty } from '../records/log/duty.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'
import { jobList } from '../records/route/jobList.ts'
import { setLastPosition } from '../records/route/lastPosition.ts'
import { routeData } from '../records/route/routeData.ts'
import { uploadELD } from '../upload/log/logUpload.ts'
import { runBackgroundUpload } from '../upload/uploadCycle.ts'
import { goToELogPage } from './logPages.ts'
import { logOut, resendLogs, sideMenu } from './menus/sideMenu.ts'
import { clearSpecialExemption } from './menus/toolsMenu.ts'
import { getPastRoutes, goToInspection, showClockOut, showDetail, showMap } from './navigation.ts'
import { dutyBegin, dutyClock, dutyElapsed, followDutyClock } from './panels/dutyClock.ts'
import { todaysTruck } from './panels/today.ts'
import { followWaiting, waiting } from './panels/waiting.ts'

const JOPLIN = { city: 'Joplin', state: 'MO', assetid: null }

// From 23:30 an hour leads to 00:30 of the next day. A clock that started over at midnight would
// show 30 minutes here, not 60.
test('a duty runs on over midnight, and a new one counts from the tap', async () => {
  const { driver, time } = await simulatedDay({ from: '2026-06-10T23:30' })
  const stop = followDutyClock()
  await driver.goes(ON_DUTY)
  await time.passes(HOUR)
  expect(dutyElapsed()).toBeGreaterThanOrEqual(HOUR)
  expect(dutyElapsed()).toBeLessThan(HOUR + MINUTE)
  expect(dutyBegin()).toBe('06/10, 11:30 PM')

  // The log is being read when the driver taps.
  logChanged.emit({ day: todayMidnight(), rows: [], isNews: false })
  // Kept without `await`, because the clock has to jump at the tap and not when the duty is
  // stored.
  const stored = driver.goes(OFF_DUTY)
  expect(dutyClock.since).toBe(Date.now())
  // Gives the reading begun before the tap time to come back. Its rows don't know the new duty and
  // mustn't bring the old start back.
  await db.read('SELECT 1')
  expect(dutyElapsed()).toBeLessThan(MINUTE)
  await stored
  stop()
})

test('a duty is shown with the place where it began, wherever the phone is now', async () => {
  const { driver, time } = await simulatedDay({ from: '2026-06-10T23:30' })
  const stop = followDutyClock()
  await driver.goes(ON_DUTY)
  await time.passes(MINUTE)
  // Read at 23:31, because `todayMidnight()` names the next day once the hour below has passed.
  const begun = (await readDay(todayMidnight())).find(({ status }) => status === ON_DUTY)!
  setLastPosition({ city: 'Tulsa' })
  await time.passes(HOUR)
  expect(dutyClock.place).toBe(`${begun.city}, ${begun.state}`)
  stop()
})

test('a carrier can take the map out of the menu', async () => {
  await simulatedDay()
  const hasMap = () => sideMenu().groups.some(({ entries }) => entries.some(({ name }) => name === 'Map'))
  expect(hasMap()).toBe(true)
  setConfigID('DISABLE_MAP_BUTTON', 1)
  expect(hasMap()).toBe(false)
})

test('after midnight the home page shows the new day', async () => {
  const { time } = await simulatedDay({ from: '2026-06-10T23:50' })
  // Leads to 00:02. No page is opened and nothing is tapped: the new day has to load by itself.
  await time.passes(12 * MINUTE)
  expect(eLogData.loadedDay).toBe(todayMidnight())
})

test("the truck is the carrier's word until the route names one", async () => {
  await simulatedDay()
  expect(todaysTruck()).toBe('Truck 118')
  Object.assign(routeData, { routeTractorID: 42 })
  expect(todaysTruck()).toBe('Truck 124')
})

test('a picture from the home page is of the stop whose job the driver is clocked into', async () => {
  await simulatedDay()
  const picture = { title: 'Picture', page: 'camera' } as const
  await showDetail(picture)
  expect(topPage()).toBe('home')

  const { JobID, RouteDetailID } = jobList.joblistAll.find((stop) => stop.JobID > 0)!
  setCurrentJobID(JobID)
  setRouteDetailID(RouteDetailID)
  await showDetail(picture)
  expect(pageStack.pages.at(-1)).toMatchObject({ name: 'camera', options: { RouteDetailID } })
})

test('a duty that begins in the minute of the last upload waits like any other', async () => {
  const { driver, server, time } = await simulatedDay()
  // Another driver's mail waits for him.
  await db.write('INSERT INTO sendqueue (type, peopleid) VALUES (1, 50224)')
  const stop = followWaiting()
  // The ten seconds over put the upload early in a minute, and the duty, ten seconds later, into
  // that same minute.
  await time.passes(10 * MINUTE + 10 * SECOND)
  await uploadELD('test')
  server.goesAway()
  await time.passes(10 * SECOND)
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  // The driver's own duty is the one; the row of 50224 isn't his and stays out of the count.
  expect(waiting.count).toBe(1)
  stop()
})

test("an upload that was on its way when the duty changed doesn't make it sent", async () => {
  const { driver, server, time } = await simulatedDay()
  const stop = followWaiting()
  await time.passes(10 * MINUTE + 10 * SECOND)
  // Holds the upload up for 20 seconds, so the duty changes one second into it.
  server.suffer({ kind: 'slow', ms: 20 * SECOND })
  void uploadELD('test')
  await time.passes(SECOND)
  server.goesAway()
  await driver.goes(ON_DUTY)
  // Outlasts the 20 seconds, so a late success would have had its chance to mark the new duty as
  // sent.
  await time.passes(40 * SECOND)
  expect(waiting.count).toBe(1)
  stop()
})

test('what he corrects in the morning’s log waits at once, though the carrier has just heard of that time', async () => {
  const { driver, server, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  const stop = followWaiting()
  await time.passes(HOUR)
  expect(waiting.count).toBe(0)
  server.goesAway()
  const today = todayMidnight()
  // Alters a row that the carrier already has, as the count of 0 above shows. Only the edit can
  // make it wait again.
  await changeDay(today, ([first]) => ({ ...NO_CHANGE, updates: [{ ...first, reason: 'Slept at home' }] }))
  await time.passes(SECOND)
  expect(waiting.count).toBe(1)
  server.comesBack()
  await time.passes(MINUTE)
  await uploadELD('test')
  await time.passes(SECOND)
  expect(waiting.count).toBe(0)
  stop()
})

test('all is sent only when no queue holds anything of his', async () => {
  const { server, time } = await simulatedDay()
  server.goesAway()
  const stop = followWaiting()
  await time.passes(MINUTE)
  // The simulated day may hold waiting rows of its own, so only the growth is compared.
  const before = waiting.count
  for (const row of [
    'newassets (peopleid, assetid) VALUES (50211, 100000007)',
    'jobratelog (peopleid, starttimer, stoptimer) VALUES (50211, 5, 6)',
    'sendarrival (peopleid, jobid) VALUES (50211, 7)',
    'manifestupdate (peopleid, routeid) VALUES (50211, 7)',
    // It still runs, and the carrier can know no more of it.
    'jobratelog (peopleid, starttimer) VALUES (50211, 7)',
  ])
    await db.write(`INSERT INTO ${row}`)
  await time.passes(SECOND)
  // Five rows go in and four count: the timer without a `stoptimer` is left out.
  expect(waiting.count - before).toBe(4)
  stop()
})

test('the server has all but what was recorded without it', async () => {
  const { driver, phone, time } = await simulatedDay()
  const stop = followWaiting()
  await driver.goes(ON_DUTY)
  await time.passes(2 * HOUR)
  expect(waiting.count).toBe(0)

  phone.network.switchTo('none')
  await driver.goes(OFF_DUTY)
  await time.passes(MINUTE)
  expect(waiting.count).toBeGreaterThan(0)

  phone.network.switchTo('4g')
  // The working day that has ended is offered once an hour, unless he asks for it.
  void runBackgroundUpload({ force: true })
  await time.passes(15 * MINUTE)
  expect(waiting.count).toBe(0)
  stop()
})

test('today and the 14 days before it are sent again', async () => {
  await simulatedDay()
  // From 10 June these are 10 June, 27 May and 26 May: both ends of the range and the first day
  // beyond it.
  for (const days of [0, -14, -15]) {
    const day = dayDelta(todayMidnight(), days)
    await addDutyBeside({ status: OFF_DUTY, starttime: day, endtime: day + HOUR, ...JOPLIN })
  }
  // Marks all rows as sent, so that those found below can only have been queued by `resendLogs`.
  await db.write('UPDATE elog SET uploaded = 1')

  await resendLogs()
  const [{ oldest }] = await db.read<{ oldest: number }>(
    'SELECT MIN(logdate) AS oldest FROM elog WHERE uploaded <> 1',
  )
  expect(oldest).toBe(dayDelta(todayMidnight(), -14))
})

test("a regulation's notes go from the shown day, and what the driver wrote stays", async () => {
  const { driver } = await simulatedDay()
  const starttime = todayMidnight() + HOUR
  // The part between the bars is the regulation's note, the rest is the driver's own remark.
  const reason = '|16 Hour Short-Haul Exception 395.1(o)| Loading in the rain'
  await addDutyBeside({
    status: ON_DUTY,
    starttime,
    endtime: starttime + HOUR,
    city: '',
    state: '',
    assetid: null,
    reason,
  })
  // Not awaited yet: it stops at its question and goes on only after the answer in the next line.
  const cleared = clearSpecialExemption()
  driver.answers('Clear')
  await cleared
  const rows = await readDay(todayMidnight())
  expect(rows.find((row) => row.starttime === starttime)?.reason).toBe('Loading in the rain')
})

test('who signs out at work goes off duty first, or stays', async () => {
  const { driver, time } = await simulatedDay()
  await driver.goes(ON_DUTY)

  // `logOut` asks its question before it first waits, so the button can be pressed in the next
  // line.
  const stays = logOut()
  // Button 2 is Cancel, and button 1 further down is the one that leaves.
  modalButton(2)
  await stays
  expect(duty.currentDuty).toBe(ON_DUTY)

  void logOut()
  expect(prompt.shown?.modalTitle).toBe('LOGOUT')
  modalButton(1)
  await time.passes(SECOND)
  expect(duty.currentDuty).toBe(OFF_DUTY)
})

test.each([
  { HOME_COUNTRY: 0, page: 'inspection' },
  { HOME_COUNTRY: 1, page: 'inspectionca' },
])('an inspection with HOME_COUNTRY $HOME_COUNTRY is an $page', async ({ HOME_COUNTRY, page }) => {
  await simulatedDay()
  setConfigID('HOME_COUNTRY', HOME_COUNTRY)
  await goToInspection()
  expect(topPage()).toBe(page)
})

// The map and the account need the network that is switched off below. The clock-out has a title
// of its own, so its refusal isn't about the network.
test.each([
  { what: 'the map', open: showMap, title: 'NO INTERNET' },
  { what: 'the account', open: getPastRoutes, title: 'NO INTERNET' },
  { what: 'the clock-out', open: showClockOut, title: 'Clocked In' },
])('$what says why it stays shut', async ({ open, title }) => {
  const { phone } = await simulatedDay()
  phone.network.switchTo('none')
  const page = topPage()
  // Not awaited, since the call may last until someone answers the dialog, and here nobody does.
  void open()
  await expect.poll(() => phone.dialogs.open.map((dialog) => dialog.title)).toEqual([title])
  expect(topPage()).toBe(page)
})

test('the account opens for the driver and his truck', async () => {
  const { phone } = await simulatedDay()
  Object.assign(routeData, { routeTractorID: 41 })
  // The `&` has to arrive as `%26`, or it would end the key and begin another parameter.
  carrierKeys.CompanyKey = 'a&b'
  await getPastRoutes()
  expect(phone.browser.went).toEqual([
    'https://cmv.vexaeld.example/webapp/index.php?companyid=1184&companykey=a%26b&peopleid=50211&routedate=2026-06-10&assetid=41',
  ])
})

test('an empty log starts the app anew once the driver has read why', async () => {
  const { phone } = await simulatedDay()
  await db.write('DELETE FROM elog WHERE peopleid = ?', [getPeopleID()])
  // Set before the call, because `goToELogPage` ends only after the message is answered and the
  // app restarted.
  phone.dialogs.answer('Ok')
  await goToELogPage()
  expect(phone.lifeCycle.reloads).toBe(1)
})

test("a log that can't be read is no empty one", async () => {
  const { phone } = await simulatedDay()
  // Makes the check for a log fail instead of finding no rows. `hasLog` takes a failed read for a
  // log that exists, so the log page opens.
  await db.write('ALTER TABLE elog RENAME TO elog_away')
  void goToELogPage()
  await expect.poll(topPage).toBe('elogedit')
  expect(phone.dialogs.open).toEqual([])
  expect(phone.lifeCycle.reloads).toBe(0)
})
