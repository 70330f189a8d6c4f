/*
 * Signs a simulated driver in against a simulated carrier and checks what the phone then shows and
 * stores. `loginPage` builds a fresh carrier, phone and form and hands out the actions of
 * `openLogin`. A test bends the carrier's answer or the stored settings, starts an action, lets
 * the stepped time pass, and reads the page stack, the dialogs and the database. A login that
 * waits for a home terminal stays pending until `chooses` answers it.
 */
import { expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, storeSettings } from '../../config/settings.ts'
import { getUserKey } from '../../config/signIn.ts'
import { build, tuning } from '../../core/build.ts'
import { DOWNLOAD_ELD_TO_DEVICE } from '../../core/commands.ts'
import { pageStack, resetToPages, topPage } from '../../core/screen/pages/pageStack.ts'
import { busy } from '../../core/screen/prompts/busy.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { isLogInDoubt, noteLogJoined } from '../../elog/joinedLog.ts'
import { type HomeTimeZone, timezoneList } from '../../records/app/timezoneList.ts'
import type { Reply } from '../../server/request.ts'
import { openLogin } from './loginPage.ts'

const [, , CENTRAL] = timezoneList

/** Dale has filled in the form. The server's answer to him has the `changes`. */
async function loginPage(changes: Reply = {}) {
  const time = steppedTime('2026-06-10T13:00')
  onTestFinished(cancelAll)
  const carrier = openCarrier()
  const phone = await driverPhone(carrier)
  phone.http.server = async (url, body) => {
    const answer = await carrier.answer(url, body)
    const isLogin = typeof answer === 'string' && answer.includes('"USERKEY"')
    // A change with the value undefined removes its field from the answer, because JSON.stringify
    // leaves such fields out; null and '' are sent as they are. Other requests get the carrier's
    // answer unaltered.
    return isLogin ? JSON.stringify({ ...JSON.parse(answer), ...changes }) : answer
  }
  await resetToPages('home', 'login')
  const dale = carrier.driver('Dale')
  const form = { email: dale.email, password: dale.password, retyped: '', isNew: false }
  const page = { remembersZone: false }
  const { eldLogin, forgotPassword } = openLogin(form, page)

  return {
    carrier,
    phone,
    time,
    dale,
    form,
    page,
    forgotPassword,
    // Starts the login without awaiting it: it may be waiting for a dialog or a zone, which the
    // test has yet to answer.
    async signsIn() {
      void eldLogin()
      await time.passes(SECOND)
    },
    // Calls the callback that the page on top was opened with, so a page that asks for the zone
    // must be there; otherwise there is nothing to call. Without a zone the attempt ends, and the
    // driver can sign in again.
    async chooses(zone?: HomeTimeZone) {
      const choose = pageStack.pages.at(-1)!.options.choose as (choice: typeof zone) => void
      choose(zone)
      await time.passes(SECOND)
    },
  }
}

/**
 * An unsent row of one minute from the start of the day. The reason 'old' marks it, so
 * `ownersOfOldRows` doesn't count rows that the app itself writes.
 */
const OLD_ROW = `INSERT INTO elog (peopleid, logdate, starttime, endtime, status, uploaded, reason)
  VALUES (?1, ?2, ?2, ?2 + 60000, 3, 0, 'old')`
const leaveOldRow = (person: number) => db.write(OLD_ROW, [person, todayMidnight()])
const ownersOfOldRows = async () =>
  (await db.read<{ peopleid: number }>("SELECT peopleid FROM elog WHERE reason = 'old'")).map(
    ({ peopleid }) => peopleid,
  )

test('an app that is out of date stores and deletes nothing, and leads to the store', async () => {
  // The answer also orders the log to be cleared. That the row outlives it shows that the version
  // counts before the order does.
  const { phone, dale, signsIn } = await loginPage({ RELEASED_VERSION: 9000, CLEAR_ELD_ON_LOGIN: 1 })
  await leaveOldRow(dale.id)
  phone.dialogs.answer('Ok')
  await signsIn()
  expect(await ownersOfOldRows()).toEqual([dale.id])
  expect([topPage(), busy.isShown, getUserKey()]).toEqual(['login', false, ''])
  expect(phone.browser.went).toEqual(['store'])
})

