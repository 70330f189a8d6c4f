/*
 * Checks the slower duties around the link: the route's first odometer, the note about a device
 * that gives no data, the device's sleep, and the choice of a firmware update. The tests set
 * stored settings and shared records such as `routeData`, `obdData` and `firmware` directly, then
 * let simulated time pass or ask for the answer at once.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { setOdometers } from '../config/lookups/routeOdometers.ts'
import { storeSettings } from '../config/settings.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { storeOdometerAscii } from '../engine/values/readings.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { firmware } from '../records/engine/firmware.ts'
import { obdData } from '../records/engine/obdData.ts'
import { ON_DUTY } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { isFirmwareDue } from './devices/firmwareDue.ts'
import { takeStartOdometer } from './startOdometer.ts'

// The odometer is stored in miles and told in kilometres: 62,137 miles × 1.609344 gives 100,000
// km, and 61,950 gives 99,699.
test.each([
  { when: 'waits for a reading', known: null, first: 62_137, told: 100_000 },
  { when: 'of a day that has begun stays', known: 61_950, first: 61_950, told: 99_699 },
])("the route's first odometer $when, and is told in the driver's units", async ({ known, first, told }) => {
  const { driver, phone, time } = await simulatedDay({ hasNewTruck: true })
  await driver.goes(ON_DUTY)
  await storeSettings({ METRIC: 1 })
  // Without a truck, `takeStartOdometer` goes on to wait even where the first odometer is known.
  Object.assign(routeData, { RouteID: 1, routeTractorID: 0, routeODStart: known })
  obdData.lastVIN = '1XKYDP9X1KJ253118'
  takeStartOdometer()
  // Six tries, one every 3 seconds, pass without changing the route.
  await time.passes(20 * SECOND)
  expect(routeData.routeODStart).toBe(known)

  // With a truck on the route the driver gets the toast; with 0 he would be asked to choose one.
  Object.assign(routeData, { routeTractorID: 41 })
  // He has driven since his day began.
  if (known) setOdometers({ routeODStart: known, routeODEnd: 62_137 })
  // The next try, at about 21 seconds, can find this reading. The toast follows 6 seconds later,
  // within the 7 seconds waited below.
  storeOdometerAscii(100_000)
  await time.passes(3 * SECOND)
  await time.passes(7 * SECOND)
  expect(routeData.routeODStart).toBe(first)
  expect(phone.dialogs.toasts.at(-1)?.message).toBe(`Setting the starting odometer to ${told} km`)
})

test.each([
  ['unplugged', false, 1],
  ['plugged in', true, 0],
])('a quarter of an hour on the road, the device %s', async (_, engineDevice, malfunctions) => {
  const { driver, truck, time } = await simulatedDay({
    engineDevice,
    settings: { PendingEngineConnection: 4 },
  })
  await driver.goes(ON_DUTY)
  truck.startEngine()
  truck.drive()
  await time.passes(15 * MINUTE)
  const noted = await db.read('SELECT * FROM eventlog')
  // The whole row is searched, whatever column holds the words. The exact count also catches a
  // note that is written twice.
  expect(noted.filter((row) => JSON.stringify(row).includes('Unable to receive plugin data'))).toHaveLength(
    malfunctions,
  )
})

// Going to the background counts at once; in the foreground the change must fall between the
// fourth and the sixth minute after the return.
test('the device counts as asleep after five minutes without the driver, and in the background', async () => {
  const { phone, time } = await simulatedDay()
  phone.lifeCycle.pause()
  expect(engineLink.pluginSleeping).toBe(true)
  phone.lifeCycle.resume()
  await time.passes(4 * MINUTE)
  expect(engineLink.pluginSleeping).toBe(false)
  await time.passes(2 * MINUTE)
  expect(engineLink.pluginSleeping).toBe(true)
})

// Unforced, 121 is brought to 125 but 118 is left alone; force lifts that limit. It doesn't help
// where the running version is 0 or isn't a number, such as `B12`.
test.each([
  { runs: 121, forced: false, isDue: true },
  { runs: 125, forced: false, isDue: false },
  { runs: 118, forced: false, isDue: false },
  { runs: 118, forced: true, isDue: true },
  { runs: 'B12', forced: true, isDue: false },
  { runs: 0, forced: true, isDue: false },
])('firmware $runs to 125, forced $forced: $isDue', async ({ runs, forced, isDue }) => {
  await simulatedDay()
  await storeSettings({ MODEM_SN: '98CDAC5E0118' })
  Object.assign(firmware, { UPDATE_FW2: '125', ioSixFwVersion: runs, forceFWUpdate: forced })
  expect(isFirmwareDue()).toBe(isDue)
})
