import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { resetRecords } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { cancelAll, wait } from '../../core/time/timers.ts'
import { phone, usePhone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { type DaySummary, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { jobList, joblist, type RouteItem } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { createTables } from '../database/schema.ts'
import { db, openKVDDatabase } from '../db.ts'
import { takeTruck } from '../lookups/routeVehicle.ts'
import { setConfigID } from '../settings.ts'
import { getCompanyName, setCompanyName, setPeopleID } from '../signIn.ts'
import { loadMemorySnapShot } from './loadMemorySnapShot.ts'
import { getJobState, storeJobState } from './storeJobState.ts'

const FILE = 'storage/memsnap-41.txt'
const summary = (RouteDay: number) => ({ RouteDay }) as DaySummary
const stop = (more: Partial<RouteItem>) => ({ routeDay: todayMidnight(), ...more }) as RouteItem

beforeEach(async () => {
  usePhone(simulatedPhone())
  await startApp()
})

/** A new run, for the same driver. */
async function startApp(setUp?: () => void) {
  cancelAll()
  resetRecords()
  setPeopleID(41)
  setUp?.()
  await loadMemorySnapShot()
}

/** The app knows the driver, his route and the day, and keeps it. */
async function work() {
  Object.assign(lte, { driverName: 'Ana Lopez', password: 'geheim', operatingZone: 3, ruleCountry: 0 })
  Object.assign(routeData, { startOdometerAOBRD: 100, endOdometerAOBRD: 340, coDriverNotDriving: true })
  setCompanyName('Lopez Trucking')
  carrier.DOTNum = '3012456'
  Object.assign(pairingReport, { fobIDAssign: '-1', fobIDTruck: 6 })
  jobList.joblistAll = [stop({ JobInstructions: 'Gate 4\nRing twice' })]
  eldSummaryObj.days = [summary(todayMidnight())]
  await storeJobState('forced')
}

async function lines() {
  const read = await phone.files.readText(FILE)
  return read.ok ? read.value.split('\n') : []
}

test('the next run knows what the last one did, but for the password', async () => {
  await work()
  expect(await lines()).toHaveLength(14)
  expect((await lines()).join()).not.toContain('geheim')

  await startApp(() => {
    tabletPair.assetID = 6
    setConfigID('RULE_COUNTRY', 1)
  })
  expect(lte).toMatchObject({ driverName: 'Ana Lopez', operatingZone: 3, ruleCountry: 1 })
  expect([getCompanyName(), carrier.DOTNum]).toEqual(['Lopez Trucking', '3012456'])
  // The carrier hasn't heard of it.
  expect(pairingReport).toMatchObject({ fobIDAssign: '-1', fobIDTruck: 6 })
  expect(jobList.joblistAll).toMatchObject([{ JobInstructions: 'Gate 4\nRing twice' }])
  expect(routeData).toMatchObject({ routeTractorID: 6, coDriverNotDriving: true })
})

test.each([
  { what: 'on another truck counts', truck: 43, snapshot: 1, odometers: [188_000, 188_040] },
  {
    what: 'before the engine counted on keeps its count',
    truck: 41,
    snapshot: 1,
    odometers: [188_000, 412_290],
  },
  { what: 'is no news of a day that has begun since', truck: 41, snapshot: 0, odometers: [412_000, 412_290] },
])('what the driver said yesterday $what', async ({ truck, snapshot, odometers }) => {
  await openKVDDatabase()
  await createTables()
  takeTruck(41)
  const dayBack = (days: number) => dayDelta(todayMidnight(), -days)
  Object.assign(routeData, { RouteDate: dayBack(snapshot), routeODStart: 412_000, routeODEnd: 412_290 })
  await work()
  const said = { routeTractorID: truck, routeODStart: 188_000, routeODEnd: 188_040, RouteDate: dayBack(1) }
  await db.write('INSERT INTO routedetails (routedata) VALUES (?)', [JSON.stringify(said)])
  await startApp()
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

test('read again in the same run, only the summaries come back', async () => {
  await work()
  lte.driverName = 'Ana Maria Lopez'
  eldSummaryObj.days = []
  await loadMemorySnapShot()
  expect(lte.driverName).toBe('Ana Maria Lopez')
  expect(eldSummaryObj.days).toEqual([summary(todayMidnight())])
})

test('a damaged line costs its own record only', async () => {
  await work()
  const damaged = (await lines()).map((line, place) =>
    place === 8 ? '{"driverName":' : place === 2 ? 'undefined' : line,
  )
  await phone.files.write(FILE, damaged.join('\n'))
  await startApp()
  expect([lte.driverName, routeData.endOdometerAOBRD]).toEqual(['', null])
  expect(jobList.joblistAll).toHaveLength(1)
  expect(appState.memorySnapShotLoaded).toBe(true)
})

test('it is written once a minute at most, unless someone insists', async () => {
  const time = steppedTime()
  await work()
  await phone.files.remove(FILE)
  await time.passes(30 * SECOND)
  await storeJobState()
  expect(await lines()).toEqual([])
  await storeJobState('forced')
  expect(await lines()).toHaveLength(14)
})

test('what comes too soon after a write is kept when the minute is over', async () => {
  const time = steppedTime()
  await work()
  await time.passes(SECOND)
  lte.driverName = 'Ana Maria Lopez'
  await storeJobState()
  await time.passes(MINUTE)
  await startApp()
  expect(lte.driverName).toBe('Ana Maria Lopez')
})

test('a clock that is set back holds no write up', async () => {
  const time = steppedTime('2026-06-12T10:00')
  await work()
  time.is('2026-06-12T09:00')
  await phone.files.remove(FILE)
  await storeJobState()
  expect(await lines()).toHaveLength(14)
})

test('a slow write is not the last word over a later one', async () => {
  const time = steppedTime()
  await work()
  const { write } = phone.files
  phone.files.write = async (file, content) => {
    phone.files.write = write
    await wait(SECOND)
    return write(file, content)
  }
  void storeJobState('forced')
  await time.passes(SECOND / 2)
  lte.driverName = 'Ana Maria Lopez'
  void storeJobState('forced')
  await time.passes(SECOND)
  expect((await lines()).join()).toContain('Ana Maria Lopez')
})

test('a browser without lasting files keeps it in the database', async () => {
  phone.device.details = async () => ({
    platform: 'browser',
    model: '',
    version: '',
    serial: '',
    uniqueId: '',
  })
  await openKVDDatabase()
  await createTables()
  await work()
  await startApp()
  expect(lte).toMatchObject({ driverName: 'Ana Lopez', password: '' })
  expect(await lines()).toEqual([])
})

test("support reads the app's state without the customers' instructions", async () => {
  await work()
  const state = JSON.parse(getJobState())
  expect(state.jobs).toMatchObject([{ JobInstructions: '' }])
  expect(state.lte).toMatchObject({ driverName: 'Ana Lopez', password: '' })
  expect(joblist()[0].JobInstructions).not.toBe('')
})
