/*
 * Takes unidentified driving through the app's database, on a simulated day with a simulated
 * carrier: from engine records and a written log to the list of drives, the minutes counted and
 * the driving added to the log. The tests work on app-wide state such as `unassignedDriving`,
 * `routeData` and `build`, so each begins with a new simulated day and then sets what it needs.
 * The list is held in memory: what a test writes straight into the database shows in it after
 * `getUnassignedDrivingFromLocal` has run.
 */
import { expect, test } from 'vitest'
import type { LogRow } from '../../../sim/carrier/logRow.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { getAssetIDFromFob } from '../../config/lookups/assets.ts'
import { setConfigID } from '../../config/settings.ts'
import { getPeopleID, setPeopleID } from '../../config/signIn.ts'
import { build, buildOf } from '../../core/build.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { checkElogLock, lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { at, DAY, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { column } from '../../engine/testing/wire.ts'
import {
  minutesOf,
  notes,
  recordAt,
  recordsOf,
  storeRecords,
  TRUCK,
} from '../../engine/upkeep/testing/records.ts'
import { deviceSpoke } from '../../records/engine/engineHeard.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { REJECTED, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { type Manifest, routeData } from '../../records/route/routeData.ts'
import { coverDrivingLocal } from './coverage.ts'
import { updatePastUnidentifiedDriving } from './missedDriving.ts'
import { minutesUnassigned } from './review.ts'
import { getMissingDrivingRecsFromServer } from './serverRecords.ts'
import { assetNameOf, getUnassignedDrivingFromLocal } from './unidentifiedDriving.ts'

const YESTERDAY = dayDelta(DAY, -1)
const LOG = 'off 0-10, on 10-10:21, drive 10:21-12, off 12-24'
const listed = () => unassignedDriving.drives.map(({ startTime, endTime }) => [startTime, endTime])

/**
 * Replaces the day's log: the rows it has are handed back as deletes, and the new ones go in
 * without a `rowid`, as rows of their own.
 */
function writeLog(log: string, day: number, assetid = TRUCK) {
  const inserts = rowsOf(log, day).map(({ rowid: _, ...row }) => ({ ...row, assetid }))
  const options = { evenCertified: true, mayCutDriving: 'copy of the server' } as const
  return changeDay(day, (deletes) => ({ ...NO_CHANGE, deletes, inserts }), options)
}

/** Yesterday the truck moved at six without a driver, and again right before the driver's own drive. */
async function afterMissedDriving(manifest: Partial<Manifest> = {}, truck = TRUCK) {
  const day = await simulatedDay()
  await writeLog(LOG, YESTERDAY, truck)
  routeData.manifest[YESTERDAY] = { RouteTracktorID: TRUCK, ...manifest } as Manifest
  // The records from 6:00 to 6:09 give a stretch until 6:10, and those from 10:00 one until 10:21,
  // where the driver's own drive begins. The hour at 9 km/h must give none: the tests count two
  // drives.
  await storeRecords([
    ...recordsOf('6-6:09, 10-11:59', {}, YESTERDAY),
    ...recordsOf('7-8', { kmh: 9 }, YESTERDAY),
  ])
  await getUnassignedDrivingFromLocal()
  async function updatedLog() {
    setConfigID('NUM_DAYS_PAST_UNIDENTIFIED_UPDATE', 2)
    await updatePastUnidentifiedDriving()
    await day.time.passes(15 * SECOND)
    // The update also writes notes. The filter keeps the comparison to duty rows.
    return textOf((await readDay(YESTERDAY)).filter(isDutyRow), YESTERDAY)
  }
  return { ...day, updatedLog }
}

/**
 * The stretch 6-6:10 is added with one minute more, because off duty follows it. The other ends at
 * 10:21, where his own drive begins, and takes the place of the on-duty row. The two drives stay
 * separate rows.
 */
const MENDED = 'off 0-6, drive 6-6:11, off 6:11-10, drive 10-10:21, drive 10:21-12, off 12-24'

