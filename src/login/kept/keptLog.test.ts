/*
 * Plays a driver who leaves this phone, works with another one or lets somebody else use this one,
 * and then signs in here again. The tests check that newer records at the carrier survive, and
 * that a duty the server hasn't heard of isn't lost. One `handset` outlives several runs of the
 * app, so what a run has stored meets the next; `atLoginPage` makes the change of runs and
 * `signsIn` a full login. Carrier, time and handset are new for each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { declare } from '../../../sim/carrier/holdings.ts'
import { logRow } from '../../../sim/carrier/logRow.ts'
import { type App, type Handset, newHandset, startApp } from '../../../sim/restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { DOWNLOAD_ELD_TO_DEVICE, GET_ELDUSER_SETTINGS } from '../../core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { timezoneList } from '../../records/app/timezoneList.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'

const [, , CENTRAL] = timezoneList

let carrier = openCarrier()
let time: SteppedTime
let handset: Handset

beforeEach(() => {
  setHomeTimeZone(-6, false)
  time = steppedTime('2026-06-10T06:00')
  carrier = openCarrier()
  handset = newHandset()
})

async function atLoginPage(last?: App): Promise<App> {
  // Signs the driver out in storage, which the next run on the same handset reads. It has to
  // happen while the old run still lives.
  await last?.storeSettings({ USERID: '', USER_KEY: '' })
  last?.life.ends()
  const app = await startApp(handset, carrier)
  await time.passes(SECOND)
  return app
}

async function signsIn(app: App, name: string): Promise<App> {
  void app.signIn(carrier.driver(name))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)
  return app
}

/** Dale's day goes on with another phone, and he signs out there. */
function drivesElsewhere(day: number): void {
  const { id, zone } = carrier.driver('Dale')
  const duty = (DUTYSTATUS: number, from: number, to: number) =>
    logRow({ DUTYSTATUS, STARTTIME: day + from * HOUR, ENDTIME: day + to * HOUR, EVENT_STATUS: 0 }, zone)
  // Earlier days stay; the rows of `day` are replaced as a whole, whatever this phone had sent for
  // it.
  const earlier = carrier.holdings.logs[id].filter(({ STARTTIME }) => STARTTIME < day)
  carrier.holdings.logs[id] = [...earlier, duty(OFF_DUTY, 0, 8), duty(DRIVING, 8, 12), duty(OFF_DUTY, 12, 13)]
  carrier.holdings.devices[id] = { details: '{"uuid":"another phone"}', isSignedIn: false }
}

/**
 * Start and end of his driving at the carrier, in hours since `day`: the row from
 * `drivesElsewhere` gives [8, 12].
 */
const hoursDriven = (day: number) =>
  carrier.holdings.logs[carrier.driver('Dale').id]
    .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === DRIVING && STARTTIME >= day)
    .map(({ STARTTIME, ENDTIME }) => [STARTTIME, ENDTIME].map((at) => (at - day) / HOUR))

const MISHAPS = {
  async 'loses its reply'(app: App) {
    // The carrier has handled the request and just its reply is lost, so the next login no longer
    // hears of the other phone.
    carrier.suffer({ kind: 'loses replies', command: GET_ELDUSER_SETTINGS, times: 1 })
    // The rejection is expected; uncaught, it would fail the test run.
    app.signIn(carrier.driver('Dale')).catch(() => 'no answer')
    await time.passes(MINUTE)
  },
  async 'finds the app out of date'(app: App) {
    const { server } = app.phone.http
    app.phone.http.server = async (url, body) =>
      String(await carrier.answer(url, body)).replace('"RELEASED_VERSION":6010', '"RELEASED_VERSION":9000')
    await expect(app.signIn(carrier.driver('Dale'))).rejects.toThrow('outdated')
    app.phone.http.server = server
  },
  async "can't drop the old log"(app: App) {
    // Deleting rows from `elog` fails while the trigger exists, though other writes go through.
    await app.db.write("CREATE TRIGGER stuck BEFORE DELETE ON elog BEGIN SELECT RAISE(ABORT, 'stuck'); END")
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone()
    await time.passes(SECOND)
    await app.db.write('DROP TRIGGER stuck')
  },
}

