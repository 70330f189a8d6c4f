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
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { aboard } from '../aboard.ts'
import { countUntilStood, takeGpsOdometer, tellGpsOdometer } from './gpsOdometer.ts'

const VIN = '1XKYDP9X1KJ253118'

test('without an engine device the phone counts the way of its own truck, not of the one before', async () => {
  const { driver, truck, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  takeTruck(41)
  Object.assign(routeData, { routeODStart: 412_000, routeODEnd: 412_000 })
  truck.drive()
  await time.passes(10 * MINUTE)
  expect(routeData.routeODEnd).toBeGreaterThan(412_003)

  takeTruck(43)
  await time.passes(10 * MINUTE)
  expect(routeData.routeODStart).toBeLessThan(3)
  expect(routeData.routeODEnd).toBeGreaterThan(3)
  expect(routeData.routeODEnd).toBeLessThan(20)
})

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

/** So many miles north of the place where the truck stood. */
const milesOn = (miles: number) => ({ lat: 37 + miles / 69.09, lon: -94 })

function stands({ truck = 41, miles = 412_000 }): void {
  resetRecords()
  onTestFinished(resetRecords)
  usePhone(simulatedPhone())
  Object.assign(routeData, { routeTractorID: truck, driverEnteredVin: VIN })
  obdData.lastVIN = VIN
  setOdometers({ routeODStart: miles, routeODEnd: miles }, undefined, { ...milesOn(0), miles })
}

const DRIVES = { currentDuty: DRIVING }

test.each<{ when: string; isAboard?: boolean; isHeard?: boolean; miles: number }>([
  { when: 'he drives his truck', miles: 412_003 },
  { when: 'he drives another car', isAboard: false, miles: 412_000 },
  { when: 'the engine counts, too', isHeard: true, miles: 412_000 },
])('when $when, three miles on, the truck has $miles', (told) => {
  const { isAboard = true, isHeard = false, miles } = told
  stands({})
  if (isHeard) followEngine(412_000)
  Object.assign(duty, DRIVES)
  takeGpsOdometer(milesOn(3.1), isAboard)
  expect(routeData.routeODEnd).toBe(miles)
})

test('who drives on when another car has brought him back has none of its miles, and parts of a mile add up', () => {
  stands({})
  Object.assign(duty, DRIVES)
  for (const [miles, isAboard] of [
    [0.6, true],
    [9, false],
    [0.6, true],
    [1.2, true],
    [1.8, true],
  ] as const)
    takeGpsOdometer(milesOn(miles), isAboard)
  expect(routeData.routeODEnd).toBe(412_002)
})

test('after a restart on the road, or in a truck that he had before, the way goes on from where that was known to be', () => {
  stands({})
  const drives = (miles: number) => {
    // Who takes another truck has ended his drive.
    Object.assign(duty, DRIVES)
    takeGpsOdometer(milesOn(miles), true)
  }
  drives(3.1)
  takeTruck(43)
  drives(8)
  drives(3.1)
  takeTruck(41)
  drives(5.2)
  expect(routeData.routeODEnd).toBe(412_005)
})

test('where a colleague has driven the truck with the same tablet, the count of each goes on by itself', () => {
  stands({})
  setOdometers({}, undefined, { ...milesOn(-8), miles: 412_700 })
  Object.assign(duty, DRIVES)
  for (const miles of [0, 3.1]) takeGpsOdometer(milesOn(miles), true)
  expect(routeData.routeODEnd).toBe(412_003)
})

test('a truck whose odometer nobody knows drives off with 1: with 0, its log would take the next one for the drive’s beginning', () => {
  stands({})
  takeTruck(43)
  takeGpsOdometer(milesOn(0), true)
  countUntilStood()
  Object.assign(duty, DRIVES)
  takeGpsOdometer(milesOn(0.1), true)
  expect(routeData.routeODEnd).toBe(1)
  takeGpsOdometer(milesOn(7), true)
  expect(routeData.routeODEnd).toBe(8)
})

test('a phone that refuses an odometer is told so', async () => {
  usePhone(simulatedPhone())
  vi.spyOn(phone.backgroundPosition!, 'setOdometer').mockRejectedValueOnce(new Error('no location'))
  expect([await tellGpsOdometer(187_278, 'test'), await tellGpsOdometer(187_278, 'test')]).toEqual([
    false,
    true,
  ])
})

test('a ride on duty is the way of his truck only if he drives it then, and no part of that drive', () => {
  stands({})
  const counted = ([currentDuty, miles]: [Duty, number]) => {
    Object.assign(duty, { currentDuty })
    takeGpsOdometer(milesOn(miles), aboard())
    return routeData.routeODEnd
  }
  const ride: [Duty, number][] = [
    [ON_DUTY, 1],
    [ON_DUTY, 14.1],
  ]
  expect(ride.map(counted)).toEqual([412_000, 412_000])
  countUntilStood()
  expect(routeData.routeODEnd).toBe(412_014)
  expect(counted([DRIVING, 15.2])).toBe(412_015)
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
