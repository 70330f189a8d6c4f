import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pageStack, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { refused } from '../../platform/tried.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition, setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { type CameraOptions, openCameraPage } from '../pictures/cameraPage.ts'
import { openFuelStop } from './fuelStop.ts'

const OTHER_TRUCK = 43

async function atPump() {
  const day = await simulatedDay()
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10 * MINUTE)
  const opens = async () => {
    await pushPage('assets')
    const page = openFuelStop()
    await day.time.settled()
    return page
  }
  const saves = async (page: Awaited<ReturnType<typeof opens>>, ...answers: string[]) => {
    for (const answer of answers) day.driver.answers(answer)
    void page.exit()
    void page.exit()
    await day.time.passes(8 * SECOND)
    return topPage()
  }
  const photographs = async (page: Awaited<ReturnType<typeof opens>>) => {
    void page.takePicture()
    await day.time.settled()
    const camera = openCameraPage(pageStack.pages.at(-1)!.options as CameraOptions, () => '')
    await camera.selectPicture()
    await camera.savePicture()
  }
  const atCarrier = () => day.server.holdings.received.vehicleRecords ?? []
  /** The times by which the carrier ties the receipts to their purchases. */
  const receipts = async () => {
    await day.time.passes(5 * MINUTE)
    return (day.server.holdings.received.pictures ?? []).map(({ PICTIME }) => Number(PICTIME))
  }
  return { ...day, opens, saves, photographs, atCarrier, receipts }
}

test('a purchase is in the log, and reaches the carrier once', async () => {
  const { opens, saves, atCarrier } = await atPump()
  const page = await opens()
  Object.assign(page.form, { gallons: '120.5', fuelCost: '480', fuelNotes: "Joe's pump" })
  page.odometer.value = 184_200
  expect(await saves(page)).toBe('home')

  const truck = routeData.routeTractorID
  expect(eLogData.fuelItems).toHaveLength(1)
  expect(atCarrier()).toMatchObject([
    { TYPE: 1, ASSETID: truck, FUELGALLONS: 120.5, FUELCOST: 480, ODOMETER: 184_200, timesSent: 1 },
  ])
  expect((await opens()).form.gallons).toBe('')
})

test.each([
  { gallons: '' as const, minutes: 36, answers: [], pump: 'next' },
  { gallons: 90, minutes: 120, answers: ['Keep writing'], pump: 'first' },
  { gallons: 90, minutes: 120, answers: ['Discard'], pump: 'next' },
])(
  'a page with "$gallons" gallons that lies open until the next pump, $minutes minutes away, with the answer $answers, tells of the $pump one',
  async ({ gallons, minutes, answers, pump }) => {
    const { driver, truck, time, opens, saves, photographs, atCarrier, receipts } = await atPump()
    const { lat, lon } = lastPosition
    const page = await opens()
    page.form.gallons = gallons
    if (gallons) await photographs(page)
    for (const _ of ['one question of the app', 'another', 'a third']) {
      time.sleeps((minutes / 3) * MINUTE)
      setLastPosition({ speed: 60, speedAt: Date.now(), at: Date.now() })
      page.touched()
    }
    await time.passes(MINUTE)
    truck.standAt(lat + 2, lon)
    await time.passes(MINUTE / 2)
    setLastPosition({ speed: 0, speedAt: Date.now() })
    for (const answer of answers) driver.answers(answer)
    // He taps "Save".
    page.touched()
    if ((await saves(page)) === 'assets') {
      expect([page.form.gallons, page.page.numPics]).toEqual(['', 0])
      page.form.gallons = 70
      expect(await saves(page)).toBe('home')
    }
    const [{ FUELGALLONS, LAT, LOGTIME }, ...more] = atCarrier()
    const isAtNext = Number(LAT) > lat + 1
    expect([FUELGALLONS, isAtNext, more]).toEqual(pump === 'next' ? [70, true, []] : [90, false, []])
    expect((await receipts()).includes(Number(LOGTIME))).toBe(pump === 'first')
  },
)

test('before he goes to work, the phone knows only where it was yesterday: the purchase is where he makes it', async () => {
  const { opens, time } = await atPump()
  const { lat } = lastPosition
  setLastPosition({ lat: lat + 2, at: Date.now() - 12 * HOUR })
  const { page } = await opens()
  await time.passes(SECOND)
  expect(page.made.lat).toBe(lat)
})

test('each purchase has its own receipt', async () => {
  const { time, opens, saves, photographs, atCarrier, receipts } = await atPump()
  for (const _ of ['morning', 'afternoon']) {
    const page = await opens()
    expect(page.page.numPics).toBe(0)
    page.form.gallons = 90
    await photographs(page)
    await saves(page)
    await time.passes(30 * MINUTE)
  }
  expect(await receipts()).toEqual(atCarrier().map(({ LOGTIME }) => LOGTIME))
})

test.each([
  { photos: 0, hours: 5 },
  { photos: 1, hours: 5 },
  { photos: 0, hours: 20 },
])(
  'a purchase with $photos photos that he finishes after $hours hours, elsewhere and in another truck, is that of the pump',
  async ({ photos, hours }) => {
    const { time, driver, opens, saves, photographs, atCarrier, receipts } = await atPump()
    const [truck, { lat }] = [routeData.routeTractorID, lastPosition]
    const first = await opens()
    first.form.gallons = 90
    if (photos > 0) await photographs(first)
    const bought = first.page.time
    void first.leave()
    time.sleeps(hours * HOUR)
    await time.passes(MINUTE)
    takeTruck(OTHER_TRUCK)
    setLastPosition({ lat: lat + 2 })
    driver.answers('Keep writing')
    const again = await opens()
    again.touched()
    expect(again.page.numPics).toBe(photos)
    await saves(again)
    expect(atCarrier()).toMatchObject([{ LOGTIME: bought, LAT: lat, ASSETID: truck }])
    expect(await receipts()).toEqual(photos ? [bought] : [])
  },
)

