import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTrailer, takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { loadMemorySnapShot } from '../../config/snapshot/loadMemorySnapShot.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { pageStack, popPage, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import type { Signature } from '../../core/screen/signature.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { getEventsForDate } from '../../elog/day/dayEvents.ts'
import { getTruckLogData, setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { layDutyOver } from '../../elog/layDutyOver.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { refused } from '../../platform/tried.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { deviceSpoke, linkOpened } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { eldSummaryObj, storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { AssetlogRow } from '../../records/rows/inspection/assetlog.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { type CameraOptions, openCameraPage } from '../pictures/cameraPage.ts'
import { openUsInspection, type UsInspectionOptions } from './usInspection.ts'

/** Dale, on duty beside Truck 118 and Trailer 5302. Without the carrier his records wait on the phone. */
async function atTruck({ offline = false, from = '2026-06-10T07:00' } = {}) {
  const day = await simulatedDay({ from, hasNewTruck: true })
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10 * MINUTE)
  if (offline) day.server.goesAway()
  const opens = async (options: Partial<UsInspectionOptions> = {}) => {
    await pushPage('inspection')
    const page = openUsInspection({ inspTime: Date.now(), ...options })
    await day.time.settled()
    return page
  }
  /** The answers come in the order of the questions. */
  const saves = async (page: Awaited<ReturnType<typeof opens>>, ...answers: string[]) => {
    for (const answer of answers) day.driver.answers(answer)
    void page.exit()
    await day.time.passes(8 * SECOND)
    return topPage()
  }
  return { ...day, opens, saves }
}

const records = () => db.read<AssetlogRow>('SELECT * FROM assetlog ORDER BY rowid')
const inLog = () =>
  eLogData.elogInspItems.map(({ status, inspectionassetid, odometer, comment, city }) => ({
    status,
    inspectionassetid,
    odometer,
    comment: comment.split('\n')[0],
    city,
  }))
const PRE_TRIP = { assetType: 1, trip: 2, postInspection: 0 } as const

test('a pre-trip inspection is in the log at once, and its record waits for the carrier', async () => {
  const { opens, saves } = await atTruck({ offline: true })
  const done = vi.fn()
  const page = await opens({ doneInspection: done })
  Object.assign(page.form, PRE_TRIP)
  page.shownOdometer.value = 184_200
  expect(await saves(page, 'Yes')).toBe('home')
  page.close()

  expect(done).toHaveBeenCalledWith(1)
  expect(inLog()).toMatchObject([
    { status: 6, inspectionassetid: routeData.routeTractorID, odometer: 184_200 },
  ])
  expect(await records()).toMatchObject([{ type: 2, odometer: 184_200, dvirsigtime: 0, pictureid: '' }])
})

test.each([
  { phone: 'an app that is killed', sleeps: 0 },
  { phone: 'a phone that has just woken up on a new day', sleeps: 14 * HOUR },
])('right after an inspection, $phone knows the defects for the officer', async ({ sleeps }) => {
  const { opens, saves, time } = await atTruck({ offline: true, from: '2026-06-10T10:00' })
  await storeJobState('forced')
  time.sleeps(sleeps)
  const page = await opens()
  Object.assign(page.form, PRE_TRIP, { comments: 'Left one is cracked' })
  page.form.checkList.find(({ name }) => name === 'Mirrors, Rear Vision')!.ok = false
  page.shownOdometer.value = 184_200
  await saves(page, 'Yes')

  eldSummaryObj.days = []
  await loadMemorySnapShot()
  const [{ Comment }] = summaryOf(todayMidnight())!.Inspections
  expect(Comment).toContain('Need Repair ----------\n  Mirrors, Rear Vision\n')
})

test('an app that ends while he writes has all but the last second of it', async () => {
  const { opens, time } = await atTruck()
  const { form } = await opens()
  for (const letter of 'Left mirror is cracked') {
    form.comments += letter
    await time.passes(SECOND / 2)
  }
  expect((await opens()).form.comments).toMatch(/^Left mirror is crack/)
})

/** Dale's pre-trip inspection of Truck 207 has a photo and his signature when he makes way for another truck. */
async function madeWay() {
  const day = await atTruck({ offline: true })
  const { driver, opens, phone, time } = day
  const begun = Date.now()
  const first = await opens()
  Object.assign(first.form, PRE_TRIP, { comments: 'Left one is cracked' })
  driver.answers('Truck 207')
  await first.selectTruck()
  first.shownOdometer.value = 184_200
  void first.takePicture()
  await time.settled()
  ;(pageStack.pages.at(-1)!.options as { pictureSaved(): void }).pictureSaved()
  await popPage()
  const signing = first.sign()
  await time.settled()
  const { signed } = pageStack.pages.at(-1)!.options as { signed(signature: Signature): void }
  await popPage()
  await phone.files.write('storage/tempfiles/1.png', new Uint8Array([1]))
  signed({ dataURL: '', filePath: 'storage/tempfiles/1.png', sigJobContact: '' })
  await signing
  setLastPosition({ speed: 20, speedAt: Date.now(), at: Date.now() })
  void first.leave()
  await time.passes(5 * MINUTE)
  expect(topPage()).toBe('home')
  setLastPosition({ speed: 0, speedAt: Date.now() })
  return { ...day, begun, signedAt: first.page.signedAt }
}

test('an inspection that waits while he makes way comes back with its truck, photo, signature and time', async () => {
  const { begun, opens, saves, signedAt } = await madeWay()
  takeTrailer(0)
  const page = await opens()
  expect([page.form.comments, page.page.numPics, page.shownOdometer.value]).toEqual([
    ...['Left one is cracked', 1, 184_200],
  ])
  expect(await saves(page)).toBe('home')
  expect(await records()).toMatchObject([
    { assetid: 43, odometer: 184_200, logtime: begun, dvirsigtime: signedAt },
  ])
  expect(await db.read('SELECT rectime FROM signature')).toEqual([{ rectime: begun }])
})

test.each([
  { next: 'the evening’s', sleeps: 10 * HOUR },
  { next: 'the next morning’s', sleeps: 22 * HOUR },
  { next: 'another truck’s', drives: 43 },
  {
    next: 'that of an earlier duty',
    dutyRow: { starttime: todayMidnight(), endtime: todayMidnight() + HOUR },
  },
])(
  'an inspection that was never finished gives nothing to $next',
  async ({ sleeps = 0, drives, dutyRow }) => {
    const { opens, phone, saves, time } = await madeWay()
    if (drives) takeTruck(drives)
    time.sleeps(sleeps)
    await time.passes(MINUTE)
    const page = await opens({ dutyRow })
    // A form waits for an hour.
    const told = phone.dialogs.toasts.filter(({ message }) => message.endsWith('Inspection cancelled.'))
    expect(told.map(({ message }) => message)).toEqual(
      sleeps ? ['06/10/2026, 7:10 AM: Inspection cancelled.'] : [],
    )
    expect(page).toMatchObject({
      form: { comments: '' },
      page: { time: Date.now(), signedAt: 0, numPics: 0 },
    })
    Object.assign(page.form, PRE_TRIP)
    page.shownOdometer.value = 184_300
    const now = Date.now()
    expect(await saves(page, 'Yes')).toBe('home')
    expect(await records()).toMatchObject([{ logtime: now, dvirsigtime: 0 }])
  },
)

test.each([
  { begun: 'from the start of the day', by: { truckOnlyPreTrip: true }, next: {}, isThere: true },
  { begun: 'from the menu', by: {}, next: { truckOnlyPreTrip: true }, isThere: true },
  {
    begun: 'of the trailer',
    by: { trailerOnlyPreTrip: true },
    next: { truckOnlyPreTrip: true },
    isThere: false,
  },
])(
  'an app that ended as the camera opened: whether the inspection $begun is there when he comes by $next: $isThere',
  async ({ by, next, isThere }) => {
    const { opens } = await atTruck({ offline: true })
    const { form, keep, page } = await opens(by)
    form.assetType ??= 1
    form.trip ??= 2
    page.numPics = 1
    await keep()
    expect((await opens(next)).page.numPics).toBe(isThere ? 1 : 0)
    expect((await opens(by)).page.numPics).toBe(1)
  },
)

test('a page that lay open over night is that of the next inspection', async () => {
  const { driver, opens, saves, time } = await atTruck({ offline: true })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP, { comments: 'Left one is cracked' })
  page.page.signedAt = Date.now()
  const comesBack = async (hours: number, answer: string) => {
    time.sleeps(hours * HOUR)
    await time.passes(MINUTE)
    page.touched()
    driver.answers(answer)
    await time.settled()
  }
  // He has only had lunch.
  await comesBack(1.5, 'Keep writing')
  expect([page.page.signedAt > 0, page.form.comments]).toEqual([true, 'Left one is cracked'])
  await comesBack(22, 'Discard')
  expect([page.shownOdometer.value, page.form.comments]).toEqual(['', ''])
  page.shownOdometer.value = 184_300
  const now = Date.now()
  expect(await saves(page, 'Yes')).toBe('home')
  expect(await records()).toMatchObject([{ logtime: now, dvirsigtime: 0 }])
  expect(summaryOf(todayMidnight())?.Inspections).toHaveLength(1)
})