// An empty key and a missing id both end as 'no answer' in `hear`, which lifts the cover before it
// shows the message.
test.each([{ USERKEY: '' }, { PeopleID: null }])('an answer with %o signs nobody in', async (changes) => {
  const { phone, signsIn } = await loginPage(changes)
  await signsIn()
  expect([topPage(), busy.isShown]).toEqual(['login', false])
  expect(phone.dialogs.open).toMatchObject([{ title: 'No Data Connection' }])
})

test.each([
  { answer: 'Cancel', page: 'login', notes: [] },
  { answer: 'Log In Here', page: 'hometimezone', notes: [{ peopleid: 50211 }] },
])('"$answer" to taking the account from another device', async ({ answer, page, notes }) => {
  const { carrier, phone, dale, signsIn } = await loginPage()
  carrier.holdings.devices[dale.id] = { details: '{"uuid":"another phone"}', isSignedIn: true }
  phone.dialogs.answer(answer)
  await signsIn()
  expect([topPage(), busy.isShown]).toEqual([page, false])
  expect(await db.read("SELECT peopleid FROM eventlog WHERE msg LIKE 'User confirmed%'")).toEqual(notes)
})

test.each([
  { carrierSays: 'nothing of his log', order: 0, stays: ['Dale', 'Renee'], backup: 'his' },
  // The driver's last backup isn't replaced then.
  { carrierSays: 'that it is to begin anew', order: 1, stays: ['Renee'], backup: '' },
])(
  'after another phone, when the carrier says $carrierSays, the log of $stays stays, also after two attempts',
  async (back) => {
    const { carrier, dale, signsIn, chooses } = await loginPage({ CLEAR_ELD_ON_LOGIN: back.order })
    const renee = carrier.driver('Renee')
    await Promise.all([leaveOldRow(dale.id), leaveOldRow(renee.id)])
    await storeSettings({
      PERSON_ID: dale.id,
      CURRENT_DUTY: 3,
      SPECIAL_MOVE_TYPE: 1,
      LOG_BACKUPS_TODAY: 'his',
    })
    // Signed out there, so no question comes up as in the test above, yet the uuid isn't one of
    // this phone's ids.
    carrier.holdings.devices[dale.id] = { details: '{"uuid":"another phone"}', isSignedIn: false }

    await signsIn()
    await chooses(undefined)
    await signsIn()
    expect(await ownersOfOldRows()).toEqual(back.stays.map((name) => carrier.driver(name).id))
    // Renee's log would be in doubt too if the first attempt still counted as unfinished, because
    // `noteLoginBegun` then doubts the logs of everybody on the phone. `settleLastRun` ends that
    // state before the driver is asked for his zone.
    expect([isLogInDoubt(dale.id), isLogInDoubt(renee.id)]).toEqual([true, false])
    expect(configText('LOG_BACKUPS_TODAY')).toBe(back.backup)
    await chooses(CENTRAL)
    expect(topPage()).toBe('home')
    expect([configNumber('CURRENT_DUTY'), configNumber('SPECIAL_MOVE_TYPE')]).toEqual([0, 0])
  },
)

test('a phone that has lost its id since the last login keeps the log', async () => {
  const { phone, dale, signsIn, chooses } = await loginPage()
  // This login stores the phone's present id in OWN_DEVICE_IDS, by which it recognizes itself
  // further down.
  await signsIn()
  await chooses(undefined)
  await leaveOldRow(dale.id)

  const details = await phone.device.details()
  // The carrier takes the new id for another device and asks. The phone itself finds the old id in
  // its list, so the row stays.
  phone.device.details = async () => ({ ...details, uniqueId: 'made anew' })
  phone.dialogs.answer('Log In Here')
  await signsIn()
  expect(topPage()).toBe('hometimezone')
  expect(await ownersOfOldRows()).toEqual([dale.id])
})

test('whoever signs in again on a phone that has lost his log sends none before the carrier has told it', async () => {
  const { dale, signsIn, chooses } = await loginPage()
  await signsIn()
  await chooses(undefined)
  // Lifts any doubt from the first login, so the one found at the end comes from the second: the
  // phone holds no row of his.
  await noteLogJoined(dale.id)
  await signsIn()
  expect(isLogInDoubt(dale.id)).toBe(true)
})

