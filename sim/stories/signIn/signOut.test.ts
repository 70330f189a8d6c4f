// The whole app, whose driver signs out: what the carrier holds then, and what the next driver finds.
import { expect, test } from 'vitest'
import {
  ADD_NEW_JOB,
  SEND_ASSET_LOG,
  SEND_INSPECTION_LOG,
  SEND_JOBRATE_LOG,
  SEND_NEW_ASSETS,
  SEND_SENDQUEUE,
  SET_ROUTE_DETAILS,
  SET_ROUTE_TIMES,
  SET_UNSCHEDULED_STOP,
  STORE_IMAGE_FROM_PHONE,
  STORE_SIGNATURE_FROM_PHONE,
} from '../../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { randomFrom } from '../../random.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import { faultsOfEntries } from '../../weeks/papers/atCarrier.ts'
import { DEEDS } from '../../weeks/papers/deeds.ts'
import { type Clerk, unsentWork } from '../../weeks/papers/entries.ts'

const [, , CENTRAL] = timezoneList

/**
 * One carrier and one handset serve all starts within a test, so a later start finds what an
 * earlier one left on the phone. Each start returns an App of its own, and the tests go on reading
 * the former one after it has exited.
 */
function tablet() {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T08:00')
  const [carrier, handset] = [openCarrier(), newHandset()]

  async function start(): Promise<App> {
    const app = await startApp(handset, carrier)
    await time.passes(10 * SECOND)
    return app
  }
  async function signIn(name: string): Promise<App> {
    // Each sign-in starts the app anew. It takes 10 seconds for the start, 1 until the zone is
    // chosen and 2 minutes after it, so the first one in a test ends at about 08:02:11.
    const app = await start()
    void app.signIn(carrier.driver(name))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(2 * MINUTE)
    return app
  }
  /** The office orders the app to sign the driver out. */
  async function signOut(kind = 1): Promise<void> {
    const { logOut } = await import('../../../src/login/signOut/logOut.ts')
    // Not awaited: the test itself has to step the time in which the app signs out, and some tests
    // expect that it does not get that far.
    void logOut({ kind })
  }
  /** How many minutes each of today's duties "On Duty" has at the carrier. */
  const worked = (name: string) =>
    carrier.holdings.logs[carrier.driver(name).id]
      .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === ON_DUTY && STARTTIME >= todayMidnight())
      .map(({ STARTTIME, ENDTIME }) => (ENDTIME - STARTTIME) / MINUTE)
  return { time, carrier, start, signIn, signOut, worked }
}

test('the next driver finds a login page, and nothing of the last one in his name', async () => {
  const { time, carrier, start, signIn, signOut, worked } = tablet()
  const app = await signIn('Dale')
  void app.setCurrentDuty(ON_DUTY)
  await time.passes(10 * MINUTE)
  await signOut()
  await time.passes(30 * SECOND)
  expect(app.phone.lifeCycle.exited).toBe(true)
  expect(carrier.holdings.devices[carrier.driver('Dale').id]?.isSignedIn).toBe(false)
  // The minutes are not rounded, so 10 means that the duty ended when he was signed out, and not
  // somewhere in the 30 seconds after it.
  expect(worked('Dale')).toEqual([10])
  expect((await start()).topPage()).toBe('login')

  // Her minutes are compared with those she had before, so duties that the carrier already holds
  // for her don't matter, while one of Dale's in her name would.
  const before = worked('Renee')
  const { duty } = await signIn('Renee')
  await time.passes(5 * MINUTE)
  expect([worked('Renee'), duty.currentDuty]).toEqual([before, 0])

  await signIn('Dale')
  await time.passes(MINUTE)
  // One entry of 10 shows that his duty neither grew nor was stored a second time while Renee had
  // the phone.
  expect(worked('Dale')).toEqual([10])
})

test('a stop at a location that he has just made goes up before he leaves', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  const app = await signIn('Dale')
  const made = { name: 'North Pit', commodityType: '1', position: { lat: 37.21, lon: -94.32 } }
  // The location and the stop are both made while the carrier can't be reached. It recovers only
  // just before the sign-out, which therefore has to bring up the stop together with a location
  // that the carrier does not know yet.
  carrier.suffer({ kind: 'down' })
  await app.makeLocation(made)
  const pit = app.referenceLists.activejobs.find(({ JobName }) => JobName === made.name)!
  await app.changeStops(todayMidnight(), { added: [{ place: pit, stopTime: '13:00' }] })
  carrier.suffer()
  await signOut()
  await time.passes(MINUTE)
  expect(app.phone.lifeCycle.exited).toBe(true)
  const stops = carrier.holdings.routes[carrier.driver('Dale').id].map(({ JobName }) => JobName)
  expect(stops).toContain(made.name)
})