test('a defect that he taps after a long look at his truck is in the inspection', async () => {
  const { opens, time } = await atTruck({ offline: true })
  const { form, touched } = await opens()
  const [shown] = form.checkList
  await time.passes(20 * MINUTE)
  // Each tap is heard before the switch under it does its work.
  touched()
  shown.ok = false
  expect(form.checkList[0].ok).toBe(false)
})

test('a signature and a photo whose pages lay open over night belong to the inspection that begins then', async () => {
  const { driver, opens, saves, phone, time } = await atTruck({ offline: true })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  void page.takePicture()
  await time.settled()
  const camera = openCameraPage(pageStack.pages.at(-1)!.options as CameraOptions, () => '')
  await camera.selectPicture()
  time.sleeps(22 * HOUR)
  await time.passes(MINUTE)
  page.touched()
  driver.answers('Discard')
  await time.settled()
  await camera.savePicture()
  expect(page.page.numPics).toBe(1)
  expect(await db.read('SELECT pictime FROM picture')).toEqual([{ pictime: page.page.time }])

  const signing = page.sign()
  await time.settled()
  const { signed } = pageStack.pages.at(-1)!.options as { signed(signature: Signature): void }
  time.sleeps(22 * HOUR)
  await time.passes(MINUTE)
  page.touched()
  driver.answers('Discard')
  await time.settled()
  await popPage()
  await phone.files.write('storage/tempfiles/1.png', new Uint8Array([1]))
  signed({ dataURL: '', filePath: 'storage/tempfiles/1.png', sigJobContact: '' })
  await signing

  page.shownOdometer.value = 184_300
  expect(await saves(page)).toBe('home')
  const [{ logtime, dvirsigtime }] = await records()
  expect(await db.read('SELECT rectime, pictime FROM signature')).toEqual([
    { rectime: logtime, pictime: dvirsigtime },
  ])
})

