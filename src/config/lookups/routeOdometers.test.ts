import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { HOUR } from '../../core/text/units.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { followEngine, setOdometers } from './routeOdometers.ts'

const VIN = '1XKYDP9X1KJ253118'

beforeEach(() => {
  resetRecords()
  Object.assign(routeData, { routeTractorID: 41, driverEnteredVin: VIN })
  obdData.lastVIN = VIN
})

test.each([
  { engine: 'counts on', tells: [412_001, 412_002], odometers: [412_000, 412_002] },
  { engine: 'slips once', tells: [412_001, 3], odometers: [412_000, 412_001] },
  { engine: 'slips, and counts on', tells: [412_001, 3, 412_002], odometers: [412_000, 412_002] },
  { engine: 'slips upwards', tells: [999_999, 412_001, 412_001], odometers: [412_000, 412_001] },
  { engine: 'tells less than the route knew', tells: [88_000, 88_000], odometers: [88_000, 88_000] },
  {
    engine: 'slips for three seconds',
    tells: [412_001, 3, 3, 3, 412_001, 412_002],
    odometers: [412_000, 412_002],
  },
  {
    engine: 'slips upwards for three seconds',
    tells: [412_001, 999_999, 999_999, 999_999, 412_001, 412_002],
    odometers: [412_000, 412_002],
  },
  { engine: 'tells nothing yet', tells: [0], odometers: [412_000, 412_000] },
])('an engine that $engine leaves $odometers', ({ tells, odometers }) => {
  setOdometers({ routeODStart: 412_000, routeODEnd: 412_000 })
  for (const miles of tells) followEngine(miles)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

test('a first reading that is too low is not the first of the day', () => {
  Object.assign(routeData, { RouteID: 4710 })
  for (const miles of [1, 412_000, 412_000, 412_001]) followEngine(miles)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([412_000, 412_001])
})

test('a truck that others have driven since its engine was heard last keeps the first odometer of the day', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  setOdometers({ routeODStart: 412_000, routeODEnd: 412_000 })
  followEngine(412_010)
  vi.advanceTimersByTime(5 * HOUR)
  followEngine(412_290)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([412_000, 412_290])
})

test('before the route is known, no reading is the first of the day', () => {
  expect([followEngine(412_000), routeData.routeODStart]).toEqual([false, null])
  Object.assign(routeData, { RouteID: 4710 })
  expect([followEngine(412_001), followEngine(412_002), routeData.routeODStart]).toEqual([
    true,
    false,
    412_001,
  ])
})
