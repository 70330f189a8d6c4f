import { expect, test } from 'vitest'
import { PLACES } from '../../../sim/carrier/places.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { isSignedIn } from '../../config/signIn.ts'
import {
  GET_JOBS,
  SEND_ASSET_LOG,
  SEND_SENDQUEUE,
  SET_LOGOUT,
  STORE_SIGNATURE_FROM_PHONE,
} from '../../core/commands.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { logOut as menuLogOut } from '../../home/menus/sideMenu.ts'
import { hearOf, knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { appState } from '../../records/app/appState.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { joblist } from '../../records/route/jobList.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { endQuickSetup } from '../setUp/endQuickSetup.ts'
import { callLogOutOff, logOut } from './logOut.ts'

/** A driver at work whose log is at the office, in a phone that stays open when he leaves. */
async function atWork({ engineDevice = false } = {}) {
  const day = await simulatedDay({ engineDevice })
  if (!engineDevice) tabletPair.fobID = '0815'
  await day.driver.goes(ON_DUTY)
  await day.time.passes(5 * MINUTE)
  const waits = async (table: string) => (await db.read(`SELECT 1 FROM ${table}`)).length
  const { lifeCycle } = day.phone
  const hasLeft = () => (engineDevice ? lifeCycle.exited : lifeCycle.reloads === 1) && !isSignedIn()
  return { ...day, waits, hasLeft }
}

test('who signs out from the menu at work is off duty at the office, too, and the phone is free', async () => {
  const { time, server, hasLeft } = await atWork()
  void menuLogOut()
  modalButton(1)
  await time.passes(4 * SECOND)
  expect([topPage(), hasLeft()]).toEqual(['logoutstatus', false])
  await time.passes(30 * SECOND)
  expect([server.duties().at(-1), hasLeft()]).toEqual([OFF_DUTY, true])
  expect([configText('USER_KEY'), configText('USER_EMAIL')]).toEqual(['', ''])
})

test.each([
  { server: 'is away', trouble: { kind: 'down' } },
  { server: 'refuses', trouble: { kind: 'refuses' } },
  { server: 'is too slow', trouble: { kind: 'slow', ms: 3 * MINUTE } },
] as const)('while the server $server he stays, reads why, and can try again', async ({ trouble }) => {
  const { time, phone, driver, server, hasLeft } = await atWork()
  server.suffer(trouble)
  void logOut({ kind: 1 })
  await time.passes(70 * SECOND)
  expect([isSignedIn(), topPage(), appState.logoutInProcess]).toEqual([true, 'home', false])
  expect(phone.dialogs.open.at(-1)).toMatchObject({
    title: 'LOG OUT',
    message: expect.stringMatching(
      /^Attempting to upload to server.*Still on this phone: Days of your log \(1\)/,
    ),
  })
  driver.answers('Ok')
  server.comesBack()
  await time.passes(3 * MINUTE)

  void logOut()
  await time.passes(MINUTE)
  expect([server.duties().at(-1), hasLeft()]).toEqual([OFF_DUTY, true])
})

test('who would rather stay than wait for a network is back at once, and can leave later', async () => {
  const { time, phone, server, hasLeft } = await atWork()
  server.goesAway()
  void logOut()
  await time.passes(10 * SECOND)
  callLogOutOff()
  await time.passes(SECOND)
  expect([isSignedIn(), topPage(), phone.dialogs.open]).toEqual([true, 'home', []])

  server.comesBack()
  void logOut()
  await time.passes(MINUTE)
  expect(hasLeft()).toBe(true)
})

test.each([{ kind: 'breaks' }, { kind: 'slow', ms: 3 * MINUTE }] as const)(
  'a job list that $kind holds nobody',
  async (trouble) => {
    const { time, server, hasLeft } = await atWork()
    server.suffer({ ...trouble, command: GET_JOBS })
    void logOut()
    await time.passes(70 * SECOND)
    expect(hasLeft()).toBe(true)
  },
)

test('the truck’s records are sent, too, and who can’t leave has his engine link again', async () => {
  const { time, driver, server, hasLeft } = await atWork({ engineDevice: true })
  const unsent = () => db.read('SELECT 1 FROM periodic WHERE uploaded = 0')
  expect(engineHeard()).toBe('talks')
  server.goesAway()
  void logOut()
  await time.passes(3 * MINUTE)
  expect([isSignedIn(), engineHeard()]).toEqual([true, 'talks'])

  driver.answers('Ok')
  server.comesBack()
  void logOut()
  await time.passes(MINUTE)
  expect([hasLeft(), await unsent()]).toEqual([true, []])
})

test('nobody leaves whose last duty waits for the phone’s clock, and he reads that', async () => {
  const { time, driver, phone, server } = await atWork()
  time.sleeps(-4 * HOUR)
  await time.passes(MINUTE)
  driver.answers('Ok')
  void logOut({ kind: 1 })
  await time.passes(2 * MINUTE)
  expect([isSignedIn(), phone.dialogs.open.at(-1)?.message]).toEqual([
    true,
    expect.stringContaining('Days of your log (1)'),
  ])
  driver.answers('Ok')
  await time.passes(SECOND)
  expect(phone.dialogs.open.at(-1)?.title).toBe('WRONG DATE OR TIME')

  driver.answers('Ok')
  time.sleeps(4 * HOUR)
  await time.passes(2 * MINUTE)
  void logOut()
  await time.passes(MINUTE)
  const [{ CLOCKIN, CLOCKOUT }] = server.holdings.received.clockedDays
  expect((Number(CLOCKOUT) - Number(CLOCKIN)) / MINUTE).toBeGreaterThanOrEqual(5)
})

test('what he set up and where he stopped without a network reaches the carrier before he leaves', async () => {
  const { time, server, hasLeft } = await atWork()
  server.goesAway()
  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '2580' })
  endQuickSetup()
  const { RouteDetailID } = joblist()[1]
  hearOf([{ ...joblist()[1], ItemArrive: Date.now() }])
  await time.passes(MINUTE)
  server.comesBack()
  void logOut()
  await time.passes(MINUTE)
  expect(hasLeft()).toBe(true)
  const { profiles, routes } = server.holdings
  const held = Object.values(routes)
    .flat()
    .find((stop) => stop.RouteDetailID === RouteDetailID)
  expect([Object.values(profiles)[0].unlockCode, held?.ItemArrive]).toEqual(['2580', '2026-06-10 07:05:00'])
})