test('who answers in the morning stores the inspection of the evening as it was', async () => {
  const { driver, opens, time } = await atTruck({ offline: true })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  page.shownOdometer.value = 184_200
  void page.exit()
  await time.passes(MINUTE)
  time.sleeps(22 * HOUR)
  await time.passes(MINUTE)
  page.touched()
  driver.answers('Yes')
  await time.passes(MINUTE)
  expect(topPage()).toBe('home')
  expect(await records()).toMatchObject([{ logtime: page.page.time, odometer: 184_200 }])
})

test('the carrier’s summary tells an inspection as the phone did', async () => {
  const { opens, saves, time } = await atTruck()
  const page = await opens()
  Object.assign(page.form, PRE_TRIP, { comments: 'Left one is cracked' })
  page.form.checkList.find(({ name }) => name === 'Mirrors, Rear Vision')!.ok = false
  page.shownOdometer.value = 184_200
  await saves(page, 'Yes')
  const [own] = summaryOf(todayMidnight())!.Inspections

  await time.passes(2 * MINUTE)
  const [told] = summaryOf(todayMidnight())!.Inspections
  expect(told).toMatchObject({ ...own, Comment: own.Comment.replaceAll(':', '') })
  // An entry with a start has come from the carrier.
  expect(told.StartTime).toBeGreaterThan(0)
})