test('whose phone fills up while he chooses his home terminal reads that, and logs in when there is room', async () => {
  const { phone, signsIn, chooses } = await loginPage()
  await signsIn()
  // SQLite refuses writes from here on but still reads, like a phone without room. It starts after
  // the server's answer is dealt with, so the failure falls on the zone choice.
  await db.write('PRAGMA query_only = 1')
  await chooses(CENTRAL)
  expect([topPage(), busy.isShown, getUserKey()]).toEqual(['login', false, ''])
  expect(phone.dialogs.open).toMatchObject([{ title: 'NOT STORED' }])
  phone.dialogs.answer('Ok')

  await db.write('PRAGMA query_only = 0')
  await signsIn()
  await chooses(CENTRAL)
  expect(topPage()).toBe('home')
})

test('the home terminal is remembered for its driver and nobody else, and his address once', async () => {
  const { carrier, form, page, dale, signsIn, chooses } = await loginPage()
  // The stored address contains his own as a part. Comparing whole entries must still add his.
  await storeSettings({ PERSON_ID: dale.id, SEND_EMAIL_LIST: `old.${dale.email}` })
  page.remembersZone = true
  await signsIn()
  await chooses(CENTRAL)
  // The zone's place in the list counted from one: CENTRAL is third. 0 means that nothing is
  // remembered, as `openLogin` reads it.
  expect(configNumber('REMEMBER_TIME_ZONE_ON_LOGIN')).toBe(3)

  await resetToPages('home', 'login')
  await signsIn()
  expect(topPage()).toBe('home')
  expect(configText('SEND_EMAIL_LIST')).toBe(`old.${dale.email};${dale.email}`)

  await resetToPages('home', 'login')
  Object.assign(form, { email: carrier.driver('Renee').email, password: carrier.driver('Renee').password })
  await signsIn()
  expect(topPage()).toBe('hometimezone')
})

test.each([
  { API_TIMEOUT: 45_000, timeout: 45_000 },
  { API_TIMEOUT: undefined, timeout: 20_000 },
])('with the time-out $API_TIMEOUT requests wait $timeout ms', async ({ API_TIMEOUT, timeout }) => {
  const { signsIn, chooses } = await loginPage({ API_TIMEOUT })
  tuning.apiTimeout = 20_000
  await signsIn()
  await chooses(CENTRAL)
  expect(tuning.apiTimeout).toBe(timeout)
})

test('a log that is slow to come covers the screen for a minute at most', async () => {
  const { carrier, time, signsIn, chooses } = await loginPage()
  await signsIn()
  // Set after the login has been answered, and slows the log alone. After 61 seconds of the ten
  // minutes the cover is gone, with the download still under way.
  carrier.suffer({ kind: 'slow', ms: 10 * MINUTE, command: DOWNLOAD_ELD_TO_DEVICE })
  await chooses(CENTRAL)
  expect(busy).toEqual({ isShown: true, modalMessage: 'ELD Data Loading - 0% complete' })
  await time.passes(MINUTE)
  expect(busy.isShown).toBe(false)
})

test.each([
  { when: 'the server is there', trouble: undefined, title: 'SENDING PASSWORD' },
  { when: 'it refuses', trouble: { kind: 'refuses' } as const, title: 'FAILED' },
  { when: 'it is away', trouble: { kind: 'down' } as const, title: 'FAILED' },
])('who forgot his password reads $title when $when', async ({ trouble, title }) => {
  const { carrier, phone, time, forgotPassword } = await loginPage()
  carrier.suffer(trouble)
  void forgotPassword()
  await time.passes(6 * SECOND)
  expect(phone.dialogs.open).toMatchObject([{ title }])
  expect(busy.isShown).toBe(false)
})

test('an app store’s reviewer is asked for no home terminal', async () => {
  const { dale, signsIn } = await loginPage()
  // Dale stands second in the list and in capitals, so entries must be compared one by one and
  // regardless of case.
  build.storeReviewAccounts = `review@store.example, ${dale.email.toUpperCase()}`
  await signsIn()
  expect([topPage(), configNumber('REMEMBER_TIME_ZONE_ON_LOGIN')]).toEqual(['home', 4])
})
