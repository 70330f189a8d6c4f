/*
 * Drives the loading of settings against a simulated carrier and checks what reaches the records,
 * the stored settings and `tuning`. A test says through `carrier.holdings.settings` what the next
 * reply holds, and through `carrier.suffer` how the server misbehaves. Where waiting matters, it
 * takes a stepped clock before it asks, leaves the call unawaited and moves the time on by hand.
 * The table at the end goes without a carrier and gives its replies straight to `settingsOf`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../sim/carrier/driverPhone.ts'
import { unpack } from '../../sim/carrier/envelope.ts'
import { steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { getConfigID, setConfigSettingsStr, storeSettings } from '../config/settings.ts'
import { clearSignIn, getUserID, getUserKey, setUserID } from '../config/signIn.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { loadSettings } from '../config/store/loadSettings.ts'
import { build, buildOf, type EditionFlags, tuning } from '../core/build.ts'
import { GET_ASSET_LIST, GET_MOBILE_SETTINGS } from '../core/commands.ts'
import { resetRecords } from '../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { cancelAll } from '../core/time/timers.ts'
import { getELDSummary } from '../papers/summaries/daySummaries.ts'
import { appState } from '../records/app/appState.ts'
import { lte } from '../records/carrier/lte.ts'
import { mobileSettings } from '../records/carrier/mobileSettings.ts'
import { referenceLists } from '../records/carrier/referenceLists.ts'
import { uploads } from '../records/carrier/uploads.ts'
import { motion } from '../records/engine/motion.ts'
import { specialExemption } from '../records/log/specialExemption.ts'
import { getActiveJobs } from './lists/companyLists.ts'
import { loadMobileSettings, loadStartUpSettings, settingsApplied } from './mobileSettings.ts'
import type { Reply } from './request.ts'
import { type Occasion, settingsOf } from './settings/settingsReply.ts'
import server from './start.ts'

let carrier = openCarrier()

beforeEach(async () => {
  carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  // Without this, `loadMobileSettings` would only load the state of the last run and ask the
  // server for nothing.
  appState.memorySnapShotLoaded = true
})

/**
 * Ends the run and begins another on the same phone. Timers go first, so that none from the old
 * run fires into the fresh records; then the stored settings are read back. Nobody is signed in by
 * it: a test that needs a driver does that itself.
 */
async function restart(): Promise<void> {
  cancelAll()
  resetRecords()
  await loadSettings()
}

// 1e21 lies far above the largest safe integer. Whatever the carrier sends here, the period has to
// come out as 60,000 ms.
test.each(['60,000', 1e21])('an upload period of %s is a minute', async (BackgroundUpload) => {
  carrier.holdings.settings = { BackgroundUpload }
  await loadMobileSettings()
  expect(tuning.uploadPeriod).toBe(MINUTE)
})

// The text 'false' has to count as off, although a non-empty string is truthy in JavaScript.
test.each([
  { COURIER_MODE: 'false', asked: 2 },
  { COURIER_MODE: 1, asked: 0 },
])('with courier mode $COURIER_MODE a start asks for $asked of settings and trucks', async (start) => {
  const time = steppedTime()
  const commands: unknown[] = []
  // A second phone is set up so that its server can be wrapped. The sign-in and the loaded flag
  // are therefore set again below.
  const phone = await driverPhone(carrier)
  phone.http.server = (url, body) => {
    // Both commands looked for are sent compressed, so `FUNC` can be read only after unpacking.
    commands.push(unpack(body).fields.FUNC)
    return carrier.answer(url, body)
  }
  signIn(carrier.driver('Dale'))
  appState.memorySnapShotLoaded = true
  await storeSettings({ COURIER_MODE: start.COURIER_MODE })
  server.startWithDriver()
  await time.passes(MINUTE)
  // Filters the two commands, not the requests: one that is sent several times within the minute
  // still counts once.
  expect([GET_MOBILE_SETTINGS, GET_ASSET_LIST].filter((one) => commands.includes(one))).toHaveLength(
    start.asked,
  )
})

test('the carrier sets up the phone, and its settings last', async () => {
  await loadStartUpSettings()
  expect(tuning).toMatchObject({ distanceFilter: 10, fastestLocationInterval: 5000 })
  expect(mobileSettings).toMatchObject({ ResetDataOnBadUserKey: 1, Rules: { Cycle: 2 } })
  expect(getConfigID('US_CYCLE_SELECTION')).toBe(2)
  // Read from the database itself, since a value that was only in memory would be lost at the next
  // start.
  expect(await db.read('SELECT value FROM settings WHERE cfgid = ?', ['SHOW_VIOLATION_TABLET'])).toEqual([
    { value: '1' },
  ])
  await loadMobileSettings()
  expect(lte).toMatchObject({ driverName: 'Dale Hutchins', terminalCity: 'Joplin', cycle: 2 })
})