test('the warning of earlier defects is about the vehicle that is inspected', async () => {
  const { driver, opens, saves, time } = await atTruck()
  const first = await opens()
  Object.assign(first.form, PRE_TRIP, { comments: 'Left one is cracked' })
  first.form.checkList.find(({ name }) => name === 'Mirrors, Rear Vision')!.ok = false
  first.shownOdometer.value = 184_200
  await saves(first, 'Yes')

  const page = await opens()
  const found = () => [
    page.before.vehicle,
    ...page.before.prevInspections.map(({ defects }) => defects.length),
  ]
  expect(found()).toEqual(['Truck 118', 1])
  page.form.assetType = 2
  await time.settled()
  expect(found()).toEqual(['Trailer 5302'])
  page.form.assetType = 1
  driver.answers('Truck 207')
  await page.selectTruck()
  await time.settled()
  expect(found()).toEqual(['Truck 207'])
})

test('a refused inspection changes nothing, and a corrected trailer name makes one trailer', async () => {
  const { opens, saves } = await atTruck()
  const page = await opens()
  Object.assign(page.form, PRE_TRIP, { assetType: 2, trailerAssetName: 'Rentl 9' })
  page.form.checkList.find(({ name }) => name === 'Landing Gear')!.ok = false
  expect(await saves(page)).toBe('inspection')

  Object.assign(page.form, { trailerAssetName: 'Rental 9', comments: 'Crank is bent' })
  expect(await saves(page, 'Yes')).toBe('home')
  const made = referenceLists.assetList.filter(({ AN }) => AN.startsWith('Rent'))
  expect(made.map(({ AN }) => AN)).toEqual(['Rental 9'])
  expect(routeData.routeTrailerID).toBe(made[0].ID)
  expect(inLog()).toMatchObject([{ status: 8, inspectionassetid: made[0].ID, comment: 'Crank is bent' }])
})

test('a trailer that pages show in plainer letters than the carrier has stays the same one', async () => {
  const { opens, saves, server } = await atTruck()
  const trailer = routeData.routeTrailerID
  server.holdings.assets.find(({ ID }) => ID === trailer)!.AN = 'Réfrigérée n°5'
  await getAssetList({ force: true })
  const page = await opens()
  expect(page.form.trailerAssetName).toBe('Refrigeree n5')
  Object.assign(page.form, PRE_TRIP, { assetType: 2 })
  expect(await saves(page, 'Yes')).toBe('home')
  expect(inLog()).toMatchObject([{ inspectionassetid: trailer }])
})

test('a phone that can’t store it says so and keeps what was entered', async () => {
  const { opens, phone, saves } = await atTruck({ offline: true })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP, { comments: 'All in order' })
  page.shownOdometer.value = 184_200
  const transact = db.transact
  vi.spyOn(db, 'transact').mockImplementation(async (statements) =>
    statements.some(({ sql }) => sql.includes('INTO assetlog')) ? refused('failed') : transact(statements),
  )
  expect(await saves(page, 'Yes', 'Ok')).toBe('inspection')
  expect(phone.dialogs.toasts.map(({ message }) => message)).not.toContain('Your inspection was saved.')
  expect([inLog(), await records(), page.form.comments]).toEqual([[], [], 'All in order'])

  vi.restoreAllMocks()
  expect(await saves(page, 'Yes')).toBe('home')
  expect(await records()).toHaveLength(1)
})

test('a page that the app opens over the saved form keeps its place, and the form goes with it', async () => {
  const { driver, opens, time } = await atTruck({ offline: true })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  page.shownOdometer.value = 184_200
  driver.answers('Yes')
  void page.exit()
  await pushPage('missingdata')
  await time.passes(8 * SECOND)
  expect([topPage(), (await records()).length]).toEqual(['missingdata', 1])
  await popPage()
  expect(topPage()).toBe('home')
})

test('who inspects another truck over midnight drives it from then on', async () => {
  const { driver, opens, saves, time } = await atTruck({ offline: true, from: '2026-06-10T23:45' })
  await time.passes(3 * MINUTE)
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  driver.answers('Truck 207')
  await page.selectTruck()
  page.shownOdometer.value = 184_200
  await time.passes(5 * MINUTE)
  expect(await saves(page, 'Yes')).toBe('home')
  expect(routeData).toMatchObject({ routeTractorID: page.form.inspectionID, routeODEnd: 184_200 })
})

test('today’s inspection is an event of today, also while the log shows yesterday', async () => {
  const { opens, saves } = await atTruck()
  await setCurrentLogDate(dayDelta(todayMidnight(), -1))
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  page.shownOdometer.value = 184_200
  expect(await saves(page, 'Yes')).toBe('home')
  const events = await getEventsForDate(todayMidnight())
  expect(events.map(({ msg }) => msg)).toContainEqual(expect.stringMatching(/^Add asset inspection/))
})

