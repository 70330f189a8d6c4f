import { expect, onTestFinished, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { takePapers } from '../../config/lookups/routePapers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { build, type EditionFlags } from '../../core/build.ts'
import { popPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { offeredSteps } from '../../login/setUp/steps.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { dutyPopup } from '../../records/log/dutyPopup.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { DRIVING, OFF_DUTY } from '../../records/log/elogRow.ts'
import { missingData } from '../../records/log/missingData.ts'
import { type Manifest, routeData } from '../../records/route/routeData.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { chooseCurrentDuty } from '../popup/dutyPopup.ts'
import { openMissingData, viewMissingDataForFMCSA } from './missingDataPage.ts'
import { checkDataForFMCSA, lacksRequiredData, pauseMissingCheck } from './requiredData.ts'

const missing = () => missingData.inspectionIssues.map(({ title }) => title)

/** The inspection of a trailer that the carrier's list names. */
const TRAILER_INSPECTION = {
  InspTime: 0,
  DutyStatus: 8,
  AssetID: 61,
  AssetType: 2,
  ODReading: null,
  Defects: 0,
  Comment: '',
  TrailerName: '',
  Location: '',
}

async function afterDriving() {
  const day = await simulatedDay()
  await day.driver.goes(DRIVING)
  await day.time.passes(2 * MINUTE)
  await day.driver.goes(OFF_DUTY)
  await day.time.passes(SECOND)
  return day
}

async function withoutDotNumber(settings = {}, edition: Partial<EditionFlags> = {}) {
  const day = await simulatedDay({ settings, edition })
  day.server.holdings.profiles[day.server.driver('Dale').id] = { profile: { dotNumber: '' } }
  await loadMobileSettings({ force: true })
  await day.time.passes(30 * SECOND)
  return day
}

test.each(['Dale', 'Renee', 'Étienne'])('%s lacks nothing in the morning', async (who) => {
  await simulatedDay({ who, from: '2026-06-10T04:00' })
  expect(missing()).toEqual([])
})

test('without a DOT number nobody goes on duty, until the moment that the office has entered it', async () => {
  const { driver, server } = await withoutDotNumber()
  driver.answers('Ok')
  await chooseCurrentDuty()
  expect([dutyPopup.showSelectDuty, topPage(), missing()]).toEqual([
    false,
    'missingdata',
    ['Invalid DOT Number'],
  ])

  await popPage()
  server.holdings.profiles = {}
  await loadMobileSettings({ force: true })
  await chooseCurrentDuty()
  expect(dutyPopup.showSelectDuty).toBe(true)
})

test('a driver of garbage trucks enters his DOT number himself: he is led there, and not told to call the office', async () => {
  await withoutDotNumber({}, { waste: 1 })
  checkDataForFMCSA()
  expect(missingData.inspectionIssues).toMatchObject([{ title: 'Invalid DOT Number', fixPage: 'quicksetup' }])
  expect(offeredSteps(false).map(({ page }) => page)).toContain('qs_dotnumber')
})

test('a driver whose profile is lost works on without a network', async () => {
  const { server, time } = await simulatedDay()
  server.goesAway()
  Object.assign(lte, { driverName: '', driverLicense: '' })
  Object.assign(carrier, { DOTNum: '', DriversLicense: '' })
  await time.passes(MINUTE)
  expect(lacksRequiredData()).toBe(false)
})

test('driving asks for papers, which hold the driver back; a trailer never does', async () => {
  const { time } = await afterDriving()
  Object.assign(routeData, { routeTractorID: 0, driverEnteredVin: '', routeTrackingID: '' })
  checkDataForFMCSA()
  expect(missing()).toEqual(['Missing VIN', 'Missing Manifest Documents'])
  expect(lacksRequiredData()).toBe(true)

  takeTruck(41)
  takePapers({ routeTrackingID: 'BOL 4471' })
  Object.assign(eldSummaryObj.days[0], { RouteTrailerID: [], PulledTrailers: [] })
  await storeSettings({ TRUCK_HAS_TRAILER: 1 })
  expect([lacksRequiredData(), missing()]).toEqual([false, ['Missing Trailer Name']])

  pauseMissingCheck()
  checkDataForFMCSA()
  expect(missing()).toEqual([])
  // The page about missing data checks at once.
  openMissingData()
  expect(missing()).toEqual(['Missing Trailer Name'])
  eldSummaryObj.days[0].Inspections = [TRAILER_INSPECTION]
  checkDataForFMCSA()
  expect(missing()).toEqual([])
  eldSummaryObj.days[1].RouteTrackingID = ''
  await time.passes(15 * SECOND)
  await setCurrentLogDate(dayDelta(todayMidnight(), -1))
  expect(missing()).toEqual(['Missing Manifest Documents'])
})

test('the VIN that an engine has told is known of its truck after a restart, too, until the engine is heard again', async () => {
  await afterDriving()
  const isMissing = (truck: number) => {
    Object.assign(routeData, { routeTractorID: truck, driverEnteredVin: '' })
    checkDataForFMCSA()
    return missing().includes('Missing VIN')
  }
  obdData.lastVIN = '1XKYDP9X1KJ253118'
  const heard = isMissing(41)
  obdData.lastVIN = ''
  expect([heard, isMissing(41), isMissing(42)]).toEqual([false, false, true])
})

test.each([
  { answer: 'No', isForced: 0, notes: 0, checks: 1 },
  { answer: 'Yes', isForced: 0, notes: 1, checks: 0 },
  { answer: 'Yes', isForced: 1, notes: 1, checks: 1 },
])('warnings off? $answer, forced: $isForced', async ({ answer, isForced, notes, checks }) => {
  const { driver } = await withoutDotNumber({ ForceRequiredFields: isForced })
  const { showMissing, turnOffMissingData } = openMissingData()
  driver.answers(answer)
  await turnOffMissingData(false)

  const events = JSON.stringify(await db.read('SELECT * FROM eventlog'))
  expect(events.split('Turned off the missing data warnings').length - 1).toBe(notes)
  expect([configNumber('CHECK_FOR_MISSING_INFO'), Number(showMissing()), missing().length]).toEqual([
    checks,
    checks,
    checks,
  ])
})

test('the page stays shut on a certified day', async () => {
  const { phone, time } = await afterDriving()
  await lockElog(todayMidnight())
  void viewMissingDataForFMCSA()
  await time.passes(SECOND)
  expect([phone.dialogs.open.at(-1)?.title, topPage()]).toEqual(['LOG IS CERTIFIED', 'home'])
})

test('the lite edition takes truck and trailer from the last days, back to the first without a manifest', async () => {
  await simulatedDay()
  Object.assign(build, { liteVer: 1 })
  onTestFinished(() => void Object.assign(build, { liteVer: 0 }))
  const saves = vi.fn()
  onTestFinished(routeSaveWished.on(saves))
  const enter = (back: number, entered: Partial<Manifest>) => {
    routeData.manifest[dayDelta(todayMidnight(), -back)] = entered as Manifest
  }
  Object.assign(routeData, { manifest: {} })
  takePapers({ truckNumber: 'null', truckLicense: '' })
  enter(1, { TruckNumber: '118' })
  enter(2, { TruckNumber: '124', LteTrailerNumber: '5302' })
  enter(4, { LicensePlate: '63B 1KT' })

  checkDataForFMCSA()
  expect(routeData).toMatchObject({ truckNumber: '118', lteTrailerNumber: '5302', truckLicense: '' })
  expect(eldSummaryObj.days[0]).toMatchObject({ RouteTruckNumber: '118', LteTrailerNumber: '5302' })
  Object.assign(routeData, { truckNumber: '' })
  checkDataForFMCSA()
  expect(saves).toHaveBeenCalledOnce()
})