// Only a rejected key signs the driver out. A refusal, a foreign login page or silence says
// nothing about his key, so he keeps working.
test.each([
  ['rejects keys', ''],
  ['refuses', '50211'],
  ['wi-fi login', '50211'],
  ['down', '50211'],
] as const)('a server that is "%s" at the start leaves the user name "%s"', async (kind, user) => {
  // Taken before the start, because a sign-out clears it.
  const key = getUserKey()
  carrier.suffer({ kind })
  await loadStartUpSettings()
  // `user && key` expects '' for the key when the user name is '', and otherwise the key from
  // before.
  expect([getUserID(), getUserKey()]).toEqual([user, user && key])
})

// The answer is an hour away, so a call that asked would be held up until its request timed out.
// It returns at once because the user name is empty.
test('without a driver the login page waits for no settings', async () => {
  setUserID('')
  carrier.suffer({ kind: 'slow', ms: HOUR })
  await loadStartUpSettings()
  expect(mobileSettings.Rules).toBeUndefined()
})

test('what the driver sets while the request is on its way stays, and goes out with the next one', async () => {
  const time = steppedTime()
  // Makes the profile known first. Otherwise `refresh` could send a second request of its own, and
  // the slow reply wouldn't be the only one.
  await loadMobileSettings()
  carrier.suffer({ kind: 'slow', ms: 4 * SECOND, times: 1 })
  const loaded = loadMobileSettings()
  await time.passes(SECOND)
  // The request left at 0 s and its reply comes at 4 s, so this change at 1 s is newer than what
  // the carrier answers to. `lte` then differs from the copy taken when asking, and `changes`
  // stays 1.
  await setConfigSettingsStr('CYCLE', 1)
  Object.assign(lte, { companyCity: 'Carthage', changes: 1 })
  await time.passes(4 * SECOND)
  expect(await loaded).toBe(true)
  expect([getConfigID('CYCLE'), lte.companyCity, lte.changes]).toEqual([1, 'Carthage', 1])

  // Nothing changes during this request, so the profile equals the copy taken when asking, and the
  // count of changes goes back to 0.
  await loadMobileSettings()
  expect([getConfigID('CYCLE'), lte.companyCity, lte.changes]).toEqual([1, 'Carthage', 0])
})

test('a border that the driver has crossed counts until the carrier names another country', async () => {
  // Lets the carrier name a country and a cycle, and returns what the phone then works by.
  const says = async (Country: number, Cycle: number) => {
    carrier.holdings.settings = { Rules: { CompanySetRules: 'true', Country, Cycle, RestartCycle: 2 } }
    await loadMobileSettings()
    return [getConfigID('RULE_COUNTRY'), getConfigID('CYCLE'), lte.ruleCountry]
  }
  expect(await says(0, 2)).toEqual([0, 2, 0])
  // The driver crosses: country 1 with cycle 3. The carrier then repeats country 0, which is no
  // news, so his choice holds.
  await storeSettings({ RULE_COUNTRY: 1, CYCLE: 3, RESTART_CYCLE: 3 })
  expect(await says(0, 2)).toEqual([1, 3, 1])
  expect(await says(0, 1)).toEqual([1, 3, 1])
  // The carrier's new US cycle isn't lost while he is abroad. It is kept as the US selection, and
  // the cycle in use stays 3.
  expect(getConfigID('US_CYCLE_SELECTION')).toBe(1)
  // Cycle 0, an exemption, is the exception: it applies at once, though the country stays 1.
  expect(await says(0, 0)).toEqual([1, 0, 1])
  // Now the carrier names country 1 itself, so its cycle counts. That also makes the 0 in the next
  // reply a change, which brings the phone back to country 0.
  expect(await says(1, 6)).toEqual([1, 6, 1])
  expect(await says(0, 2)).toEqual([0, 2, 0])

  // The driver has signed in again: the phone has the app's first rules, and not yet his own.
  await storeSettings({ AWAITS_OWN_SETTINGS: 1, RULE_COUNTRY: 1 })
  // The carrier names the same country as before, yet it wins: while the phone awaits the driver's
  // own settings, its country 1 isn't his choice.
  expect(await says(0, 2)).toEqual([0, 2, 0])
})