test('yesterday’s inspection that is done anew stays yesterday’s, and so does its truck', async () => {
  const { opens, saves } = await atTruck()
  const yesterday = dayDelta(Date.now(), -1)
  const duty = { starttime: yesterday + 8 * 60 * MINUTE, endtime: yesterday + 10 * 60 * MINUTE }
  await layDutyOver({ status: ON_DUTY, ...duty, city: 'Joplin', state: 'MO' })
  await setCurrentLogDate(yesterday)
  const [truck, other] = [routeData.routeTractorID, 43]

  const page = await opens({
    dutyRow: duty,
    known: { status: 6, inspectionassetid: other, odometer: 100_000, city: 'Tulsa', state: 'OK' },
  })
  page.form.postInspection = 0
  expect(await saves(page, 'Yes')).toBe('home')
  expect(inLog()).toMatchObject([{ status: 6, inspectionassetid: other, odometer: 100_000, city: 'Tulsa' }])
  expect(routeData.routeTractorID).toBe(truck)
  expect(summaryOf(todayMidnight())?.Inspections).toEqual([])
})

test('an inspection of a past duty is that of the truck which the driver had then, with its odometer', async () => {
  const { driver, opens } = await atTruck()
  const yesterday = dayDelta(todayMidnight(), -1)
  const [duty, later] = [6, 12].map((hour) =>
    newRow({ status: ON_DUTY, starttime: yesterday + hour * HOUR, endtime: yesterday + 2 * hour * HOUR }),
  )
  const inserts = [
    { ...duty, assetid: 43, odometer: 184_200 },
    { ...later, assetid: 41, odometer: 256_389 },
  ]
  await changeDay(yesterday, (deletes) => ({ ...NO_CHANGE, deletes, inserts }), {
    mayCutDriving: 'copy of the server',
  })
  storeELDSummary(yesterday, { RouteTractorID: 41 })
  await setCurrentLogDate(yesterday)
  await getTruckLogData()

  const page = await opens({ inspTime: duty.starttime, dutyRow: duty })
  expect(page.filled()).toMatchObject({ inspectionID: 43, inspectOD: 184_200 })
  driver.answers('Truck 118')
  await page.selectTruck()
  expect(page.filled()).toMatchObject({ inspectionID: 41, inspectOD: 0 })
})

test('the post-trip inspection leaves the pre-trip one in the summary, and a second one takes its place', async () => {
  const { opens, saves, time } = await atTruck()
  for (const trip of [2, 3, 3] as const) {
    const page = await opens()
    Object.assign(page.form, PRE_TRIP, { trip })
    page.shownOdometer.value = 184_200
    await saves(page, 'Yes')
    page.close()
  }
  expect(summaryOf(todayMidnight())?.Inspections.map(({ DutyStatus }) => DutyStatus)).toEqual([6, 7])
  await time.passes(MINUTE)
  expect(inLog().map(({ status }) => status)).toEqual([6, 7])
})

test('the engine tells the odometer also while the page is open, and that of the truck which he has left', async () => {
  const { driver, opens } = await atTruck()
  const page = await opens()
  expect(page.shownOdometer.value).toBe('')
  setOdometers({ routeODEnd: 256_389 })
  expect([page.shownOdometer.value, page.filled().inspectOD]).toEqual([256_389, 256_389])
  driver.answers('Truck 207')
  await page.selectTruck()
  expect([page.shownOdometer.value, page.filled().inspectOD]).toEqual(['', 0])

  const [{ startTime, endTime }] = eLogData.items
  const atNight = await opens({ inspTime: startTime, dutyRow: { starttime: startTime, endtime: endTime } })
  expect(atNight.filled()).toMatchObject({ inspectionID: 41, inspectOD: 0 })

  takeTruck(43)
  driver.answers('Truck 118')
  await page.selectTruck()
  expect(page.filled()).toMatchObject({ inspectionID: 41, inspectOD: 256_389 })
})

