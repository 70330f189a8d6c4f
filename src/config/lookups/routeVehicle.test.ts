import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { nextTick } from 'vue'
import { build } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { routeData } from '../../records/route/routeData.ts'
import configFolder from '../start.ts'
import { followEngine } from './routeOdometers.ts'
import { takeTrailer, takeTruck, truckChanged } from './routeVehicle.ts'

const [LISTED, UNLISTED, TRAILER] = [17, 23, 501]
const VIN = '1XKYDP9X1KJ253118'

beforeEach(() => {
  resetRecords()
  referenceLists.assetList = [
    { ID: LISTED, AN: '17', LP: '63B 1KT', VIN, OVIN: VIN },
    { ID: UNLISTED, AN: '23', LP: '' },
    { ID: TRAILER, AN: '501' },
  ] as Asset[]
})

/** On the road since the morning. */
const underway = { routeODStart: 412_000, routeODEnd: 412_290 }

test('another truck takes nothing over: not the number, not the plate, not the VIN, not the miles', () => {
  takeTruck(LISTED)
  Object.assign(routeData, underway, { truckNumber: 'No 17' })
  takeTruck(UNLISTED)
  expect(routeData).toMatchObject({
    routeTractorID: UNLISTED,
    truckNumber: '',
    truckLicense: '',
    driverEnteredVin: '',
    routeODStart: 0,
    routeODEnd: 0,
  })
})

test('a truck that somebody else may have driven begins with what its engine tells next', () => {
  takeTruck(UNLISTED)
  Object.assign(routeData, underway, { RouteID: 4710 })
  obdData.lastVIN = VIN
  followEngine(120_000)
  takeTruck(LISTED)
  expect(routeData).toMatchObject({ truckLicense: '63B 1KT', routeODStart: 0, routeODEnd: 0 })
  followEngine(120_031)
  expect(routeData).toMatchObject({ routeODStart: 120_031, routeODEnd: 120_031 })
})

test("a truck's dashboard may count otherwise than its engine, and the next one's as it does", () => {
  Object.assign(referenceLists.assetList[0], { DOD: 90_000, EOD: 120_000 })
  const offsets = [LISTED, UNLISTED].map((truck) => {
    takeTruck(truck)
    return [dashboard.dashBoardOffset, dashboard.engineOffset]
  })
  expect(offsets).toEqual([
    [90_000, 120_000],
    [0, 0],
  ])
})

test('who follows the truck hears of each change once, when the route has it', () => {
  const heard: number[][] = []
  const end = truckChanged.on(({ before, now }) => heard.push([before, now, routeData.routeTractorID]))
  for (const truck of [LISTED, LISTED, UNLISTED, -1]) takeTruck(truck)
  end()
  expect(heard).toEqual([
    [0, LISTED, LISTED],
    [LISTED, UNLISTED, UNLISTED],
    [UNLISTED, 0, 0],
  ])
})

test.each([
  { when: 'the same truck is named again', before: UNLISTED },
  { when: 'the route learns its first truck', before: 0 },
])('what the driver typed stays, when $when', ({ before }) => {
  const typed = { truckLicense: 'K 4711', driverEnteredVin: VIN }
  Object.assign(routeData, { routeTractorID: before, ...typed, ...underway })
  takeTruck(UNLISTED)
  expect(routeData).toMatchObject({ routeTractorID: UNLISTED, ...typed, ...underway })
})

test('several trailers stay the route’s while one of them is named, and go with another', () => {
  takeTrailer(TRAILER)
  const severalAfter = (trailer: number) => {
    Object.assign(routeData, { lteTrailerNumber: '17, 501' })
    takeTrailer(trailer)
    return routeData.lteTrailerNumber
  }
  expect([TRAILER, LISTED, UNLISTED].map(severalAfter)).toEqual(['17, 501', '17, 501', ''])
})

test('a trailer keeps its typed plate until another one, or none, is behind the truck', () => {
  takeTrailer(TRAILER)
  Object.assign(routeData, { trailerLicense: 'T 99', trailerVin: VIN })
  takeTrailer(TRAILER)
  expect(routeData.trailerLicense).toBe('T 99')
  takeTrailer(-1)
  expect(routeData).toMatchObject({ routeTrailerID: 0, trailerLicense: '', trailerVin: '' })
})

test('a lite app drives the one truck and trailer of its list as soon as that is here', async () => {
  Object.assign(build, { liteVer: 1 })
  onTestFinished(() => void Object.assign(build, { liteVer: 0 }))
  configFolder.listen()
  referenceLists.assetList = [
    { ID: 41, AN: 'Tractor' },
    { ID: 61, AN: 'Trailer' },
  ] as Asset[]
  await nextTick()
  expect([routeData.routeTractorID, routeData.routeTrailerID]).toEqual([41, 61])
})