test('who can’t leave because his phone is full reads that, and not of the network', async () => {
  const { time, signIn, signOut } = tablet()
  const { life, phone, setCurrentDuty, topPage } = await signIn('Dale')
  void setCurrentDuty(ON_DUTY)
  await time.passes(5 * MINUTE)
  // Refused without end, but only from here on: the sign-in and the duty were stored before. The
  // app has to stay on its home page and name the full phone as the reason.
  life.refusesWrites(Infinity)
  await signOut()
  await time.passes(2 * MINUTE)
  expect([topPage(), phone.dialogs.open.at(-1)?.message]).toEqual([
    'home',
    expect.stringContaining('free some space'),
  ])
})

const ENTERED_WORK = [
  ...[
    ADD_NEW_JOB,
    SEND_NEW_ASSETS,
    SET_UNSCHEDULED_STOP,
    SET_ROUTE_TIMES,
    SEND_ASSET_LOG,
    SEND_INSPECTION_LOG,
  ],
  ...[STORE_IMAGE_FROM_PHONE, STORE_SIGNATURE_FROM_PHONE, SEND_JOBRATE_LOG, SEND_SENDQUEUE],
]

test('what the carrier does not take waits for its driver, whoever has the phone meanwhile', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  const clerk: Clerk = {
    random: randomFrom(1),
    entries: [],
    passes: time.passes,
    isAppDead: () => false,
    notes: () => undefined,
  }
  /** The driver makes every kind of entry once. The answer tells what of them the carrier lacks, or has twice. */
  async function works(name: string) {
    // Both drivers share the clerk's list, so this marks where the entries of the present one
    // begin. The function returned keeps just these, and looks at the carrier's holdings anew
    // whenever it is called; so one check serves before and after the work has gone up.
    const first = clerk.entries.length
    for (const deed of DEEDS) await deed(clerk)
    const entries = clerk.entries.slice(first).filter(({ outcome }) => outcome === 'stored')
    return () => faultsOfEntries(entries, carrier.holdings, carrier.driver(name).id)
  }

  const dales = await signIn('Dale')
  // Only these commands are refused. The rest of the traffic is answered, so Dale can be signed
  // out while his entries stay behind.
  carrier.suffer({ kind: 'refuses', command: ENTERED_WORK })
  const [, stop] = dales.jobList.joblistAll
  const { RouteDetailID, routeDay, JobID: place } = stop
  const came = Date.now()
  // He arrives now, about 2 minutes and 11 seconds after 08:00, which the end of the test finds at
  // the carrier as 08:02.
  Object.assign(stop, { ItemStart: came - MINUTE, ItemArrive: came })
  dales.jobList.visits = [
    { routeDay, place, by: 'driver', came, left: 0, lat: stop.JobLat, lon: stop.JobLon },
  ]
  const arrival = () =>
    carrier.holdings.routes[carrier.driver('Dale').id].find((stop) => stop.RouteDetailID === RouteDetailID)
      ?.ItemArrive
  const faultsOfDale = await works('Dale')
  await signOut(2)
  await time.passes(2 * MINUTE)
  expect(dales.phone.lifeCycle.exited).toBe(true)
  carrier.suffer()
  // Kept for the comparison after Renee's turn. With the carrier well again but nobody signed in,
  // the 11 faults remain and his arrival is still empty there.
  const unsent = faultsOfDale()
  expect([unsent.length, arrival()]).toEqual([11, ''])

  const renees = await signIn('Renee')
  const { activejobs, assetList } = renees.referenceLists
  const made = [...activejobs.map(({ JobName }) => JobName), ...assetList.map(({ AN }) => AN)]
  // In Renee's session nothing may count as unsent, and her lists may show no location or asset
  // with a name of these kinds, though Dale's work still waits.
  expect([await unsentWork(), made.filter((name) => /^(Pit|Van|Trailer 9)/.test(name))]).toEqual([[], []])
  const faultsOfRenee = await works('Renee')
  await time.passes(5 * MINUTE)
  await signOut()
  await time.passes(30 * SECOND)
  // Hers has gone up completely, while the carrier lacks exactly what it lacked of Dale's before:
  // her session neither sent nor lost his entries.
  expect([renees.phone.lifeCycle.exited, faultsOfRenee(), faultsOfDale()]).toEqual([true, [], unsent])

  await signIn('Dale')
  await time.passes(10 * MINUTE)
  // Dale's own sign-in brings up the rest, and what Renee entered stays as it was.
  expect([faultsOfDale(), faultsOfRenee(), await unsentWork()]).toEqual([[], [], []])
  expect(arrival()).toContain('2026-06-10 08:02')
})