test('a new password waits for the end of the set-up, and is forgotten once the carrier has it', async () => {
  // During the set-up a successful reply must not clear the password or the count of changes, or
  // the password would never go out.
  Object.assign(lte, { password: 'blue', changes: 1, quickSetupInProcess: 1 })
  await loadMobileSettings()
  expect(lte).toMatchObject({ password: 'blue', changes: 1 })

  // Changed before the request is made, so the copy taken when asking already holds 'bluebird' and
  // the arrival can be noted.
  Object.assign(lte, { password: 'bluebird', quickSetupInProcess: 0 })
  await loadMobileSettings()
  expect(lte).toMatchObject({ password: '', changes: 0 })
})

test('a late reply and a failed request after it leave the rules that the driver has chosen', async () => {
  const time = steppedTime()
  await loadMobileSettings()
  // This reply was asked for before the driver's choice at 1 s and comes after it, at 4 s. It
  // still carries the old cycle.
  carrier.suffer({ kind: 'slow', ms: 4 * SECOND })
  void loadMobileSettings()
  await time.passes(SECOND)
  await setConfigSettingsStr('CYCLE', 1)
  // The second request is to fail, which makes `refresh` apply the held settings. Those must not
  // bring back the old cycle either.
  carrier.suffer({ kind: 'slow', ms: HOUR })
  void loadMobileSettings()
  await time.passes(MINUTE)
  expect([getConfigID('CYCLE'), lte.cycle]).toEqual([1, 1])
})

test("started without a network, the app works by the carrier's last word", async () => {
  const time = steppedTime()
  await Promise.all([getELDSummary(), getActiveJobs()])
  await storeJobState('forced')
  carrier.holdings.settings = {
    Rules: { CompanySetRules: 'true', Cycle: 1 },
    SpecialExemption: 'Hurricane relief|Relief|R',
    LogUploadFrequency: 9,
  }
  await loadStartUpSettings()
  await storeSettings({ HOME_TIMEZONE: -5 })
  // Lets the timers due within this minute run, since the restart cancels whatever is still
  // waiting.
  await time.passes(MINUTE)

  await restart()
  signIn(carrier.driver('Dale'))
  await loadMemorySnapShot()
  // From here on the server gives nothing, so the values checked below can come only from what the
  // phone had stored.
  carrier.suffer({ kind: 'down' })
  await loadMobileSettings()
  expect(getConfigID('CYCLE')).toBe(1)
  expect(tuning.distanceFilter).toBe(10)
  expect(motion.BlockAppInMotion).toBe(true)
  // The exemption was sent as 'Hurricane relief|Relief|R'; its middle part is the text of the
  // button.
  expect(specialExemption.specialExemptionButton).toBe('Relief')
  // The carrier gives this frequency in minutes, the record holds milliseconds: 9 becomes 540,000.
  expect(uploads.logUploadFrequency).toBe(9 * MINUTE)
  expect(referenceLists.commodities[0].name).toBe('Livestock')
})

test('while the login page waits, nothing of the last driver comes back for the next one', async () => {
  const time = steppedTime()
  await Promise.all([getELDSummary(), loadMobileSettings()])
  await storeJobState('forced')
  // The phone keeps Dale's id although his sign-in is cleared. An id alone must not count as a
  // driver, or his stored state would be loaded while the login page waits.
  await storeSettings({ PERSON_ID: carrier.driver('Dale').id })
  await clearSignIn()

  await restart()
  void loadMobileSettings()
  await time.passes(MINUTE)
  expect([lte.driverName, mobileSettings.Rules]).toEqual(['', undefined])
})

test('whoever waits goes on after ten seconds, and late settings count all the same', async () => {
  const time = steppedTime()
  // The caller gets false at 10 s, the reply comes at 12 s. The limit ends only the waiting, not
  // the request, so at 13 s the name is there.
  carrier.suffer({ kind: 'slow', ms: 12 * SECOND })
  const loaded = loadMobileSettings()
  await time.passes(11 * SECOND)
  expect([await loaded, lte.driverName]).toEqual([false, ''])
  await time.passes(2 * SECOND)
  expect(lte.driverName).toBe('Dale Hutchins')
})

test('before the last run is back nothing is asked', async () => {
  appState.memorySnapShotLoaded = false
  const time = steppedTime()
  const loaded = loadMobileSettings()
  await time.passes(11 * SECOND)
  // The call has loaded the last run and set the flag, but asked nothing. Nothing else resolves
  // its promise, so it ends with false after ten seconds.
  expect([await loaded, appState.memorySnapShotLoaded, lte.driverName]).toEqual([false, true, ''])
})