test.each<{ mishap: keyof typeof MISHAPS; days?: number; isLogLate?: boolean }>([
  { mishap: 'loses its reply' },
  { mishap: 'loses its reply', isLogLate: true },
  { mishap: 'finds the app out of date', days: 20 },
  { mishap: "can't drop the old log" },
])('what he drove elsewhere stays when his first login back here $mishap (%#)', async (back) => {
  // Taken before the clock moves, so the checks look at this day even after 20 days of sleep.
  const day = todayMidnight()
  const before = await signsIn(await atLoginPage(), 'Dale')
  await time.passes(2 * MINUTE)
  const app = await atLoginPage(before)
  drivesElsewhere(day)
  // From 06:00, seven hours take the clock just past 13:00, where the other phone's rows end.
  time.sleeps(7 * HOUR + (back.days ?? 0) * DAY_UNIX)

  await MISHAPS[back.mishap](app)
  // The new duty is then set before the old log has arrived, and must be joined to it once the
  // trouble ends.
  if (back.isLogLate) carrier.suffer({ kind: 'breaks', command: DOWNLOAD_ELD_TO_DEVICE })
  await signsIn(app, 'Dale')
  await app.setCurrentDuty(ON_DUTY)
  await time.passes(2 * MINUTE)
  carrier.suffer()
  await time.passes(11 * MINUTE)
  expect(hoursDriven(day)).toEqual([[8, 12]])
  expect(carrier.holdings.logs[carrier.driver('Dale').id].map(({ DUTYSTATUS }) => DUTYSTATUS).at(-1)).toBe(
    ON_DUTY,
  )
})

test('who comes back to the tablet goes on with his last duty, although the server has not heard of it', async () => {
  let app = await signsIn(await atLoginPage(), 'Dale')
  await app.setCurrentDuty(ON_DUTY)
  await time.passes(2 * MINUTE)
  // Keeps OFF_DUTY from reaching the server, so it can come back only from the phone's own log.
  carrier.suffer({ kind: 'down' })
  await app.setCurrentDuty(OFF_DUTY)
  await time.passes(2 * MINUTE)
  app = await atLoginPage(app)
  carrier.suffer()
  await signsIn(app, 'Renee')

  app = await signsIn(await atLoginPage(app), 'Dale')
  expect(app.duty.currentDuty).toBe(OFF_DUTY)
})

test('driving that the office has changed stays changed when he comes back to a phone that still knows it', async () => {
  const day = todayMidnight()
  const { id } = carrier.driver('Dale')
  const before = await signsIn(await atLoginPage(), 'Dale')
  await before.setCurrentDuty(DRIVING)
  await time.passes(3 * MINUTE)
  await before.setCurrentDuty(ON_DUTY)
  await time.passes(2 * MINUTE)
  const [[start]] = hoursDriven(day)
  // Leaves an unsent change on the phone, which still holds the row as DRIVING. Sending its
  // version back would undo the office's edit.
  carrier.suffer({ kind: 'down' })
  await before.setCurrentDuty(OFF_DUTY)
  await time.passes(2 * MINUTE)
  const app = await atLoginPage(before)
  carrier.suffer()

  carrier.officeEdits(id, day + start * HOUR, { DUTYSTATUS: ON_DUTY })
  // Another phone has taken that over.
  Object.assign(carrier.holdings, { officeDays: {} })
  carrier.holdings.devices[id] = { details: '{"uuid":"another phone"}', isSignedIn: false }
  await signsIn(app, 'Dale')
  await time.passes(11 * MINUTE)
  expect(hoursDriven(day)).toEqual([])
})

test.each(['nobody', 'Renee'])(
  'the truck that he took and the stop that he finished with another phone stay, when %s had this one meanwhile',
  async (next) => {
    const day = todayMidnight()
    const { id } = carrier.driver('Dale')
    const before = await signsIn(await atLoginPage(), 'Dale')
    // `open` and `stop` are the held objects themselves, not copies: the app sees the start, and
    // the last check reads the carrier's current state.
    const open = Object.assign(before.jobList.joblistAll[1], { ItemStart: Date.now() })
    const stop = carrier.holdings.routes[id].find((held) => held.RouteDetailID === open.RouteDetailID)!
    carrier.suffer({ kind: 'down' })
    Object.assign(before.routeData, { routeTrackingID: 'BOL-1' })
    await before.saveRouteDetails()
    await time.passes(6 * MINUTE)
    before.life.ends()
    // The run that starts now loses its sign-in, with BOL-1 and the started stop still unsent.
    carrier.suffer({ kind: 'rejects keys' })
    await startApp(handset, carrier)
    await time.passes(10 * SECOND)
    carrier.suffer()
    let app = await atLoginPage()
    // Renee's login puts Dale's routes and waiting settings into LEFT_BY_OTHERS, from where his
    // own login takes them back.
    if (next !== 'nobody') app = await atLoginPage(await signsIn(app, next))

    declare(carrier.holdings, id, day, { TRACTORID: 43, ROUTETRACKINGID: 'BOL-2' })
    const ItemArrive = '2026-06-10 06:03:00'
    Object.assign(stop, { ItemArrive, ItemDepart: ItemArrive, ItemEnd: ItemArrive })
    carrier.holdings.devices[id] = { details: '{"uuid":"another phone"}', isSignedIn: false }
    app = await signsIn(app, 'Dale')
    await time.passes(5 * MINUTE)
    const { TRACTORID, ROUTETRACKINGID } = carrier.holdings.days[id][day]
    expect([TRACTORID, ROUTETRACKINGID, app.routeData.routeTrackingID]).toEqual([43, 'BOL-2', 'BOL-2'])
    expect(stop.ItemArrive).toBe(ItemArrive)
  },
)