// A refusal is an answer, so the app tells him of it and lets him go. A server that is down gives
// none, and he has to stay. Either way the row of his route remains on the phone until the carrier
// takes it.
test.each([
  { trouble: 'refuses', leaves: true },
  { trouble: 'down', leaves: false },
] as const)(
  'a carrier whose server $trouble for his route lets him go: $leaves',
  async ({ trouble, leaves }) => {
    const { time, carrier, signIn, signOut } = tablet()
    const app = await signIn('Dale')
    carrier.suffer({ kind: trouble, command: SET_ROUTE_DETAILS })
    await signOut()
    await time.passes(65 * SECOND)
    const { logout } = await import('../../../src/records/app/logout.ts')
    const { waitingTexts } = await import('../../../src/login/signOut/texts.ts')
    const told = waitingTexts(logout.recCount).join()
    expect(told.includes('refused by your carrier')).toBe(leaves)
    await time.passes(MINUTE)
    expect(app.phone.lifeCycle.exited).toBe(leaves)
    expect(await app.db.read('SELECT routeid FROM routedetails')).toHaveLength(1)

    carrier.suffer()
    // Who has left must sign in again before his route can go up. Otherwise the app still runs,
    // and the five minutes are enough.
    if (leaves) await signIn('Dale')
    await time.passes(5 * MINUTE)
    expect(await app.db.read('SELECT routeid FROM routedetails')).toEqual([])
  },
)

test('what the office once let him go without holds him for a minute, and no longer', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  const { db } = await signIn('Dale')
  carrier.suffer({ kind: 'refuses', command: SEND_ASSET_LOG })
  // Written straight into the table, so that exactly one row waits, without any of the other work
  // that an entry through the app might bring along.
  await db.write('INSERT INTO assetlog (assetid, peopleid, type, logtime) VALUES (41, 50211, 1, 7)')
  await signOut(2)
  await time.passes(2 * MINUTE)

  const { phone, topPage } = await signIn('Dale')
  expect(topPage()).toBe('home')
  await signOut()
  // The carrier refuses to the end of the test, so only the time lets him go: he is still held
  // after 55 seconds and gone after 70.
  await time.passes(55 * SECOND)
  expect(phone.lifeCycle.exited).toBe(false)
  await time.passes(15 * SECOND)
  expect(phone.lifeCycle.exited).toBe(true)
})

// In the steps with the highest numbers the phone forgets that Dale was signed in.
test.each([1, 10, 30, 60, 120, 150, 154, 158])(
  'killed in step %i of signing out, the app loses nothing of his work',
  async (step) => {
    const { time, carrier, start, signIn, signOut, worked } = tablet()
    const app = await signIn('Dale')
    // For ten minutes his duty can't reach the carrier, so the sign-out starts with work that is
    // on the phone alone.
    carrier.suffer({ kind: 'down' })
    void app.setCurrentDuty(ON_DUTY)
    await time.passes(10 * MINUTE)
    carrier.suffer()
    // Set right before the sign-out, so that the steps are counted from there.
    app.life.endsAfter(step, 'stored')
    await signOut()
    await time.passes(30 * SECOND)
    // If the sign-out has not come as far as the chosen step, the app is ended here, so each case
    // goes on with a fresh start.
    if (!app.life.isDead()) app.life.ends()

    // The login page comes only if the phone has forgotten him. Otherwise he is still signed in,
    // and a second sign-in would hide whether the app goes on by itself.
    if ((await start()).topPage() === 'login') await signIn('Dale')
    await time.passes(5 * MINUTE)
    // At least 10, not exactly: where he stayed signed in, the duty may have run on after the
    // restart.
    expect(worked('Dale')[0]).toBeGreaterThanOrEqual(10)
  },
)

test('what he corrects of a past day on a phone that is full for a moment goes up before he leaves', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  const { life, hands, phone } = await signIn('Dale')
  const { openPastManifest } = await hands()
  const day = dayDelta(todayMidnight(), -2)
  const page = openPastManifest(day)
  // Calls the handler that v-model gives the field, as typing into it would.
  page.fieldOf('document')['onUpdate:modelValue']('BOL 2')
  // Set after the page is open and filled in, so that the single refusal meets what is stored on
  // leaving it. The correction then has to survive that and reach the carrier within the sign-out.
  life.refusesWrites(1, 'manifestupdate')
  void page.exit()
  await time.passes(SECOND)
  await signOut()
  await time.passes(30 * SECOND)
  const { id } = carrier.driver('Dale')
  expect([phone.lifeCycle.exited, carrier.holdings.days[id][day]?.ROUTETRACKINGID]).toEqual([true, 'BOL 2'])
})
