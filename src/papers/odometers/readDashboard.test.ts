/*
 * Sets what the phone knows of a truck, lets the driver read its dashboard, and checks the day's
 * first and last odometer. The reading may be taken or ignored, and if taken it may move the start
 * as well. The last test follows it into the log and through a further drive.
 */
import { expect, onTestFinished, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { followEngine, setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { readDashboard } from './readDashboard.ts'

const VIN = '1XKYDP9X1KJ253118'

// From 1 to 21 are 20 miles, so 256,900 puts the start at 256,880. A start of 256,389 can be true
// beside the reading and stays. The reading is ignored if it is lower than the known 256,915, too
// far from 2,569 to be believed, or if the engine itself has told an odometer.
test.each([
  { when: 'others have driven the truck by night', known: [256_415, 256_415], odometers: [256_900, 256_900] },
  { when: 'he has driven it today', known: [256_389, 256_895], odometers: [256_389, 256_900] },
  { when: 'he has mistyped it', known: [2_569, 2_569], odometers: [2_569, 2_569] },
  { when: 'it is an old one', known: [256_915, 256_915], odometers: [256_915, 256_915] },
  { when: 'the phone has counted a drive from 0', known: [1, 21], odometers: [256_880, 256_900] },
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
  readDashboard(256_900)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

// Words are kept by driver as well as by truck and day. If driver 8 took over those of driver 7,
// his day would start at 256,400 instead of 256,460.
test('what a colleague has read in the same truck, on the same phone, counts for nobody else', () => {
  resetRecords()
  onTestFinished(resetRecords)
  Object.assign(routeData, { routeTractorID: 43 })
  const known = [
    { driver: 7, from: 256_400, to: 256_450, reads: 256_460 },
    { driver: 8, from: 256_460, to: 256_480, reads: 256_482 },
  ].map(({ driver, from, to, reads }) => {
    setPeopleID(driver)
    setOdometers({ routeODStart: from, routeODEnd: to })
    readDashboard(reads)
    return [routeData.routeODStart, routeData.routeODEnd]
  })
  expect(known).toEqual([
    [256_400, 256_460],
    [256_460, 256_482],
  ])
})

test('what the phone has counted from 0 counts from the dashboard on that he reads: in his log, and on the rest of his way', async () => {
  const { driver, truck, time } = await simulatedDay()
  takeTruck(43)
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(10 * MINUTE)
  truck.brake()
  await time.passes(10 * MINUTE)
  // The miles are taken from the simulation, not fixed, because only their number must survive the
  // shift.
  const way = routeData.routeODEnd! - routeData.routeODStart!
  expect(way).toBeGreaterThan(5)
  readDashboard(188_400)
  await time.passes(MINUTE)
  const rows = (await readDay(todayMidnight())).filter(({ assetid }) => assetid === 43)
  // Both rows are older than the reading, yet both move. The start counted from 0 cannot be true
  // beside 188,400, so the new offset holds for the whole day.
  expect(rows.map(({ odometer }) => odometer)).toEqual([188_400 - way, 188_400])
  truck.drive()
  await time.passes(10 * MINUTE)
  expect(routeData.routeODStart).toBe(188_400 - way)
  // The second drive must add to 188,400. Had only the shown values been changed, the count would
  // fall back to the phone's own.
  expect(routeData.routeODEnd).toBeGreaterThan(188_405)
})