test('missed driving goes into the log once, also right before recorded driving', async () => {
  const { updatedLog } = await afterMissedDriving()
  // Both drives are listed already, but the update leaves the log alone until the build has a
  // `vexaeld` of 0.
  expect(await updatedLog()).toBe(LOG)

  Object.assign(build, buildOf({ vexaeld: 0 }))
  expect(await updatedLog()).toBe(MENDED)
  expect(listed()).toEqual([])
  // A new search of the same records must find nothing, since the added rows now explain them.
  // Otherwise the next update would add the driving again.
  await getUnassignedDrivingFromLocal()
  expect(await updatedLog()).toBe(MENDED)
  expect(await notes('Insert Driving')).toEqual([
    'Insert Driving from History 2026-06-09 10:00:00, 2026-06-09 10:21:00',
    'Insert Driving from History 2026-06-09 06:00:00, 2026-06-09 06:10:00',
  ])
})

test('a certified day is opened for it only where the carrier allows that', async () => {
  const { updatedLog } = await afterMissedDriving()
  Object.assign(build, buildOf({ vexaeld: 0 }))
  await lockElog(YESTERDAY)
  expect(await updatedLog()).toBe(LOG)
  // The drives stay listed while the day is locked, so the update after the setting's change can
  // still add them.
  expect(listed()).toHaveLength(2)

  setConfigID('UPDATE_UNIDENTIFIED_FOR_CERTIFIED', 1)
  expect(await updatedLog()).toBe(MENDED)
  expect(await checkElogLock(YESTERDAY)).toBe(false)
  expect(await notes('Log for 06/09/2026 has been uncertified')).toHaveLength(1)
})

// This text in `CoDriverName` counts as nobody, while a real name, as in the next test, keeps the
// update off the day.
test("a day whose co-driver was taken off is the driver's own again", async () => {
  const { updatedLog } = await afterMissedDriving({ CoDriverName: 'NO CO-DRIVER' })
  Object.assign(build, buildOf({ vexaeld: 0 }))
  expect(await updatedLog()).toBe(MENDED)
})

// In the second case the manifest and the rows name truck 124, but the records are of `TRUCK`, so
// his log doesn't claim their driving. In the first, `truck` is undefined and the default of
// `afterMissedDriving` applies.
test.each([{ CoDriverName: 'Ruth' }, { RouteTracktorID: 124, truck: 124 }])(
  'nothing is added to a day with %o',
  async ({ truck, ...manifest }) => {
    const { updatedLog } = await afterMissedDriving(manifest, truck)
    Object.assign(build, buildOf({ vexaeld: 0 }))
    expect(await updatedLog()).toBe(LOG)
  },
)

test('what the driver has rejected is neither counted nor added', async () => {
  const { updatedLog } = await afterMissedDriving()
  Object.assign(build, buildOf({ vexaeld: 0 }))
  const [first] = unassignedDriving.drives
  await db.write(
    'INSERT INTO unassigned_reviewed (peopleid, assetname, starttime, endtime, reviewed) VALUES (?, ?, ?, ?, ?)',
    [getPeopleID(), assetNameOf(first), first.startTime, first.endTime, REJECTED],
  )
  await getUnassignedDrivingFromLocal()
  // The rejected drive is the one at 6:00, with ten minutes. Of 31 minutes, the 21 from 10:00 to
  // 10:21 remain.
  expect(minutesUnassigned(YESTERDAY)).toBe(21)
  expect(await updatedLog()).toBe('off 0-10, drive 10-10:21, drive 10:21-12, off 12-24')
})

test("a log that can't be read doesn't make the driver's own driving unidentified", async () => {
  await afterMissedDriving()
  const before = listed()
  // Without its table the log can't be read. If that passed for an empty log, the stretch from
  // 10:00 would run until 12:00 instead of 10:21.
  await db.write('ALTER TABLE elog RENAME TO lost')
  await getUnassignedDrivingFromLocal()
  expect(listed()).toEqual(before)
})

test("the next driver isn't asked about the last one's list", async () => {
  await afterMissedDriving()
  expect(listed()).toHaveLength(2)
  // No new search follows: the change of person alone must empty the list.
  setPeopleID(getPeopleID() + 1)
  expect(listed()).toEqual([])
})