test('a stop that the office has planned while he had no network has its visit when he leaves', async () => {
  const { time, server, hasLeft } = await atWork()
  server.goesAway()
  const [{ RouteDetailID }] = server
    .plans(server.driver('Dale'), todayMidnight(), [{ place: PLACES.hayBarn, due: '07:00' }])
    .filter(({ JobID }) => JobID === PLACES.hayBarn.JobID)
  const { JobLat: lat, JobLon: lon } = PLACES.hayBarn
  const came = Date.now()
  await time.passes(10 * MINUTE)
  const halt = { by: 'track', place: 'elsewhere', came, left: Date.now(), lat, lon } as const
  setVisits([...knownVisits(), { ...halt, routeDay: todayMidnight() }])
  server.comesBack()
  void logOut()
  await time.passes(MINUTE)
  expect(hasLeft()).toBe(true)
  const held = Object.values(server.holdings.routes).flat()
  expect(held.find((stop) => stop.RouteDetailID === RouteDetailID)).toMatchObject({
    ItemArrive: '2026-06-10 07:05:00',
    ItemDepart: '2026-06-10 07:15:00',
  })
})

test('a photo that has just failed arrives before he leaves', async () => {
  const { time, phone, server, hasLeft } = await atWork()
  const photo = 'cache/tempfiles/tire.jpg'
  await phone.files.write(photo, 'a worn tire')
  await db.write(
    `INSERT INTO picture
     (peopleid, pictime, mainpic, lastupload, mainpicuploaded, annotatepicuploaded, audiofileuploaded)
     VALUES (50211, 7, ?, ?, 'N', 'Y', 'Y')`,
    [photo, Date.now()],
  )
  void logOut({ kind: 1 })
  await time.passes(MINUTE)
  expect([server.holdings.received.pictures?.length, hasLeft()]).toEqual([1, true])
})

