import { expect, onTestFinished, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { followEngine, setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { resetRecords } from '../../core/record.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { phone, usePhone } from '../../platform/phone.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { aboard } from '../aboard.ts'
import {
  countUntilStood,
  gpsOdometer,
  readDashboard,
  recallGpsOdometer,
  takeGpsOdometer,
  tellGpsOdometer,
} from './gpsOdometer.ts'

const VIN = '1XKYDP9X1KJ253118'

test.each([
  { since: 'in the same run', hasRestarted: false },
  { since: 'after a restart', hasRestarted: true },
])(
  'without an engine device the phone counts the way of its own truck, not of the one before ($since)',
  async ({ hasRestarted }) => {
    const { driver, truck, time } = await simulatedDay()
    await driver.goes(ON_DUTY)
    takeTruck(41)
    Object.assign(routeData, { routeODStart: 412_000, routeODEnd: 412_000 })
    truck.drive()
    await time.passes(10 * MINUTE)
    expect(routeData.routeODEnd).toBeGreaterThan(412_003)

    if (hasRestarted) gpsOdometer.countsForTruck = 0
    takeTruck(43)
    await time.passes(10 * MINUTE)
    expect(routeData.routeODStart).toBeLessThan(2)
    expect(routeData.routeODEnd).toBeGreaterThan(3)
    expect(routeData.routeODEnd).toBeLessThan(20)
  },
)

test.each([
  { engine: "his truck's engine", named: 41, counts: 'engine' },
  { engine: "his truck's engine, which tells no odometer", named: 41, counts: 'phone', isMute: true },
  { engine: 'that of a truck that he has forgotten to name', named: 43, counts: 'phone' },
])('while the phone hears $engine, the $counts counts the way', async ({ named, counts, isMute = false }) => {
  const { driver, truck, time, device } = await simulatedDay({ engineDevice: true })
  await driver.goes(ON_DUTY)
  // No list tells the app in which truck it rides.
  await storeSettings({ AUTO_ASSIGN_BASED_ON_VIN: 0, AUTO_ASSIGN_FOBS: 0 })
  for (const asset of referenceLists.assetList) asset.FI = ''
  takeTruck(named)
  device.setUp.hearsEngine = !isMute
  const engineMiles = () => Math.round(truck.state.odometerKm / KM_CONV)
  const [engineStood, stood] = [engineMiles(), counts === 'engine' ? engineMiles() : 412_000]
  Object.assign(routeData, { routeODStart: stood, routeODEnd: stood })
  truck.drive()
  await time.passes(10 * MINUTE)
  const driven = engineMiles() - engineStood
  expect(driven).toBeGreaterThan(5)
  expect([routeData.routeTractorID, engineHeard()]).toEqual([named, 'talks'])
  expect(Math.abs(routeData.routeODEnd! - stood - driven)).toBeLessThan(2)
})

test('an exchanged odometer that the engine has told stands once it is silent', async () => {
  const { driver, truck, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(5 * MINUTE)
  Object.assign(routeData, { routeODStart: 116_945, routeODEnd: 116_945 })
  await time.passes(10 * MINUTE)
  expect(routeData.routeODEnd).toBeGreaterThan(116_948)
  expect(routeData.routeODEnd).toBeLessThan(116_965)
})

test.each<{
  when: string
  counts: number
  ridesElsewhere?: boolean
  isParked?: boolean
  isHeard?: boolean
  truck?: number
  leaves: number[]
}>([
  { when: 'he drives his truck', counts: 412_003, leaves: [412_003] },
  { when: 'he drives another car', counts: 412_003, ridesElsewhere: true, leaves: [412_000, 412_000] },
  { when: 'he may have left it, minutes after the halt', counts: 412_003, isParked: true, leaves: [412_000] },
  { when: 'the engine counts, too', counts: 412_003, isHeard: true, leaves: [412_000, 412_000] },
  { when: 'it still counts for the truck before', counts: 412_003, truck: 43, leaves: [412_000, 412_000] },
  { when: 'the truck before stood there, too', counts: 412_000, truck: 43, leaves: [412_000, 412_000] },
  { when: 'it counts from an older odometer', counts: 411_990, leaves: [412_000, 412_000] },
  { when: 'it counts from a wrong one', counts: 512_000, leaves: [412_000, 412_000] },
  { when: 'he stands', counts: 412_000, leaves: [412_000] },
])('when $when, a phone that has counted to $counts leaves $leaves for truck and phone', (told) => {
  const { counts, ridesElsewhere = false, isParked = false, isHeard = false, truck = 41, leaves } = told
  resetRecords()
  onTestFinished(resetRecords)
  usePhone(simulatedPhone())
  const countsOnFrom = vi.spyOn(phone.backgroundPosition!, 'setOdometer')
  Object.assign(routeData, { routeTractorID: 41, driverEnteredVin: VIN })
  obdData.lastVIN = VIN
  setOdometers({ routeODStart: 412_000, routeODEnd: 412_000 })
  if (isHeard) followEngine(412_000)
  gpsOdometer.countsForTruck = truck
  Object.assign(duty, { currentDuty: DRIVING })
  Object.assign(motion, { parkedFrom: isParked ? 0 : Infinity })
  takeGpsOdometer(counts * KM_CONV * 1000, !ridesElsewhere)
  const phones = countsOnFrom.mock.calls.map(([meters]) => Math.round(meters / KM_CONV / 1000))
  expect([routeData.routeODEnd, ...phones]).toEqual(leaves)
})

test.each([
  { had: 'counted three miles on', truck: 41, odometer: 412_003 },
  { had: 'no truck yet', truck: 0, odometer: 412_000 },
  { had: 'no position service', truck: 41, isBrowser: true, odometer: 412_000 },
])('an app that was killed on the road, on a phone that had $had, goes on from $odometer', async (told) => {
  resetRecords()
  onTestFinished(resetRecords)
  usePhone(told.isBrowser ? { ...simulatedPhone(), backgroundPosition: undefined } : simulatedPhone())
  await phone.backgroundPosition?.setOdometer(412_003 * KM_CONV * 1000)
  Object.assign(duty, { currentDuty: DRIVING })
  Object.assign(routeData, { routeTractorID: told.truck, routeODStart: 412_000, routeODEnd: 412_000 })
  await recallGpsOdometer()
  expect(routeData.routeODEnd).toBe(told.odometer)
})

test('a phone that refuses an odometer still counts for the truck before', async () => {
  resetRecords()
  onTestFinished(resetRecords)
  usePhone(simulatedPhone())
  Object.assign(routeData, { routeTractorID: 43 })
  gpsOdometer.countsForTruck = 41
  vi.spyOn(phone.backgroundPosition!, 'setOdometer').mockRejectedValueOnce(new Error('no location'))
  expect([await tellGpsOdometer(187_278, 'test'), gpsOdometer.countsForTruck]).toEqual([false, 41])
  expect([await tellGpsOdometer(187_278, 'test'), gpsOdometer.countsForTruck]).toEqual([true, 43])
})

test.each([
  { counted: 'from 0', miles: 21 },
  { counted: 'nothing yet', miles: 0 },
])("another driver's way isn't taken over by a truck that has counted $counted", ({ miles }) => {
  Object.assign(routeData, { routeTractorID: 43, routeODStart: 0, routeODEnd: miles })
  takeGpsOdometer(256_400 * KM_CONV * 1000, true)
  expect(routeData.routeODEnd).toBe(miles)
})

test.each([
  { when: 'others have driven the truck by night', known: [256_415, 256_415], odometers: [256_900, 256_900] },
  { when: 'he has driven it today', known: [256_389, 256_895], odometers: [256_389, 256_900] },
  { when: 'he has mistyped it', known: [2_569, 2_569], odometers: [2_569, 2_569] },
  { when: 'it is an old one', known: [256_915, 256_915], odometers: [256_915, 256_915] },
  { when: 'the phone has counted a drive from 0', known: [1, 21], odometers: [1, 21] },
  {
    when: 'its engine tells another one',
    known: [256_415, 256_415],
    engine: 256_425,
    odometers: [256_425, 256_425],
  },
])('he reads 256,900 from the dashboard, and $when', ({ known, engine = 0, odometers }) => {
  resetRecords()
  onTestFinished(resetRecords)
  Object.assign(routeData, { routeTractorID: 41, driverEnteredVin: VIN })
  obdData.lastVIN = VIN
  const [routeODStart, routeODEnd] = known
  setOdometers({ routeODStart, routeODEnd })
  followEngine(engine)
  usePhone(simulatedPhone())
  const countsOnFrom = vi.spyOn(phone.backgroundPosition!, 'setOdometer')
  readDashboard(256_900)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
  expect(countsOnFrom).toHaveBeenCalledTimes(odometers[1] === 256_900 ? 1 : 0)
})

test('a ride on duty is the way of his truck only if he drives it then, and no part of that drive', () => {
  gpsOdometer.countsForTruck = 41
  Object.assign(routeData, { routeTractorID: 41, routeODStart: 412_000, routeODEnd: 412_000 })
  const counted = ([currentDuty, miles]: [Duty, number]) => {
    Object.assign(duty, { currentDuty })
    takeGpsOdometer(miles * KM_CONV * 1000, aboard())
    return routeData.routeODEnd
  }
  const ride: [Duty, number][] = [
    [ON_DUTY, 412_001],
    [ON_DUTY, 412_014],
  ]
  expect(ride.map(counted)).toEqual([412_000, 412_000])
  countUntilStood()
  expect(routeData.routeODEnd).toBe(412_014)
  expect(counted([DRIVING, 412_015])).toBe(412_015)
})

test.each([
  { kind: 'with a device that is out of reach', engineDevice: true },
  { kind: 'without a device', engineDevice: false },
])('the way home in his own car, and the way back, move no truck ($kind)', async ({ engineDevice }) => {
  const { driver, truck, device, phone, time } = await simulatedDay({ engineDevice })
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(10 * MINUTE)
  truck.brake()
  await time.passes(10 * MINUTE)
  await driver.goes(OFF_DUTY)
  const stood = routeData.routeODEnd!
  expect(stood).toBeGreaterThan(3)

  if (engineDevice) device.leavesRange()
  const { moveTo } = phone.position
  let [latitudesOff, step] = [0, 0.0002]
  phone.position.moveTo = (fix) => {
    latitudesOff += step
    moveTo({ ...fix, lat: fix.lat + latitudesOff, speedMetersPerSecond: 22 })
  }
  await time.passes(15 * MINUTE)
  step *= -1
  await time.passes(15 * MINUTE)
  phone.position.moveTo = moveTo
  if (engineDevice) device.comesInRange()
  await driver.goes(ON_DUTY)
  await time.passes(MINUTE)
  expect(routeData.routeODEnd).toBe(stood)
})
