import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { takeTrailer } from '../../config/lookups/routeVehicle.ts'
import { pageStack, popPage, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import type { Signature } from '../../core/screen/signature.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { calendarOf, dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { refused } from '../../platform/tried.ts'
import { referenceLists, TRAILER, TRUCK } from '../../records/carrier/referenceLists.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { uploadAssetLog } from '../assets/assetLogUpload.ts'
import { uploadSignature } from '../signature/signatureUpload.ts'
import { openFieldMaintenance } from './fieldMaintenance.ts'

const WORK = { resolution: "New belt, it's tight", resolvedBy: 'Ann Lee', typedOdometer: 184_200 }

async function inYard() {
  const day = await simulatedDay()
  const trailer = referenceLists.assetList.find(({ AT }) => AT === TRAILER)!
  takeTrailer(trailer.ID)
  await pushPage('fieldmaint2')
  const page = openFieldMaintenance()
  await day.time.settled()
  const saves = async (...answers: string[]) => {
    for (const answer of answers) day.driver.answers(answer)
    void page.exit()
    void page.exit()
    await day.time.passes(8 * SECOND)
    return topPage()
  }
  const atCarrier = async () => {
    await day.time.passes(2 * MINUTE)
    return day.server.holdings.received.vehicleRecords ?? []
  }
  return { ...day, ...page, saves, atCarrier, trailer: trailer.ID }
}

test.each([
  { entered: {}, told: ['Missing Asset selection'] },
  { entered: { assetType: TRAILER, trailerAssetName: ' ' }, told: ['Missing Asset selection'] },
  {
    entered: { assetType: TRAILER, trailerAssetName: 'Rental 8, Rental 9' },
    told: ['One Trailer ID: each trailer has an inspection of its own'],
  },
  {
    entered: { assetType: TRUCK, typedOdometer: 0, resolution: 'oil', resolvedBy: '' },
    told: ['Missing Odometer', 'Missing or invalid Maintenance Notes', 'Missing Mechanic Name'],
  },
])('$entered lacks $told', async ({ entered, told }) => {
  const { errors, fldMaint, saves, atCarrier } = await inYard()
  Object.assign(fldMaint, WORK, entered)
  const before = { ...fldMaint }
  expect(await saves()).toBe('fieldmaint2')
  expect(Object.values(errors.value)).toEqual(told)
  expect([{ ...fldMaint }, await atCarrier()]).toEqual([before, []])
})

test.each([
  { vehicle: 'the truck', assetType: TRUCK, miles: 134_200 },
  { vehicle: 'the trailer', assetType: TRAILER, miles: 184_100 },
])('work on $vehicle is its own, with its own odometer', async ({ assetType, miles }) => {
  const { fldMaint, saves, atCarrier, trailer } = await inYard()
  setDODAndEODForAssetID(routeData.routeTractorID, { DOD: 150_000, EOD: 100_000 })
  setDODAndEODForAssetID(trailer, { DOD: 100, EOD: 0 })
  Object.assign(fldMaint, WORK, { assetType })
  expect(await saves()).toBe('home')
  expect(await atCarrier()).toMatchObject([
    {
      TYPE: 7,
      ASSETID: assetType === TRUCK ? routeData.routeTractorID : trailer,
      ODOMETER: miles,
      RESOLUTION: 'New belt, its tight',
      timesSent: 1,
    },
  ])
})

test.each([
  { where: 'his own truck', entered: { assetType: TRUCK }, shown: 184_100 },
  { where: 'his own truck, days ago', entered: { assetType: TRUCK, maintDate: 0 }, shown: '' },
  { where: 'another truck', entered: { assetType: TRUCK, truckID: 5 }, shown: '' },
  { where: 'a trailer', entered: { assetType: TRAILER }, shown: '' },
])('the odometer for work on $where is "$shown" until he types it', async ({ entered, shown }) => {
  const { fldMaint, odometer, page } = await inYard()
  Object.assign(page.made, { truck: routeData.routeTractorID, odometer: 184_100 })
  Object.assign(fldMaint, entered)
  expect(odometer.value).toBe(shown)
  odometer.value = ''
  expect(odometer.value).toBe('')
})

/** The page is left half filled, and opened again 20 hours later. The driver is asked about it. */
async function opensNextDay({ time, driver, keep }: Awaited<ReturnType<typeof inYard>>, answer: string) {
  await keep()
  time.sleeps(20 * HOUR)
  await time.passes(MINUTE)
  driver.answers(answer)
  const next = openFieldMaintenance()
  await time.settled()
  return next
}

test('work that he notes in the evening is there again after midnight, with its day and odometer, and none is of a day to come', async () => {
  const yard = await inYard()
  const { fldMaint, page, phone, driver, getMaintDate } = yard
  const today = todayMidnight()
  Object.assign(page.made, { truck: routeData.routeTractorID, odometer: 184_100 })
  Object.assign(fldMaint, { assetType: TRUCK, resolution: 'New belt' })
  const next = await opensNextDay(yard, 'Keep writing')
  expect(next.fldMaint).toMatchObject({ resolution: 'New belt', maintDate: today })
  expect(next.odometer.value).toBe(184_100)

  vi.spyOn(phone.dialogs, 'pickDate').mockReturnValue({
    answer: Promise.resolve(calendarOf(dayDelta(today, 2))),
  } as never)
  driver.answers('Ok')
  await getMaintDate()
  expect(fldMaint.maintDate).toBe(today)
})

test('a repair that he never finished lends the next one neither its day nor its photos', async () => {
  const yard = await inYard()
  Object.assign(yard.fldMaint, { assetType: TRUCK, resolution: 'New belt' })
  yard.page.numPics = 2
  const next = await opensNextDay(yard, 'Discard')
  expect(next.fldMaint).toMatchObject({ resolution: '', maintDate: todayMidnight() })
  expect([next.page.numPics, Date.now() - next.page.time < MINUTE]).toEqual([0, true])
})

test('work on a trailer that nobody knew goes under the carrier’s id', async () => {
  const { fldMaint, saves, server, atCarrier } = await inYard()
  Object.assign(fldMaint, WORK, { assetType: TRAILER, trailerAssetName: 'Rental 9' })
  server.goesAway()
  expect(await saves()).toBe('home')
  server.comesBack()
  const [record] = await atCarrier()
  expect(record.ASSETID).toBe(server.holdings.assets.find(({ AN }) => AN === 'Rental 9')?.ID)
})

test('a full phone says so and keeps what was entered', async () => {
  const { fldMaint, phone, saves, atCarrier } = await inYard()
  Object.assign(fldMaint, WORK, { assetType: TRUCK })
  const full = vi.spyOn(db, 'transact').mockResolvedValue(refused('failed'))
  expect(await saves('Ok')).toBe('fieldmaint2')
  expect([fldMaint.resolvedBy, phone.dialogs.toasts]).toEqual([WORK.resolvedBy, []])
  full.mockRestore()
  expect(await saves()).toBe('home')
  expect(await atCarrier()).toHaveLength(1)
})

test('who leaves is asked before he loses anything; in a moving truck it waits for him', async () => {
  const { fldMaint, leave, driver, time } = await inYard()
  const leaves = async () => {
    void leave()
    await time.passes(SECOND)
    return topPage()
  }
  const work = { ...WORK, assetType: TRAILER, trailerAssetName: 'Rental 9' }
  Object.assign(fldMaint, work)
  driver.answers('Keep writing')
  expect(await leaves()).toBe('fieldmaint2')

  setLastPosition({ speed: 20, speedAt: Date.now(), at: Date.now() })
  expect(await leaves()).toBe('home')
  const next = openFieldMaintenance()
  expect(next.fldMaint).toMatchObject(work)

  setLastPosition({ speed: 0, speedAt: Date.now() })
  await pushPage('fieldmaint2')
  driver.answers('Discard')
  void next.leave()
  await time.passes(SECOND)
  expect(topPage()).toBe('home')
  expect(openFieldMaintenance().fldMaint.resolution).toBe('')
})

test('the mechanic’s signature is the record’s', async () => {
  const { fldMaint, page, phone, saves, server, sign, time } = await inYard()
  server.goesAway()
  Object.assign(fldMaint, WORK, { assetType: TRUCK })
  const signing = sign()
  await time.settled()
  const { options, signed } = pageStack.pages.at(-1)!.options as {
    options: { sigJobContact: string }
    signed: (signature: Signature) => void
  }
  await popPage()
  await phone.files.write('storage/tempfiles/1.png', 'ink')
  signed({ dataURL: '', filePath: 'storage/tempfiles/1.png', sigJobContact: options.sigJobContact })
  await signing
  expect(page.signedAt).toBeGreaterThan(0)
  const [signature] = await db.read<object>('SELECT pictime, jobcontact FROM signature')
  await time.passes(11 * SECOND)
  const { transact } = db
  vi.spyOn(db, 'transact').mockImplementation(async (statements) => {
    // The carrier takes the signature in this moment.
    if (statements.some(({ sql }) => sql.includes('INTO assetlog'))) {
      server.comesBack()
      await uploadSignature()
      server.goesAway()
    }
    return transact(statements)
  })
  expect(await saves()).toBe('home')
  const sql = 'SELECT dvirsigtime AS pictime, resolvedby AS jobcontact FROM assetlog'
  expect(await db.read(sql)).toEqual([signature])
  server.comesBack()
  await Promise.all([uploadAssetLog(), time.passes(5 * SECOND)])
  const { signatures, vehicleRecords } = server.holdings.received
  expect(vehicleRecords).toMatchObject([{ PICTUREID: signatures[0].id }])
})