test('only what changed starts anew, and everything when forced', async () => {
  const news = vi.fn()
  settingsApplied.on(({ positionService, uploadCycle }) => news(positionService, uploadCycle))
  await loadMobileSettings()
  await loadMobileSettings()
  await loadMobileSettings({ force: true })
  // Stands for a value that has drifted from the carrier's. Even without a server the held
  // settings put it back to 10, and this restarts the position service but not the uploads.
  tuning.distanceFilter = 1
  carrier.suffer({ kind: 'down' })
  await loadMobileSettings()
  expect(news.mock.calls).toEqual([
    [true, true],
    [false, false],
    [true, true],
    [true, false],
  ])
  expect(tuning.distanceFilter).toBe(10)
})

// Each row holds a name, a reply, the settings expected, and if needed the occasion and the
// edition's flags. Mind 0 against undefined: `Cycle: 0` is an exemption and is kept, while `Cycle:
// ''` is no cycle at all. The occasion can decide too: the unlock code '0000' is taken at the
// start, but not at a refresh.
test.each<[string, Reply, Reply, Occasion?, Partial<EditionFlags>?]>([
  ['a US cycle', { Rules: { Cycle: 4 } }, { CYCLE: 4, US_CYCLE_SELECTION: 4 }],
  ['a Canadian cycle', { Rules: { Cycle: 3 } }, { CYCLE: 3, CANADA_CYCLE_SELECTION: 3 }],
  ['a US restart', { Rules: { RestartCycle: 2 } }, { US_RESTART_CYCLE_SELECTION: 2 }],
  ['a Canadian restart', { Rules: { RestartCycle: 3 } }, { CANADA_RESTART_CYCLE_SELECTION: 3 }],
  [
    'an exemption',
    { Rules: { Cycle: 0, RestartCycle: 0, Country: 0 } },
    { CYCLE: 0, CANADA_CYCLE_SELECTION: undefined, US_RESTART_CYCLE_SELECTION: 0 },
  ],
  [
    'no restart in Canada',
    { Rules: { RestartCycle: 0, Country: 1 } },
    { RESTART_CYCLE: 0, CANADA_RESTART_CYCLE_SELECTION: 0 },
  ],
  [
    'no cycle',
    { Rules: { Cycle: '', RestartCycle: 'none' } },
    { CYCLE: undefined, RESTART_CYCLE: undefined },
  ],
  ['an empty switch', { Rules: { AllowYard: '' } }, { ALLOW_YARD: 0 }],
  ['no switch', { Rules: { ScraExemption: 'null' } }, { SCRA_EXEMPTION: undefined }],
  ['no courier mode', { CourierMode: null }, { COURIER_MODE: undefined }],
  ['no engine device pending', { PendingEngineConnection: '' }, { ENABLE_ENGINE_CONNECTION: undefined }],
  ['a fraction', { DetectAccelMotionValue: '0.35' }, { DETECT_ACCEL_MOTION_VALUE: 0.35 }],
  ['passengers', { Rules: { PassengerCarrying: 0 } }, { PASSENGER_CARRYING: 1 }, 'start', { passenger: 1 }],
  ['Canada', { ServerStatusCheck: 5 }, { SERVER_STATUS_CHECK: 86400000 }, 'start', { canadaSpecific: 1 }],
  ['nothing about an invoice system', {}, { INVOICE_SYSTEM: 0 }],
  ['no ping period', { RapidGPSFrequency: 0 }, { RAPID_GPS_FREQUENCY: undefined }],
  ['an empty answer', { UpdateFwAnySpeed: '' }, { UPDATE_FW_ANY_SPEED: undefined }],
  [
    'the empty profile',
    { lte: { updateUnidentifiedForCertified: '' } },
    { UPDATE_UNIDENTIFIED_FOR_CERTIFIED: 0 },
  ],
  [
    'zeros',
    { MOBILE_OPTIONS: { DOT_INSPECT_UNLOCK_CODE: '0000' } },
    { DOT_INSPECT_UNLOCK_CODE: '0000' },
    'start',
  ],
  ['zeros', { MOBILE_OPTIONS: { DOT_INSPECT_UNLOCK_CODE: '0000' } }, { DOT_INSPECT_UNLOCK_CODE: undefined }],
  ['no web links', { WEB_LINKS_DEFINITION: [] }, { WEB_LINKS_DEFINITION: '', WEB_LINKS_SETTINGS: '' }],
])('%s in a reply: %j sets %j', (_, reply, settings, occasion = 'refresh', flags = {}) => {
  // `build` is shared by all rows, so each one sets it, even without flags; the row before may
  // have chosen another edition.
  Object.assign(build, buildOf(flags))
  expect(settingsOf(reply, occasion)).toMatchObject(settings)
})
