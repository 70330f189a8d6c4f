/*
 * Plays whole starts of the app on a simulated phone against a simulated carrier, with a stepped
 * clock that the tests move on. `firstStart` builds these and `workingDay` adds a signed-in driver
 * on duty. The tests then upset the carrier or the phone, call `restart` and look at the page, the
 * log rows and what the carrier holds. Phone and carrier outlast a restart, while each restart
 * gives a new app, so page and duty must be read from the app that came last.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import type { Trouble } from '../../sim/carrier/trouble.ts'
import { type App, newHandset, startApp } from '../../sim/restart/startApp.ts'
import { steppedTime } from '../../sim/time.ts'
import { GET_MOBILE_SETTINGS, GET_USER_SETTINGS } from '../core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { timezoneList } from '../records/app/timezoneList.ts'
import type { ElogRow } from '../records/log/elogRow.ts'

const [, , CENTRAL] = timezoneList

/** The duties of everybody who has worked with this phone. */
const logOf = ({ db }: App) => db.read<ElogRow>('SELECT * FROM elog WHERE status <= 3 ORDER BY starttime')

async function firstStart() {
  const time = steppedTime('2026-06-10T13:00')
  const carrier = openCarrier()
  const handset = newHandset()
  const restart = () => startApp(handset, carrier)
  const app = await restart()
  await time.passes(10 * SECOND)

  async function signIn(app: App, name: string) {
    // Awaited only at the end: the sign-in needs simulated time and the choice of a zone, so
    // awaiting it here would hang.
    const signedIn = app.signIn(carrier.driver(name))
    await time.passes(20 * SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(MINUTE)
    await signedIn
  }
  return { app, carrier, restart, time, signIn }
}

/** Dale has signed in this morning and is on duty. */
async function workingDay() {
  const start = await firstStart()
  await start.signIn(start.app, 'Dale')
  await start.app.setCurrentDuty(3)
  await start.time.passes(2 * MINUTE)
  return start
}

test('a driver signs in and has the log of the last two weeks', async () => {
  const { app } = await workingDay()
  expect(app.topPage()).toBe('home')
  expect(app.duty.currentDuty).toBe(3)
  // Fifteen dates: today and the fourteen days before it.
  expect(new Set((await logOf(app)).map(({ logdate }) => logdate)).size).toBe(15)
})

/**
 * What must not change in a finished row when the app starts again.
 */
const told = ({ status, starttime, endtime }: ElogRow) => [status, starttime, endtime]

// The case without `trouble` passes undefined to `suffer`, and later tests end a trouble in the
// same way.
test.each<{ server: string; trouble?: Trouble }>([
  { server: 'is there' },
  { server: 'is slow', trouble: { kind: 'slow', ms: 25 * SECOND } },
  { server: "can't be reached", trouble: { kind: 'down' } },
  { server: 'is hidden behind a Wi-Fi login', trouble: { kind: 'wi-fi login' } },
  { server: 'refuses', trouble: { kind: 'refuses' } },
  { server: 'refuses only the settings', trouble: { kind: 'refuses', command: GET_MOBILE_SETTINGS } },
  { server: 'breaks at who drives', trouble: { kind: 'breaks', command: GET_USER_SETTINGS } },
])('a phone that died goes on at once from the same log when the server $server', async ({ trouble }) => {
  const { app, carrier, restart, time } = await workingDay()
  const before = await logOf(app)

  carrier.suffer(trouble)
  const next = await restart()
  // One second, although the slow server needs 25 for an answer: the home page must not wait for
  // it.
  await time.passes(SECOND)
  await next.started
  expect(next.topPage()).toBe('home')
  expect(next.duty.currentDuty).toBe(3)

  await time.passes(HOUR)
  expect(next.phone.lifeCycle.reloads).toBe(0)
  const after = await logOf(next)
  // The last row is left out, as it is still running and its end moves on with the clock.
  expect(after.slice(0, -1).map(told)).toEqual(before.slice(0, -1).map(told))
  expect(after.at(-1)!.status).toBe(3)
  // After an hour the end of the running duty may lie at most a minute from now.
  expect(Math.abs(after.at(-1)!.endtime - Date.now())).toBeLessThanOrEqual(MINUTE)
})

test('a driver whose key is rejected works until the next start, signs in again and has lost nothing', async () => {
  const { app, carrier, restart, time, signIn } = await workingDay()
  carrier.suffer({ kind: 'rejects keys' })
  await time.passes(HOUR)
  // Keys have been rejected for an hour by now, yet the duty must still be taken and reach the
  // carrier after the next sign-in.
  await app.setCurrentDuty(1)
  await time.passes(HOUR)
  await app.setCurrentDuty(3)
  await time.passes(MINUTE)

  // This start meets the rejection and asks for one reload. The `restart` after it plays that
  // reload and opens at the login page.
  const { phone } = await restart()
  await time.passes(MINUTE)
  expect(phone.lifeCycle.reloads).toBe(1)
  const next = await restart()
  await time.passes(MINUTE)
  expect(next.topPage()).toBe('login')

  carrier.suffer()
  await signIn(next, 'Dale')
  await time.passes(2 * MINUTE)
  expect(next.duty.currentDuty).toBe(3)
  const today = (await logOf(next)).slice(-3)
  // The 3 from the morning, then the 1 and the 3 that were set while the key was rejected. The
  // carrier must hold the same three.
  expect(today.map(({ status }) => status)).toEqual([3, 1, 3])
  expect(carrier.holdings.logs[50211].slice(-3).map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([3, 1, 3])
})

test('whose rejected key a full phone can’t forget works on there, and signs in again once it has room', async () => {
  const { carrier, restart, time } = await workingDay()
  carrier.suffer({ kind: 'rejects keys' })
  const { phone, life, topPage } = await restart()
  // Storage and secrets both refuse, so the app can't record that the key is gone. A reload would
  // only meet the same key again, and none is expected.
  life.refusesWrites(Infinity)
  const { set } = phone.secrets
  phone.secrets.set = () => Promise.reject(new Error('full'))
  await time.passes(3 * MINUTE)
  expect([phone.lifeCycle.reloads, topPage()]).toEqual([0, 'home'])

  phone.secrets.set = set
  const next = await restart()
  await time.passes(MINUTE)
  expect(next.phone.lifeCycle.reloads).toBe(1)
})

test('on a phone that can’t keep his key nobody is signed in, and the last driver’s key is never his', async () => {
  const { app, carrier, restart, time, signIn } = await workingDay()
  const { set } = app.phone.secrets
  // The replaced `set` belongs to the phone, so it also fails in the two starts below, until it is
  // put back.
  app.phone.secrets.set = () => Promise.reject(new Error('full'))
  await app.storeSettings({ USERID: '', USER_KEY: '' })
  const next = await restart()
  await time.passes(MINUTE)
  await signIn(next, 'Renee')
  expect(next.topPage()).toBe('login')
  const later = await restart()
  await time.passes(MINUTE)
  expect(later.topPage()).toBe('login')

  later.phone.secrets.set = set
  await signIn(later, 'Renee')
  // With the carrier down, the home page can only come from a key that the phone has kept.
  carrier.suffer({ kind: 'down' })
  const last = await restart()
  await time.passes(MINUTE)
  expect(last.topPage()).toBe('home')
})

test('a login counts only with its home terminal', async () => {
  const { app, carrier, restart, time } = await firstStart()
  const goesBack = app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  expect(app.topPage()).toBe('hometimezone')
  // No zone is chosen, so the sign-in ends and leads back to the login page.
  app.choosesZone(undefined)
  await goesBack
  expect(app.topPage()).toBe('login')

  // Not awaited, as the app is started again while this sign-in still waits for its zone.
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  const next = await restart()
  await time.passes(SECOND)
  expect(next.topPage()).toBe('login')
})

test('two drivers of one tablet see and send only their own', async () => {
  const { app, carrier, restart, time, signIn } = await firstStart()
  await signIn(app, 'Renee')
  await app.setCurrentDuty(3)
  await time.settled()
  carrier.suffer({ kind: 'rejects keys' })
  await time.passes(HOUR)
  // The app it returns isn't needed: this start only lets the rejected key be noticed, so that the
  // next one opens without the first driver.
  await restart()
  await time.passes(MINUTE)

  carrier.suffer()
  const next = await restart()
  await time.passes(MINUTE)
  await signIn(next, 'Dale')
  await next.setCurrentDuty(1)
  await time.passes(HOUR)

  const [renee, dale] = ['Renee', 'Dale'].map((name) => carrier.driver(name).id)
  const dutiesOf = (person: number, log: ElogRow[]) =>
    log.filter(({ peopleid }) => peopleid === person).map(({ status }) => status)
  const log = await logOf(next)
  expect(dutiesOf(renee, log).at(-1)).toBe(3)
  // The second driver's log has a 0 of its own before the 1 that was set, instead of going on from
  // the first driver's 3.
  expect(dutiesOf(dale, log).slice(-2)).toEqual([0, 1])
  expect(carrier.holdings.logs[dale].slice(-2).map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([0, 1])
  expect(await next.db.read('SELECT peopleid FROM clockdaylog')).toEqual([{ peopleid: renee }])
  expect(carrier.holdings.received.clockedDays).toMatchObject([{ PEOPLEID: renee }])
})

test('however long the login page waits, the next driver gets nothing of the last one', async () => {
  const { app, carrier, restart, time, signIn } = await workingDay()
  const typed = '1XKYD49X0MJ123456'
  // A value that is easy to recognise should it turn up with the next driver.
  Object.assign(app.routeData, { driverEnteredVin: typed })
  await time.passes(10 * MINUTE)
  carrier.suffer({ kind: 'rejects keys' })
  await restart()
  await time.passes(MINUTE)

  carrier.suffer()
  const next = await restart()
  await time.passes(HOUR)
  await signIn(next, 'Renee')
  expect(next.routeData.driverEnteredVin).not.toBe(typed)
})

test('a driver whose log has a hole waits for the server, but not for ever', async () => {
  const { carrier, restart, time } = await workingDay()
  // Twenty hours asleep leave the hole. With 29 seconds for each answer, the start then has to
  // wait for the log.
  time.sleeps(20 * HOUR)
  carrier.suffer({ kind: 'slow', ms: 29 * SECOND })
  const next = await restart()
  await time.passes(MINUTE)
  expect(next.busy).toEqual({ isShown: true, modalMessage: 'Starting up . . . for Dale Hutchins' })
  // The wait is still shown after 60 seconds and must be over after 73.
  await time.passes(13 * SECOND)
  expect(next.busy.isShown).toBe(false)
})

test('rows without a location text each get that of their own place', async () => {
  const { app, restart, time } = await workingDay()
  const [last] = (await logOf(app)).slice(-1)
  const { logdate, starttime, endtime } = last
  await app.db.write(
    "UPDATE elog SET lat = 36.15, lon = -95.99, citydist = '', authority = '' WHERE starttime = ?",
    [starttime],
  )
  // This row has the same start but another person and place, so a text filled in by start time
  // alone would show up in both.
  await app.db.write(
    'INSERT INTO elog (peopleid, logdate, status, starttime, endtime, lat, lon) VALUES (8, ?, 3, ?, ?, 41.88, -87.63)',
    [logdate, starttime, endtime],
  )
  const next = await restart()
  await time.passes(2 * MINUTE)
  const places = await next.db.read('SELECT citydist FROM elog WHERE starttime = ? ORDER BY peopleid', [
    starttime,
  ])
  // Sorted by `peopleid`, the row of person 8 comes first and has no text; the driver's own row
  // gets its city.
  expect(places).toEqual([{ citydist: null }, { citydist: expect.stringContaining('Tulsa, OK -- ') }])
})

const QUESTION = 'ABNORMAL EXIT DETECTED'

async function startAfterCrash() {
  const { app, restart, time } = await workingDay()
  // The first app is dropped without an exit, so its APP_ABNORMALLY_EXITED of 1 is still stored.
  // Safe mode must also be allowed before `offerSafeMode` asks.
  await app.storeSettings({ ALLOW_SAFE_MODE: 1 })
  const next = await restart()
  await time.passes(SECOND)
  return { next, time }
}

test('after a crash the app starts as always when the driver lets ten seconds pass', async () => {
  const { next, time } = await startAfterCrash()
  expect(next.prompt.shown).toMatchObject({
    modalTitle: QUESTION,
    modalMsg2: 'Starting normally in 9 seconds.',
  })
  // Eleven seconds in all, one more than the countdown has.
  await time.passes(10 * SECOND)
  expect([next.prompt.shown, next.topPage(), next.appState.safeMode]).toEqual([undefined, 'home', false])
})

test('in safe mode the log goes on, also while its notice is open', async () => {
  const { next, time } = await startAfterCrash()
  // The second button, 'Start In Safe Mode'.
  next.modalButton(2)
  await time.passes(10 * MINUTE)
  expect(next.phone.dialogs.open).toMatchObject([{ title: 'SAFE MODE' }])
  expect(next.appState.safeMode).toBe(true)
  // Nobody closes the notice in these ten minutes, so a log that waited for it would end about ten
  // minutes ago.
  expect((await logOf(next)).at(-1)!.endtime).toBeGreaterThan(Date.now() - MINUTE)
})

test('after an orderly exit nobody is asked about safe mode', async () => {
  const { app, restart, time } = await workingDay()
  await app.setCurrentDuty(0)
  app.phone.lifeCycle.pressBack()
  app.phone.dialogs.answer('OK')
  await time.passes(10 * SECOND)
  // Allowed here as well, so that the missing question is due to the orderly exit and not to this
  // setting.
  await app.storeSettings({ ALLOW_SAFE_MODE: 1 })
  const next = await restart()
  await time.passes(SECOND)
  expect(next.prompt.shown).toBeUndefined()
})
