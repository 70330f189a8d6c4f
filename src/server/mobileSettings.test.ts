import { beforeEach, expect, test, vi } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { getConfigID, setConfigSettingsStr } from '../config/settings.ts'
import { getUserID, getUserKey, setUserID } from '../config/signIn.ts'
import { build, buildOf, type EditionFlags, tuning } from '../core/build.ts'
import { HOUR, SECOND } from '../core/units.ts'
import { appState } from '../records/appState.ts'
import { lte } from '../records/lte.ts'
import { mobileSettings } from '../records/mobileSettings.ts'
import { loadMobileSettings, loadStartUpSettings, settingsApplied } from './mobileSettings.ts'
import type { Reply } from './request.ts'
import { type Occasion, settingsOf } from './settingsReply.ts'

let carrier = openCarrier()

beforeEach(async () => {
  carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  appState.memorySnapShotLoaded = true
})

test('the carrier sets up the phone, and its settings last', async () => {
  await loadStartUpSettings()
  expect(tuning).toMatchObject({ g_distanceFilter: 10, g_fastestLocationUpdateInterval: 5000 })
  expect(mobileSettings).toMatchObject({ ResetDataOnBadUserKey: 1, Rules: { Cycle: 2 } })
  expect(getConfigID('US_CYCLE_SELECTION')).toBe(2)
  expect(await db.read('SELECT value FROM settings WHERE cfgid = ?', ['SHOW_VIOLATION_TABLET'])).toEqual([
    { value: '1' },
  ])
  await loadMobileSettings()
  expect(lte).toMatchObject({ driverName: 'Dale Hutchins', terminalCity: 'Joplin', cycle: 2 })
})

test.each([
  ['rejects keys', ''],
  ['refuses', '50211'],
  ['wi-fi login', '50211'],
  ['down', '50211'],
] as const)('a server that is "%s" at the start leaves the user name "%s"', async (kind, user) => {
  const key = getUserKey()
  carrier.suffer({ kind })
  await loadStartUpSettings()
  expect([getUserID(), getUserKey()]).toEqual([user, user && key])
})

test('without a driver the login page waits for no settings', async () => {
  setUserID('')
  carrier.suffer({ kind: 'slow', ms: HOUR })
  await loadStartUpSettings()
  expect(mobileSettings.Rules).toBeUndefined()
})

test('what the driver sets while the request is on its way stays, and goes out with the next one', async () => {
  const time = steppedTime()
  await loadMobileSettings()
  carrier.suffer({ kind: 'slow', ms: 4 * SECOND, times: 1 })
  const loaded = loadMobileSettings()
  await time.passes(SECOND)
  await setConfigSettingsStr('CYCLE', 1)
  Object.assign(lte, { companyCity: 'Carthage', changes: 1 })
  await time.passes(4 * SECOND)
  expect(await loaded).toBe(true)
  expect([getConfigID('CYCLE'), lte.companyCity, lte.changes]).toEqual([1, 'Carthage', 1])

  await loadMobileSettings()
  expect([getConfigID('CYCLE'), lte.companyCity, lte.changes]).toEqual([1, 'Carthage', 0])
})

test('whoever waits goes on after ten seconds, and late settings count all the same', async () => {
  const time = steppedTime()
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
  expect([await loaded, appState.memorySnapShotLoaded, lte.driverName]).toEqual([false, true, ''])
})

test('only what changed starts anew, and everything when forced', async () => {
  const news = vi.fn()
  settingsApplied.on(({ positionService, uploadCycle }) => news(positionService, uploadCycle))
  await loadMobileSettings()
  await loadMobileSettings()
  await loadMobileSettings({ force: true })
  tuning.g_distanceFilter = 1
  carrier.suffer({ kind: 'down' })
  await loadMobileSettings()
  expect(news.mock.calls).toEqual([
    [true, true],
    [false, false],
    [true, true],
    [true, false],
  ])
  expect(tuning.g_distanceFilter).toBe(10)
})

test.each<[string, Reply, Reply, Occasion?, Partial<EditionFlags>?]>([
  ['a US cycle', { Rules: { Cycle: 4 } }, { CYCLE: 4, US_CYCLE_SELECTION: 4 }],
  ['a Canadian cycle', { Rules: { Cycle: 3 } }, { CYCLE: 3, CANADA_CYCLE_SELECTION: 3 }],
  ['a US restart', { Rules: { RestartCycle: 2 } }, { US_RESTART_CYCLE_SELECTION: 2 }],
  ['a Canadian restart', { Rules: { RestartCycle: 3 } }, { CANADA_RESTART_CYCLE_SELECTION: 3 }],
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
  Object.assign(build, buildOf(flags))
  expect(settingsOf(reply, occasion)).toMatchObject(settings)
})