test('a repair whose signature the carrier refuses for good keeps nobody', async () => {
  const { time, server, hasLeft, waits } = await atWork()
  server.suffer({ kind: 'down', command: STORE_SIGNATURE_FROM_PHONE })
  await db.write('INSERT INTO signature (peopleid, sigtype, timesigned, pictime) VALUES (50211, 3, 7, 7)')
  await db.write('INSERT INTO assetlog (peopleid, assetid, type, dvirsigtime) VALUES (50211, 41, 12, 7)')
  void logOut()
  await time.passes(2 * MINUTE)
  expect([await waits('assetlog'), hasLeft()]).toEqual([1, true])
})

test('nobody goes off duty and out whose truck has set off while he was asked', async () => {
  const { time } = await atWork()
  void menuLogOut()
  setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  modalButton(1)
  await time.passes(SECOND)
  expect([appState.logoutInProcess, duty.currentDuty]).toEqual([false, ON_DUTY])
})

test('a carrier that only fails to hear of it keeps nobody', async () => {
  const { time, server, hasLeft } = await atWork()
  server.suffer({ kind: 'down', command: SET_LOGOUT })
  void logOut({ kind: 1 })
  await time.passes(MINUTE)
  expect(hasLeft()).toBe(true)
})

test('whose key is rejected, as he has signed in elsewhere, is out at once; his log waits on the phone', async () => {
  const { time, driver, server, phone, waits } = await atWork()
  server.goesAway()
  await driver.goes(OFF_DUTY)
  server.comesBack()
  server.driver('Dale').key = 'of his other phone'
  void logOut()
  await time.passes(20 * SECOND)
  expect([isSignedIn(), phone.lifeCycle.reloads, phone.dialogs.open]).toEqual([false, 1, []])
  expect(await waits('elog WHERE uploaded <> 1')).toBeGreaterThan(0)
})

test('whose sign-out the phone can’t store stays signed in, here and at the carrier', async () => {
  const { time, phone, server } = await atWork()
  // One of the tables that are emptied when the driver signs out.
  await db.write('ALTER TABLE clocklog RENAME TO out_of_reach')
  const { id } = server.driver('Dale')
  server.holdings.devices[id] = { details: '{}', isSignedIn: true }
  void logOut({ kind: 1 })
  await time.passes(MINUTE)
  expect([isSignedIn(), server.holdings.devices[id].isSignedIn]).toEqual([true, true])
  expect(phone.dialogs.open.at(-1)?.message).toContain('free some space')
})

test('who has sent all leaves, though the store of the phone’s keys is full', async () => {
  const { time, phone, hasLeft } = await atWork()
  phone.secrets.set = () => Promise.reject(new Error('full'))
  void logOut()
  await time.passes(2 * MINUTE)
  expect(hasLeft()).toBe(true)
  expect([configText('USERID'), configText('DOT_INSPECT_UNLOCK_CODE')]).toEqual(['', ''])
})

test('the office and the driver sign him out once', async () => {
  const { time, phone, hasLeft } = await atWork()
  void logOut()
  await logOut({ kind: 2 })
  await time.passes(2 * MINUTE)
  expect([phone.lifeCycle.reloads, hasLeft()]).toEqual([1, true])
})

const MAIL = {
  table: 'sendqueue',
  command: SEND_SENDQUEUE,
  row: "INSERT INTO sendqueue (peopleid, type, timesent, email) VALUES (50211, 1, 7, 'officer@state.example')",
}
const INSPECTION = {
  table: 'assetlog',
  command: SEND_ASSET_LOG,
  row: 'INSERT INTO assetlog (assetid, peopleid, type, logtime) VALUES (41, 50211, 1, 7)',
}

test.each([
  { what: 'a mail', refused: MAIL, kind: 1, leaves: true },
  { what: 'an inspection', refused: INSPECTION, kind: 1, leaves: false },
  { what: 'an inspection that the office waives', refused: INSPECTION, kind: 2, leaves: true },
])(
  '$what that the carrier refuses waits on, and holds him for a minute; then he leaves: $leaves',
  async (story) => {
    const { time, server, waits, hasLeft } = await atWork()
    const { table, command, row } = story.refused
    server.suffer({ kind: 'refuses', command })
    await db.write(row)
    void logOut({ kind: story.kind })
    await time.passes(55 * SECOND)
    expect(hasLeft()).toBe(false)
    await time.passes(15 * SECOND)
    expect([hasLeft(), await waits(table)]).toEqual([story.leaves, 1])
  },
)
