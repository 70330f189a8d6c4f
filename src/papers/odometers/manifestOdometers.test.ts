/*
 * Types first and last odometers into the manifest on a simulated day, and checks what then stands
 * in the route and in the log. Its recurring pattern is a slip followed by the right value: the
 * day is reckoned anew from all that was typed, so the result must be as if the slip had never
 * been there. The log is corrected in a call that nobody awaits, so the tests let a minute pass
 * before they read its rows.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { openManifestOdometers } from './manifestOdometers.ts'
import { readDashboard } from './readDashboard.ts'

test('the driver types what his dashboard shows, in km', async () => {
  await simulatedDay()
  await storeSettings({ METRIC: 1 })
  Object.assign(routeData, { routeTractorID: 41, routeODStart: 0, routeODEnd: 100 })
  const odometers = openManifestOdometers()
  // A first odometer of 0 counts as unknown and leaves the field empty. The last one, 100 miles,
  // shows as 161 km.
  expect([odometers.shown('routeODStart'), odometers.shown('routeODEnd')]).toEqual(['', 161])

  setDODAndEODForAssetID(41, { DOD: 300_000, EOD: 299_100 })
  // 665,053 km are 413,245 miles on the dashboard. It runs 900 ahead of the engine, so 412,345 is
  // stored.
  odometers.changeEndOD(665_053)
  expect(routeData).toMatchObject({ routeODEnd: 412_345, editedOdometer: 1 })
  expect(odometers.shown('routeODEnd')).toBe(665_053)
})

// A first odometer shifts the whole count: 188,130 to 188,230 becomes 188,400 to 188,500. A last
// one keeps the start if both can be true, as with 188,390. Otherwise the start is reckoned back
// by the miles counted: from 1 to 5 are 4 miles, so 188,400 gives 188,396.
test.each([
  { counted: [null, null], types: 'changeStartOD', known: [188_400, 188_400] },
  { counted: [1, 5], types: 'changeStartOD', known: [188_400, 188_404] },
  { counted: [1, 5], types: 'changeEndOD', known: [188_396, 188_400] },
  { counted: [188_390, 188_398], types: 'changeEndOD', known: [188_390, 188_400] },
  { counted: [188_130, 188_230], types: 'changeStartOD', known: [188_400, 188_500] },
  { counted: [188_990, 188_990], types: 'changeStartOD', known: [188_400, 188_400] },
] as const)(
  'what he types counts on, where the phone has told $counted',
  async ({ counted, types, known }) => {
    const { driver, truck, time } = await simulatedDay()
    takeTruck(43)
    const [routeODStart, routeODEnd] = counted
    setOdometers({ routeODStart, routeODEnd })
    openManifestOdometers()[types](188_400)
    expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(known)
    await driver.goes(ON_DUTY)
    truck.drive()
    await time.passes(5 * MINUTE)
    // Driving on moves only the last odometer, and it counts from the typed value, not from the
    // old one.
    expect(routeData.routeODStart).toBe(known[0])
    expect(routeData.routeODEnd! - known[1]).toBeGreaterThan(2)
  },
)

// In a truck that has not moved, both odometers share one count, so either field moves both. After
// a drive of 10 miles, the slip 25,642 lies below the start of 256,415 and pushes that aside for a
// while. The right 256,425 fits it again, so the start must come back unchanged.
test.each([
  { types: 'changeEndOD', found: 256_415, slip: 256_990, typed: 256_900, log: [256_900] },
  { types: 'changeEndOD', found: 256_415, slip: 2_569, typed: 256_900, log: [256_900] },
  { types: 'changeStartOD', found: 256_415, slip: 256_990, typed: 256_415, log: [256_415] },
  { types: 'changeEndOD', found: 0, slip: 198_400, typed: 188_400, log: [188_390, 188_400] },
  { types: 'changeStartOD', found: 0, slip: 198_400, typed: 188_400, log: [188_400, 188_410] },
  {
    types: 'changeEndOD',
    found: 256_415,
    isDriven: true,
    slip: 25_642,
    typed: 256_425,
    log: [256_415, 256_425],
  },
  {
    types: 'changeStartOD',
    found: 256_415,
    isDriven: true,
    slip: 256_990,
    typed: 256_415,
    log: [256_415, 256_425],
  },
] as const)(
  'who has mistyped $slip in a truck found at $found, and then types $typed, has $log in his log',
  async ({ types, found, slip, typed, log, ...given }) => {
    const { driver, truck, time } = await simulatedDay()
    takeTruck(43)
    if (found) setOdometers({ routeODStart: found, routeODEnd: found })
    await driver.goes(ON_DUTY)
    // A truck found at 0 has to drive, or there would be no counted miles to reckon from.
    if (!found || 'isDriven' in given) truck.drive()
    await time.passes(10 * MINUTE)
    truck.brake()
    await time.passes(10 * MINUTE)
    // The manifest is opened anew for each value: what was typed before must come from the stored
    // settings, not from the open page.
    for (const miles of [slip, typed]) openManifestOdometers()[types](miles)
    await time.passes(MINUTE)
    const rows = (await readDay(todayMidnight())).filter(({ assetid }) => assetid === 43)
    expect(rows.map(({ odometer }) => odometer)).toEqual(log)
    expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([log[0], log.at(-1)])
  },
)

// The wrong start is already in the count when the truck drives its 10 miles. A new start replaces
// it, as both belong to the same count. A last odometer of 188,422 drops the start 188,990, which
// would lie above it, and gives 188,412.
test.each([
  { slip: 188_142, read: 0, types: 'changeStartOD', typed: 188_412, last: 188_422 },
  { slip: 188_142, read: 188_425, types: 'changeStartOD', typed: 188_412, last: 188_425 },
  { slip: 188_990, read: 0, types: 'changeEndOD', typed: 188_422, last: 188_422 },
] as const)(
  'who notices on the way that he has found $slip by mistake, having read $read since, and types $typed, has the right ones in his log',
  async ({ slip, read, types, typed, last }) => {
    const { driver, truck, time } = await simulatedDay()
    takeTruck(43)
    await driver.goes(ON_DUTY)
    const manifest = openManifestOdometers()
    manifest.changeStartOD(slip)
    truck.drive()
    await time.passes(10 * MINUTE)
    truck.brake()
    await time.passes(10 * MINUTE)
    if (read) readDashboard(read)
    manifest[types](typed)
    await time.passes(MINUTE)
    const rows = (await readDay(todayMidnight())).filter(({ assetid }) => assetid === 43)
    // The log ends at 188,422 even where the dashboard was read as 188,425. That reading came ten
    // minutes after the stop and counts only from its own minute on, while the manifest shows it
    // at once.
    expect(rows.map(({ odometer }) => odometer)).toEqual([188_412, 188_422])
    expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([188_412, last])
  },
)

// The two drives count from 256,415 to 256,435. The right 256,437 is 2 miles more, but it counts
// only from when it is typed, so the earlier rows keep their values. The slip 256,037 lies below
// the start and shifts the whole log, until the right value brings the start back.
test.each([
  { slips: [{ stands: 256_420 }], types: { stands: 256_437 } },
  { slips: [{ stands: 256_037 }], types: { stands: 256_437 } },
  { slips: [{ stands: 256_735 }], drivesOn: true, types: { stands: 256_447 } },
  { slips: [{ stands: 256_437 }, { found: 256_425 }], types: { found: 256_415 } },
  { slips: [{ stands: 256_420 }], changesTruck: true, types: { stands: 256_437 } },
])(
  'where he has mistyped $slips, and types $types, his log is as it was',
  async ({ slips, types: right, ...given }) => {
    const { driver, truck, time } = await simulatedDay()
    takeTruck(43)
    setOdometers({ routeODStart: 256_415, routeODEnd: 256_415 })
    await driver.goes(ON_DUTY)
    const drives = async () => {
      truck.drive()
      await time.passes(10 * MINUTE)
      truck.brake()
      await time.passes(10 * MINUTE)
    }
    const types = async ({ found, stands }: { found?: number; stands?: number }) => {
      const manifest = openManifestOdometers()
      if (found) manifest.changeStartOD(found)
      if (stands) manifest.changeEndOD(stands)
      await time.passes(MINUTE)
    }
    await drives()
    await drives()
    for (const slip of slips) await types(slip)
    if (given.drivesOn) await drives()
    if (given.changesTruck) {
      // Words are kept by truck. What is typed for truck 44 must neither touch the rows of truck
      // 43 nor displace what was said of it.
      takeTruck(44)
      await types({ stands: 99_000 })
      takeTruck(43)
    }
    await types(right)
    const rows = (await readDay(todayMidnight())).filter(({ assetid }) => assetid === 43)
    // These rows were first logged 300 miles too high, counting on from the slip 256,735. The slip
    // cannot stand beside the later 256,447, so they fall back to the phone's own count.
    const more = given.drivesOn ? [256_435, 256_445] : []
    expect(rows.map(({ odometer }) => odometer)).toEqual([256_415, 256_425, 256_425, 256_435, ...more])
  },
)

test('who types too high an odometer while the device is silent, drives on and types it again, has his log back', async () => {
  const { driver, truck, time, phone } = await simulatedDay({ engineDevice: true })
  const drives = async () => {
    truck.drive()
    await time.passes(10 * MINUTE)
    truck.brake()
    await time.passes(10 * MINUTE)
  }
  await driver.goes(ON_DUTY)
  await drives()
  // From here on the device tells nothing, so the typed odometer is what the phone counts on from.
  phone.bluetoothLe.says = () => undefined
  await time.passes(15 * MINUTE)
  const manifest = openManifestOdometers()
  const last = routeData.routeODEnd!
  manifest.changeEndOD(last + 300)
  await drives()
  manifest.changeEndOD(last + 10)
  await time.passes(MINUTE)
  const odometers = (await readDay(todayMidnight())).map(({ odometer }) => Number(odometer) - last)
  // Relative to `last`, the first drive runs from -10 to 0 and the second from 0 to 10. Without
  // the correction, the second would stay at 300 to 310.
  expect(odometers).toEqual([-10, -10, -10, 0, 0, 10])
  expect(routeData.routeODStart).toBe(last - 10)
})

// The typed start replaces the list's count, and its end is remembered as the last reading. While
// the truck still stands there, a new reading is taken even if it is lower, as 88,412 after
// 88,990. Undriven, it moves both odometers. After 10 driven miles, 88,412 and 88,425 can both be
// true, so both stay.
test.each([
  { isDriven: false, readings: [88_412, 88_425], known: [88_425, 88_425] },
  { isDriven: false, readings: [88_990, 88_412], known: [88_412, 88_412] },
  { isDriven: true, readings: [88_412, 88_425], known: [88_412, 88_425] },
])(
  'where the list knew another count, what he types and then reads is $readings',
  async ({ isDriven, readings: [typed, read], known }) => {
    await simulatedDay()
    takeTruck(43)
    setOdometers({ routeODStart: 301_000, routeODEnd: isDriven ? 301_010 : 301_000 })
    openManifestOdometers().changeStartOD(typed)
    readDashboard(read)
    expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(known)
  },
)

test.each([
  { when: 'for the first time', currDistance: null, asks: 'Would you like to initialize the Odometer?' },
  {
    when: 'again',
    currDistance: 1200,
    asks: 'You have already initialized the Odometer. Would you like to reset it to a new initialized value.',
  },
])('the dashboard is compared with the engine $when', async ({ currDistance, asks }) => {
  const { driver, phone, time } = await simulatedDay()
  await storeSettings({ METRIC: 1 })
  Object.assign(routeData, { currDistance })
  obdData.lastTruckDistance = 100
  const odometers = openManifestOdometers()
  // Not awaited, because it waits for the answer that the driver gives only below.
  void odometers.initMileage()
  expect(phone.dialogs.open.at(-1)?.message).toBe(asks)
  driver.answers('Yes')
  await time.settled()
  odometers.page.dashBoardOdometer = 200
  // The engine's 100 miles stand in the box as 161 km, so a dashboard at 200 km is 39 ahead.
  expect([odometers.page.isBoxOpen, odometers.dashBoardOdometerOffset()]).toEqual([true, 39])
})