test('driving covers its truck from a minute before to a minute after, as long as the log has it', async () => {
  await simulatedDay()
  await writeLog(LOG, YESTERDAY)
  // The drive 10:21-12 covers from 10:20 until just before 12:01. The records lie on both bounds
  // and a millisecond before them. The fifth has a covered time, but another truck.
  const [from, to] = [at('10:20', YESTERDAY), at('12:01', YESTERDAY)]
  await storeRecords([
    ...[from - 1, from, to - 1, to].map((time) => recordAt(time)),
    recordAt(from, { assetid: 124 }),
  ])
  await coverDrivingLocal(YESTERDAY)
  expect(await column('covered', 'periodic')).toEqual([0, getPeopleID(), getPeopleID(), 0, 0])

  // Without the drive in the log, the next run must take the marks away again.
  await writeLog('off 0-24', YESTERDAY)
  await coverDrivingLocal(YESTERDAY)
  expect(await column('covered', 'periodic')).toEqual([0, 0, 0, 0, 0])
})

test.each([
  { engine: 'an odometer', step: 1 },
  { engine: 'none', step: 0 },
])(
  'the carrier tells what a colleague drove, and what other phones fetched (an engine with $engine)',
  async ({ step }) => {
    const { server, time } = await simulatedDay()
    Object.assign(routeData, { routeTractorID: TRUCK })
    // With a step of 1 the odometer is the number of seconds since midnight, so it differs from
    // record to record. With 0 it is 0 throughout and identifies none, which leaves the time to
    // find a record's twin.
    const [colleague, nobody] = ['2-2:29', '5-5:09'].map((minutes) =>
      minutesOf(minutes).map((time) => recordAt(time, { km: (step * (time - DAY)) / SECOND })),
    )
    // Another truck has the same odometers. A colleague has driven it.
    const otherTruck = nobody.map((row) => ({ ...row, assetid: 124, covered: 9999, uploaded: 1 }))
    await storeRecords([...colleague.map((row) => ({ ...row, uploaded: 1 })), ...otherTruck])
    server.holdings.received.engineRecords = [...colleague, ...nobody].map(({ transtime, iosixstr }) => ({
      asset: TRUCK,
      at: transtime,
      values: iosixstr.split(','),
    }))
    // This log of a colleague explains the records of 2:00-2:29 to the carrier. The fetch brings
    // that to the rows already stored here, which would be listed otherwise.
    const drive = { DUTYSTATUS: 2, STARTTIME: at('2'), ENDTIME: at('2:30'), ASSETID: TRUCK }
    server.holdings.logs[9999] = [drive as LogRow]

    await time.passes(40 * SECOND)
    // Two fetches at once may both find the same records missing. The insert looks again for the
    // truck and time, so the second adds nothing.
    await Promise.all([1, 2].map(() => getMissingDrivingRecsFromServer(TRUCK, DAY)))
    await getUnassignedDrivingFromLocal()
    expect(listed()).toEqual([[at('5'), at('5:10')]])
    // Thirty records of the colleague, ten of the other truck and ten fetched make 50. A duplicate
    // would show here, and so would a fetched record left out because truck 124 has the same
    // odometer.
    expect(await column('uploaded', 'periodic')).toEqual(Array(50).fill(1))
  },
)

// At 10:00 the drive from 8:00 has been over for more than an hour, but the one from 9:30 ended at
// 9:51. With a co-driver, that one is held back.
test.each([
  { who: 'a lone driver', CoDriverName: '', drives: ['8', '9:30'] },
  { who: 'a team, where the last hour may be the log of the other', CoDriverName: 'Ruth', drives: ['8'] },
])('at 10:00 the list has the drives that nobody explains, for $who', async ({ CoDriverName, drives }) => {
  await simulatedDay({ from: '2026-06-10T10:00' })
  await writeLog('off 0-10', DAY)
  await storeRecords(recordsOf('8-8:20, 9:30-9:50'))
  routeData.manifest[DAY] = { RouteTracktorID: TRUCK, CoDriverID: 0, CoDriverName } as Manifest
  await getUnassignedDrivingFromLocal()
  expect(listed().map(([start]) => start)).toEqual(drives.map((clock) => at(clock)))
})