test('a receipt whose purchase he has given up is none of the next purchase', async () => {
  const { time, driver, opens, saves, photographs, atCarrier } = await atPump()
  const first = await opens()
  await photographs(first)
  void first.leave()
  time.sleeps(5 * HOUR)
  await time.passes(MINUTE)
  driver.answers('Discard')
  const next = await opens()
  const now = Date.now()
  next.form.gallons = 90
  await saves(next)
  expect([next.page.numPics, atCarrier()]).toMatchObject([0, [{ FUELGALLONS: 90 }]])
  expect(now - Number(atCarrier()[0].LOGTIME)).toBeLessThan(MINUTE)
})

test('a purchase that he has begun in one truck, and empties in the next, leaves nothing to that of the next', async () => {
  const { time, opens, saves, atCarrier } = await atPump()
  const first = await opens()
  first.form.gallons = 90
  void first.leave()
  await time.passes(MINUTE)
  takeTruck(OTHER_TRUCK)
  const emptied = await opens()
  emptied.form.gallons = ''
  void emptied.leave()
  await time.passes(MINUTE)
  const next = await opens()
  next.form.gallons = 70
  await saves(next)
  expect(atCarrier()).toMatchObject([{ FUELGALLONS: 70, ASSETID: OTHER_TRUCK, LOGTIME: next.page.time }])
  expect(next.page.time - first.page.time).toBeGreaterThan(MINUTE)
})

test.each([
  { entered: { gallons: '0' }, told: ['Missing # of Gallons'] },
  {
    entered: { gallons: '9', fuelNotes: 'two' },
    told: ['Invalid Fuel Notes, must be 4 or more characters'],
  },
  { entered: { gallons: '9', fuelNotes: 'four' }, told: [] },
])('$entered without an odometer', async ({ entered, told }) => {
  const { opens, saves } = await atPump()
  const page = await opens()
  Object.assign(page.form, entered)
  expect(await saves(page)).toBe(told.length > 0 ? 'assets' : 'home')
  expect(Object.values(page.errors.value)).toEqual(told)
  expect(eLogData.fuelItems).toHaveLength(told.length > 0 ? 0 : 1)
})

test('who leaves stores nothing, and finds it again; the truck that rolls on doesn’t change the odometer', async () => {
  const { opens, saves, time, atCarrier } = await atPump()
  setOdometers({ routeODEnd: 50_000 })
  const page = await opens()
  page.form.gallons = 80
  void page.leave()
  await time.passes(MINUTE)
  expect([topPage(), atCarrier()]).toEqual(['home', []])

  const next = await opens()
  expect(next.form.gallons).toBe(80)
  setOdometers({ routeODEnd: 50_004 })
  expect(next.odometer.value).toBe(50_000)
  await saves(next)
  expect(eLogData.fuelItems).toMatchObject([{ odometer: 50_000 }])
})

test('another truck is read by its own dashboard, and doesn’t move the route’s odometer', async () => {
  const { driver, opens, saves, atCarrier } = await atPump()
  setDODAndEODForAssetID(routeData.routeTractorID, { DOD: 150_000, EOD: 100_000 })
  setDODAndEODForAssetID(OTHER_TRUCK, { DOD: 301_000, EOD: 300_000 })
  const stood = routeData.routeODEnd!
  const page = await opens()
  expect(page.odometer.value).toBe(stood + 50_000)
  driver.answers('Truck 207')
  await page.selectTruck()
  expect(page.odometer.value).toBe('')

  page.form.gallons = 80
  page.odometer.value = 301_000
  expect(await saves(page)).toBe('home')
  expect(atCarrier()).toMatchObject([{ ASSETID: OTHER_TRUCK, ODOMETER: 300_000 }])
  expect(routeData.routeODEnd).toBe(stood)

  const own = await opens()
  own.form.gallons = 80
  own.odometer.value = stood + 50_020
  await saves(own)
  expect(routeData.routeODEnd).toBe(stood + 20)
})

test('a full phone says so, and neither log nor carrier hear of half a purchase', async () => {
  const { opens, phone, saves } = await atPump()
  const page = await opens()
  page.form.gallons = 80
  const { transact } = db
  vi.spyOn(db, 'transact').mockImplementation(async (statements) =>
    statements.some(({ sql }) => sql.includes('INTO assetlog')) ? refused('failed') : transact(statements),
  )
  expect(await saves(page, 'Ok')).toBe('assets')
  expect(phone.dialogs.toasts.map(({ message }) => message)).not.toContain('Your fuel stop was saved.')
  expect([eLogData.fuelItems, page.form.gallons]).toEqual([[], 80])

  vi.restoreAllMocks()
  expect(await saves(page)).toBe('home')
  expect(eLogData.fuelItems).toHaveLength(1)
})

test('a certified day is opened again only if the driver wants it', async () => {
  const { opens, saves } = await atPump()
  const page = await opens()
  page.form.gallons = 80
  await lockElog(todayMidnight())
  expect(await saves(page, 'No')).toBe('assets')
  expect([eLogData.fuelItems, page.form.gallons]).toEqual([[], 80])
  expect(await saves(page, 'Yes')).toBe('home')
  expect(eLogData.fuelItems).toHaveLength(1)
})
