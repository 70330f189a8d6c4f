/*
 * Drives the duty popup as a driver would: chooseCurrentDuty opens it, fields of dutyPopup are
 * typed over, and saveCurrentDuty tries the change. Each test then looks at the duty record, the
 * log rows, the open dialogs or the top page. Dialog answers are given before the call that asks
 * for them. Where a dialog is meant to stay open, the call isn't awaited, because it wouldn't
 * return.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { watch } from 'vue'
import { type SimulatedPhone, simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { openKVDDatabase } from '../../config/db.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { DAY, row } from '../../elog/testing/testLog.ts'
import { breakDue } from '../../hos/violations.ts'
import { addCity } from '../../places/cityCache.ts'
import { usePhone } from '../../platform/phone.ts'
import { referenceLists, TRUCK } from '../../records/carrier/referenceLists.ts'
import { AS_BREAK, AS_WAITING, duty } from '../../records/log/duty.ts'
import { dutyPopup } from '../../records/log/dutyPopup.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { DRIVING, type ElogRow, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { locationAccess } from '../../records/route/locationAccess.ts'
import { routeData } from '../../records/route/routeData.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { chooseCurrentDuty, saveCurrentDuty } from './dutyPopup.ts'
import { offersBreak, popupEntries } from './popupEntries.ts'

let phone: SimulatedPhone
let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2026-06-10T12:00:20')
  phone = simulatedPhone()
  usePhone(phone)
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
  logLoading.downloadEldDay = -1
  setLastPosition({ city: 'Laredo', state: 'TX' })
  duty.todayIsReady = true
  breakDue.isOwed = true
  hoursLeft.us.startBreak = Date.now() - 20 * MINUTE
  // The day starts with a single Off Duty row up to noon, twenty seconds before the clock's time.
  // The break test at the end finds its reason 'At home' again.
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: [row('off 0-12', { reason: 'At home' })] }))
  // Vitest runs a function that beforeEach returns once the test is over, so timers of one test
  // don't fire in the next.
  return cancelAll
})

test('without a town there is no change, and the driver can still enter one', async () => {
  await chooseCurrentDuty()
  // A town of blanks only counts as no town. The save shows a message, keeps Off Duty and leaves
  // the popup open.
  dutyPopup.dutyChangeLocationCity = ' '
  phone.dialogs.answer('Ok')
  await saveCurrentDuty({ status: ON_DUTY })
  expect([duty.currentDuty, dutyPopup.showSelectDuty]).toEqual([OFF_DUTY, true])
})

test.each([
  { typed: '', shown: 'Tulsa' },
  { typed: 'Sapulpa', shown: 'Sapulpa' },
])(
  'where the truck is now shows as soon as it is known, unless the driver has typed a town ($typed)',
  async (town) => {
    setConfigID('USE_CITY_CACHE', 1)
    await addCity({ city: 'Tulsa', state: 'OK', lat: 36.154, lon: -95.993, country: 'US' })
    setLastPosition({ lat: 36.154, lon: -95.993 })
    const type = () =>
      Object.assign(dutyPopup, { dutyChangeLocationCity: town.typed || dutyPopup.dutyChangeLocationCity })
    // Plays a driver who types while the position is still being looked up. `sync` runs it at the
    // very moment the state is written, inside chooseCurrentDuty; Vue's default would queue it
    // until later. With nothing typed, it puts back the town that is already there.
    watch(() => dutyPopup.dutyChangeLocationState, type, { flush: 'sync', once: true })
    await chooseCurrentDuty()
    expect(dutyPopup.dutyChangeLocationCity).toBe(town.shown)
  },
)

test.each([
  { minutesOld: 180, logged: 'Amarillo' },
  { minutesOld: 1, logged: 'Tulsa' },
])('location is denied, and the last position $minutesOld min old: the log says $logged', async (place) => {
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ city: 'Tulsa', state: 'OK', lat: 36.154, lon: -95.993, country: 'US' })
  setLastPosition({ lat: 36.154, lon: -95.993, at: Date.now() - place.minutesOld * MINUTE })
  await chooseCurrentDuty()
  // Denied only after the popup has opened, so that just the save meets it. A position 1 minute
  // old still outweighs the typed Amarillo, but one of 180 minutes doesn't.
  locationAccess.isDenied = true
  Object.assign(dutyPopup, { dutyChangeLocationCity: 'Amarillo', dutyChangeLocationState: 'TX' })
  await saveCurrentDuty({ status: ON_DUTY })
  await time.passes(MINUTE / 2)
  expect((await readDay(DAY)).find(({ status }) => status === ON_DUTY)?.city).toBe(place.logged)
})

test('whoever changes his duty on a certified day is asked to open it first', async () => {
  await lockElog(DAY)
  await chooseCurrentDuty()
  void saveCurrentDuty({ status: ON_DUTY })
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: 'UNLOCK LOG' }])
})

test('a break that is too short is left only when the driver is sure', async () => {
  await chooseCurrentDuty()
  await saveCurrentDuty({ status: OFF_DUTY, takesBreak: true })
  // No time has passed since the break began, so it is too short. 'No' must keep both the duty and
  // the break; 'Yes' must end both, and clear the stored TAKING_BREAK as well.
  phone.dialogs.answer('No')
  await saveCurrentDuty({ status: DRIVING })
  expect([duty.currentDuty, hoursLeft.takingBreak]).toEqual([OFF_DUTY, true])
  phone.dialogs.answer('Yes')
  await saveCurrentDuty({ status: DRIVING })
  expect([duty.currentDuty, hoursLeft.takingBreak]).toEqual([DRIVING, false])
  expect(configNumber('TAKING_BREAK')).toBe(0)
})

test('in the lite edition, who goes off duty is asked whether that is his break', async () => {
  Object.assign(build, { liteVer: 1 })
  // The edition is shared by all tests here. It is put back even if an expectation fails, or the
  // later ones would run as lite.
  onTestFinished(() => void Object.assign(build, { liteVer: 0 }))
  expect(offersBreak()).toBe(false)
  // The second round begins Off Duty, where the first has left the driver, so the question must
  // also come when the duty itself stays the same.
  for (const answer of ['No', 'Yes'] as const) {
    await chooseCurrentDuty()
    phone.dialogs.answer(answer)
    await saveCurrentDuty(popupEntries()[0].choice)
    expect([duty.currentDuty, hoursLeft.takingBreak]).toEqual([OFF_DUTY, answer === 'Yes'])
  }
})

test('a break that the truck ended by driving off is not asked about', async () => {
  await chooseCurrentDuty()
  await saveCurrentDuty({ status: OFF_DUTY, takesBreak: true })
  // Goes past the popup, as the truck does when it drives off, and so ends the break without a
  // question. Were the next save to ask after all, its dialog would stay open and show in the last
  // list.
  await setCurrentDuty(DRIVING)
  void saveCurrentDuty({ status: ON_DUTY })
  await time.settled()
  expect([duty.currentDuty, hoursLeft.takingBreak, phone.dialogs.open]).toEqual([ON_DUTY, false, []])
})

test('the town of the last position shows while a fresh one keeps the phone waiting', async () => {
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ city: 'Tulsa', state: 'OK', lat: 36.154, lon: -95.993, country: 'US' })
  setLastPosition({ lat: 36.154, lon: -95.993 })
  // A promise that never settles stands for a position that never comes. The town can then only be
  // that of the last position, and chooseCurrentDuty may not be awaited.
  vi.spyOn(phone.backgroundPosition!, 'current').mockReturnValue(new Promise(() => undefined))
  void chooseCurrentDuty()
  await expect.poll(() => dutyPopup.dutyChangeLocationCity).toBe('Tulsa')
})

test('a change that the driver gives up leaves the running duty as it was', async () => {
  await chooseCurrentDuty()
  await saveCurrentDuty({ status: OFF_DUTY, countsAs: AS_WAITING })
  // The missing town stops the save after AS_BREAK has been chosen. The running Off Duty must
  // still count as AS_WAITING, so the choice may not reach the duty record before the change is
  // certain.
  dutyPopup.dutyChangeLocationCity = ''
  phone.dialogs.answer('Ok')
  await saveCurrentDuty({ status: ON_DUTY, countsAs: AS_BREAK })
  expect(duty).toMatchObject({ countsAs: AS_WAITING })
})

test('an overdue certification keeps the driver from going to work, but not from going on with it', async () => {
  setConfigID('DAYS_CERT_REQ', 3)
  eLogData.currentLogDate = DAY
  void chooseCurrentDuty()
  const told = { title: 'Certify Log', message: 'You must certify all logs prior to 06/07 to continue.' }
  await expect.poll(() => phone.dialogs.open).toMatchObject([told])
  // Three days before June 10 is 06/07, the day in the message. The log page is set to the
  // youngest overdue day, June 6, which is four days back.
  expect([dutyPopup.showSelectDuty, eLogData.currentLogDate]).toEqual([false, dayDelta(DAY, -4)])

  // Above Sleeper, mayChangeDuty returns before it looks at certifications, so the same overdue
  // days no longer hold the popup back.
  duty.currentDuty = ON_DUTY
  await chooseCurrentDuty()
  expect(dutyPopup.showSelectDuty).toBe(true)
})

test('a whole break is noted beside the driver’s own note', async () => {
  // Changes the last row of the day only: first the morning's row, later the break's.
  const rewrite = (change: Partial<ElogRow>) =>
    changeDay(DAY, (rows) => ({
      ...NO_CHANGE,
      updates: rows.slice(-1).map((last) => ({ ...last, ...change })),
    }))
  // The log row and the duty record are both set by hand here, so that they agree before the popup
  // opens.
  await rewrite({ status: ON_DUTY })
  duty.currentDuty = ON_DUTY
  await chooseCurrentDuty()
  await saveCurrentDuty({ status: OFF_DUTY, takesBreak: true })
  await rewrite({ reason: 'Lunch' })
  // 45 minutes make the 30-minute break whole, so leaving it asks nothing, and its note is added
  // after 'Lunch' instead of replacing it.
  await time.passes(45 * MINUTE)
  await saveCurrentDuty({ status: ON_DUTY })
  await time.settled()
  expect((await readDay(DAY)).map(({ reason }) => reason)).toEqual(['At home', 'Lunch 30 Minute Break', ''])
})

test('the truck is confirmed once a day, and a wrong one is changed first', async () => {
  const truck = {
    ID: 5,
    AN: 'Truck 5',
    AT: TRUCK,
    VIN: '',
    OVIN: '',
    LP: '',
    FI: '',
    BOB: '',
    CAG: 0,
  } as const
  referenceLists.assetList = [{ ...truck, DOD: null, EOD: null }]
  // Must match the asset's ID: without a name for the truck, confirmTruck takes it as right and
  // doesn't ask.
  Object.assign(routeData, { routeTractorID: 5 })
  setConfigID('VERIFY_SELECTED_ASSET', 1)
  await chooseCurrentDuty()
  phone.dialogs.answer('No')
  await saveCurrentDuty({ status: ON_DUTY })
  expect([duty.currentDuty, topPage(), dutyPopup.showSelectDuty]).toEqual([OFF_DUTY, 'routedetails', false])
  // 'No' is an answer too and is stored for the day; only a dismissed dialog would be asked again.
  // So the second save goes through without another answer, though the truck is still the same.
  expect(configNumber('LAST_TIME_ASSET_VERIFIED')).toBe(todayMidnight())
  await saveCurrentDuty({ status: ON_DUTY })
  expect(duty.currentDuty).toBe(ON_DUTY)
})