const reported = async () => (await column('eventrec', 'seqevent')).map((text) => text.split('|')[2])

test("in Canada, half an hour of silence at work is a power malfunction; a parked truck's isn't", async () => {
  const { driver, time } = await simulatedDay()
  Object.assign(build, buildOf({ canadaSpecific: 1 }))
  await driver.goes(OFF_DUTY)
  await time.passes(40 * MINUTE)
  await driver.goes(ON_DUTY)
  await time.passes(20 * MINUTE)
  // The 40 minutes off duty don't count. At work there are 20 + 8 = 28 minutes at the first check,
  // and 32 after four more. The device's word in between doesn't start the count anew, or only
  // twelve would be reached.
  deviceSpoke()
  await time.passes(8 * MINUTE)
  expect(await reported()).not.toContain('P')

  await time.passes(4 * MINUTE)
  expect(await notes('Power compliance malfunction')).toHaveLength(1)
  // As after a restart that found no snapshot.
  malfunctions.lastPowerMalfunctionReport = 0
  await time.passes(2 * MINUTE)
  // Even with the time of the last report lost, the malfunction already recorded must not be
  // followed by a second one.
  expect((await reported()).filter((code) => code === 'P')).toHaveLength(1)
})

test('in Canada, the 30th moving record without a driver is reported, once', async () => {
  const { time } = await simulatedDay()
  Object.assign(build, buildOf({ canadaSpecific: 1 }))
  Object.assign(routeData, { routeTractorID: TRUCK })
  await writeLog('off 0-2, drive 2-3, off 3-7', DAY)
  // The sixty records from 2:00 to 2:59 lie in the driver's own drive and don't count. Those from
  // 5:00 to 5:28 are 29, so the one at 5:29 is the thirtieth.
  await storeRecords(recordsOf('2-2:59, 5-5:28'))
  await time.passes(2 * MINUTE)
  expect(await reported()).toEqual([])

  await storeRecords(recordsOf('5:29'))
  await time.passes(3 * MINUTE)
  expect(await reported()).toEqual(['5'])
})

test.each([true, 'PT30'] as const)(
  "what the truck did without a driver comes out of the device (%s), once, and the driver's own driving never does",
  async (engineDevice) => {
    const { cab, truck, driver, time } = await simulatedDay({ engineDevice })
    if (engineDevice === 'PT30') {
      build.pacificTrackEnabled = 1
      Object.assign(routeData, { routeTractorID: getAssetIDFromFob(cab.device.serial) })
    }
    await driver.goes(OFF_DUTY)
    await time.passes(MINUTE)
    const movedAt = Date.now()
    truck.drive()
    // The app hears nothing of these twenty minutes, nor of the hour after them. It must learn of
    // the drive later, from what the device has kept.
    cab.passesUnheard(20 * MINUTE, time)
    truck.stopEngine()
    cab.passesUnheard(HOUR, time)

    await driver.goes(ON_DUTY)
    truck.startEngine()
    await time.passes(5 * MINUTE)
    truck.drive()
    await time.passes(12 * MINUTE)
    truck.brake()
    await time.passes(15 * MINUTE)

    expect(await driver.log()).toMatch(/, drive 8:2\d-8:4\d, on /)
    expect(listed()).toHaveLength(1)
    const [[start, end]] = listed()
    // Stretches begin and end on whole minutes, but the truck may set off within one. Hence the
    // tolerance at both ends.
    expect(Math.abs(start - movedAt)).toBeLessThanOrEqual(MINUTE)
    expect(Math.abs(end - movedAt - 20 * MINUTE)).toBeLessThanOrEqual(MINUTE)
    const cycles = (await readDay(DAY)).filter(({ status }) => status === 131 || status === 132)
    expect(cycles.map(({ status }) => status)).toEqual([132, 131, 132])
  },
)