test('the driver reads and types his dashboard, the log keeps the engine’s miles', async () => {
  const { opens, saves } = await atTruck({ offline: true })
  await storeSettings({ METRIC: 1 })
  setDODAndEODForAssetID(routeData.routeTractorID, { DOD: 150_000, EOD: 100_000 })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  // 150,010 miles.
  page.shownOdometer.value = 241_418
  await saves(page, 'Yes')
  expect(inLog()).toMatchObject([{ odometer: 100_010 }])

  const [{ odometer }] = eLogData.elogInspItems
  const again = await opens({ known: { status: 6, odometer } })
  expect(again.shownOdometer.value).toBe(241_418)
})

test.each([
  { when: 'the engine tells otherwise', distance: 100_000, truck: 0, offset: { DOD: 184_200, EOD: 100_000 } },
  { when: 'the engine has told no odometer', distance: -1, truck: 0, offset: undefined },
  { when: 'it is another truck', distance: 100_000, truck: 43, offset: undefined },
])('the dashboard’s offset is offered only for the truck whose engine is heard: $when', async (found) => {
  const { driver, opens, phone, saves } = await atTruck({ offline: true })
  const truck = routeData.routeTractorID
  setDODAndEODForAssetID(truck, { DOD: null, EOD: null })
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  if (found.truck) {
    driver.answers('Truck 207')
    await page.selectTruck()
  }
  page.shownOdometer.value = 184_200
  dashboard.localMileDiffDashBoardOffset = 50
  linkOpened('Bluetooth LE')
  deviceSpoke()
  obdData.lastTruckDistance = found.distance
  setOdometers({ routeODEnd: 100_000 })

  expect(await saves(page, ...(found.offset ? ['Yes', 'Yes'] : ['Yes']))).toBe('home')
  expect(phone.dialogs.open).toEqual([])
  expect(await db.read('SELECT tractorid, odometer, distance FROM initodometer')).toEqual(
    found.offset ? [{ tractorid: truck, odometer: 184_200, distance: 100_000 }] : [],
  )
  expect(inLog()).toMatchObject([{ odometer: found.offset ? 100_000 : 184_200 }])
  // A driver who inspects another truck goes on with its odometer.
  expect(routeData.routeODEnd).toBe(found.truck ? 184_200 : 100_000)
})

test('who leaves keeps what he entered until he gives it up', async () => {
  const { driver, opens, saves, time } = await atTruck()
  const leaves = async (page: Awaited<ReturnType<typeof opens>>, answer?: string) => {
    if (answer) driver.answers(answer)
    void page.leave()
    await time.settled()
    return topPage()
  }
  // Nothing is lost.
  expect(await leaves(await opens())).toBe('home')

  const begun = Date.now()
  const page = await opens()
  Object.assign(page.form, PRE_TRIP, { comments: 'All in order' })
  expect(await leaves(page, 'Keep writing')).toBe('inspection')
  setLastPosition({ speed: 20, speedAt: Date.now(), at: Date.now() })
  expect(await leaves(page)).toBe('home')

  setLastPosition({ speed: 0, speedAt: Date.now() })
  await time.passes(MINUTE)
  const next = await opens()
  expect(next.form).toMatchObject({ ...PRE_TRIP, comments: 'All in order', inspectionTime: begun })
  expect(await leaves(next, 'Discard')).toBe('home')
  const last = await opens()
  expect(last.form.comments).toBe('')

  Object.assign(last.form, PRE_TRIP)
  last.shownOdometer.value = 184_200
  setLastPosition({ speed: 20, speedAt: Date.now(), at: Date.now() })
  expect(await saves(last, 'Yes')).toBe('home')
})

test('a certified day is opened again if the driver wants it', async () => {
  const { opens, saves } = await atTruck({ offline: true })
  await lockElog(todayMidnight())
  const page = await opens()
  Object.assign(page.form, PRE_TRIP)
  page.shownOdometer.value = 184_200
  expect(await saves(page, 'Yes', 'No')).toBe('inspection')
  expect(await records()).toEqual([])
  expect(await saves(page, 'Yes', 'Yes')).toBe('home')
  expect(await records()).toHaveLength(1)
})

test.each([
  { trip: 2, drives: 43 },
  { trip: 3, drives: 41 },
] as const)(
  'who picks a truck that is near for inspection $trip drives $drives',
  async ({ trip, drives }) => {
    const { opens } = await atTruck()
    const page = await opens()
    Object.assign(page.form, PRE_TRIP, { trip })
    page.finder.selectFoundTruck(43)
    expect([page.form.inspectionID, routeData.routeTractorID]).toEqual([43, drives])
  },
)
