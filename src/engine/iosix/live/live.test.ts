/*
 * Sends live lines through an open wire and checks what they leave behind: the engine's values,
 * the position, the rows, the trouble flags and the wishes sent to the link. The first two tests
 * call the parser alone; the rest start from `linked`, where phone and device agree on the place,
 * and then change one thing. The clock is simulated, so the limits of a minute and more are
 * reached by moving it.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { db } from '../../../config/db.ts'
import { storeSettings } from '../../../config/settings.ts'
import { build, buildOf } from '../../../core/build.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { handedIn } from '../../../location/track/keepPosition.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { motion } from '../../../records/engine/motion.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { DRIVING } from '../../../records/log/elogRow.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { positionLoss } from '../../../records/route/positionLoss.ts'
import { type LinkNews, linkNews } from '../../deviceLine.ts'
import { column, liveLine, openWire, VIN } from '../../testing/wire.ts'
import { parseLiveLine } from './liveLine.ts'

// Each case names only the fields it is about. A doubtful value can take others with it: an
// impossible rpm also costs the speed, and odometer 0 costs both rpm and speed, while a speed of
// 181 leaves the rpm alone. February 30 must become NaN, as Date.UTC by itself would roll it over
// into March.
test.each([
  ['is whole', {}, { ignition: 1, rpm: 900, kmh: 0, odometerKm: 160_934.4, engineHours: 5120.53 }],
  ['is too fast', { kmh: 181 }, { rpm: 900, kmh: undefined }],
  ['has no speed', { kmh: '' }, { rpm: 900, kmh: undefined }],
  ['has odometer 0', { km: 0, kmh: 50 }, { rpm: undefined, kmh: undefined, odometerKm: 0 }],
  ['has an endless odometer', { km: '1e999' }, { odometerKm: undefined }],
  ['has an impossible rpm', { rpm: 10_000 }, { rpm: undefined, kmh: undefined }],
  ['only keeps the link alive', { ignition: '' }, { ignition: undefined, firmware: '312' }],
  ['tells the time', { date: '06/10/26', time: '12:00:05' }, { gpsAt: Date.UTC(2026, 5, 10, 12, 0, 5) }],
  ['tells a day that no year has', { date: '02/30/26' }, { gpsAt: Number.NaN }],
])('a live line that %s', (_, values, read) => {
  expect(parseLiveLine(liveLine(values))).toMatchObject(read)
})

test('a line that has lost its end is not read, with or without the next one behind it', () => {
  // With the next line behind it, the cut line again has enough fields to look whole, so both
  // forms must be refused.
  const cut = liveLine().slice(0, -4)
  expect([parseLiveLine(cut), parseLiveLine(cut + liveLine())]).toEqual(['malformed', 'malformed'])
})

async function linked() {
  const day = await simulatedDay()
  const wire = openWire()
  engineLink.okToPullHistory = true
  // This is the place that liveLine tells by default. A test that wants the phone to contradict
  // the device only has to move the line's latitude.
  handedIn.lastTabletPosition = {
    at: Date.now(),
    receivedAt: Date.now(),
    lat: 37.084,
    lon: -94.513,
    accuracyMeters: 5,
  }
  const wishes: LinkNews[] = []
  // linkNews outlives a test, so the listener is taken off at its end; otherwise later tests would
  // go on filling this list.
  onTestFinished(linkNews.on((wish) => wishes.push(wish)))
  return { ...day, wire, wishes }
}

test('one line a minute becomes a row, and none of them reads the database', async () => {
  const { wire, time } = await linked()
  const statements: string[] = []
  const seconds = Date.now() / SECOND
  for (let second = 0; second < 100; second++) {
    // The spy is up only while the line is being read. What is written during the second that
    // follows isn't counted.
    const asked = vi.spyOn(db, 'transact')
    wire.says(liveLine())
    statements.push(...asked.mock.calls.flatMap(([all]) => all.map(({ sql }) => sql)))
    asked.mockRestore()
    await time.passes(SECOND)
  }
  // Of the lines at seconds 0 to 99, those at 0 and 61 become rows.
  expect(await column('iosixstr', 'periodic')).toEqual(
    [seconds, seconds + 61].map((at) => `900,0,160934.400,5120.55,37.084,-94.513,0,90,9,310,0.9,${at},0, 1`),
  )
  expect(statements.filter((sql) => sql.startsWith('SELECT'))).toEqual([])
  expect(statements.length).toBeLessThan(25)
  expect(obdData).toMatchObject({ lastVIN: VIN, currEngineHours: 5120.53, lastTruckDistance: 100_000 })
  expect(await column('id', 'ecu')).toEqual([])
})

// A position is too old after 5 minutes, but the receiver counts as stuck only after 15. So 20
// minutes fail on both, while version 109 is spared the trouble and still loses its position. The
// first case is 0.029 degrees of latitude away, about 2 miles, where 1 is allowed.
test.each([
  ['two miles from the phone', () => ({ lat: 37.113 }), 'troubleAllIsWell', []],
  ['20 minutes behind', () => ({ at: Date.now() - 20 * MINUTE }), 'isTimeStuck', ['stuck']],
  [
    'behind, as version 109 is',
    () => ({ at: Date.now() - 20 * MINUTE, firmware: 109 }),
    'troubleAllIsWell',
    [],
  ],
] as const)('a receiver that is %s gives no position and no row', async (_, values, trouble, wished) => {
  const { wire, wishes } = await linked()
  wire.says(liveLine({ ...values(), kmh: 50 }))
  // The speed is stored before the position is judged, so it is there although the position is
  // refused: 50 km/h are 31 mph.
  expect(obdData).toMatchObject({ ioSixPosition: undefined, rawSpeed: 31 })
  expect([engineLink[trouble], wishes]).toEqual([true, wished])
  expect(await column('iosixstr', 'periodic')).toEqual([])
})

test('a phone that has lost its satellites contradicts the device for a minute only', async () => {
  const { wire, time } = await linked()
  const moved = { lat: 37.113, kmh: 50 }
  time.sleeps(50 * SECOND)
  wire.says(liveLine(moved))
  expect(obdData.ioSixPosition).toBeUndefined()
  // The phone's position is now 70 seconds old, so it no longer counts against the device.
  time.sleeps(20 * SECOND)
  wire.says(liveLine(moved))
  expect(obdData.ioSixPosition).toMatchObject({ lat: 37.113, isBorrowed: false })
})

test("only a position of the device's own ends a loss of position", async () => {
  const { wire } = await linked()
  wire.says(liveLine())
  positionLoss.locationError = true
  wire.says(liveLine({ lat: '', lon: '', date: '', time: '' }))
  // The device knows no place, so the app's last one, less than a minute old, is borrowed. That
  // must not pass for a find of the receiver.
  expect(obdData.ioSixPosition).toMatchObject({ lat: 37.084, lon: -94.513 })
  expect([engineLink.findsNoSatellites, positionLoss.locationError]).toEqual([true, true])
  wire.says(liveLine())
  expect(positionLoss.locationError).toBe(false)
})

test('a truck that drives without satellites is not kept at the place where it last saw them', async () => {
  const { wire, time } = await linked()
  wire.says(liveLine())
  const seenAt = lastPosition.at
  for (let line = 0; line < 6; line++) {
    time.sleeps(30 * SECOND)
    wire.says(liveLine({ lat: '', lon: '', date: '', time: '', kmh: 90 }))
    // At 90 km/h the six lines cover 4.5 km in three minutes, so the old place would be wrong. The
    // time of the last position must stay as well: if a borrowed place renewed it, that place
    // would never grow too old to be borrowed.
    expect([lastPosition.at, obdData.ioSixPosition]).toEqual([seenAt, undefined])
  }
  expect(await column('iosixstr', 'periodic')).toHaveLength(1)
})

test('31 broken lines in a row stop the link', async () => {
  const { wire, wishes } = await linked()
  const broken = (count: number) => Array<string>(count).fill(liveLine().slice(0, -4))
  // The whole line between them sets the count back to 0, so the first 30 don't add to the 31.
  for (const text of [...broken(30), liveLine(), ...broken(31)]) wire.says(text)
  expect(wishes).toEqual([])
  expect(engineLink.lastIoSixMsg).toMatch(/^2026-06-10 07:00:00,1,1XKY.*,417 - malformed messge$/)
  // The count is checked before lines are read, so it takes one more line, even a whole one, to
  // end the link.
  wire.says(liveLine())
  expect(wishes).toEqual(['broken'])
})

test('a hard stop is told once, with the seconds around it; the agriculture edition keeps every sample', async () => {
  const { wire, time, driver, server } = await linked()
  // If the server answered, the samples would be sent, and deleted here.
  server.goesAway()
  await driver.goes(DRIVING)
  Object.assign(build, buildOf({ agriculture: 1 }))
  await storeSettings({ REGISTER_BEHAVIOR_CHANGES_V2: 1, ENABLE_ECU_RECORDING: 1 })
  // In whole mph the truck goes from 60 to 51, which is a loss of 9 and not over the threshold of
  // 9. Later it goes from 60 to 50 to 39, which loses 10 and 11 and is one hard stop, and then to
  // 34, which loses 5 and ends it.
  const speeds = [...Array(15).fill(97), 83, ...Array(10).fill(97), 81, 64, 56, 56, 56, 56, 56]
  for (const kmh of speeds) {
    wire.says(liveLine({ kmh }))
    await time.passes(SECOND)
  }
  const [details, ...more] = await column('msg || freq', 'eventlog WHERE eventtype = 6')
  expect(more).toEqual([])
  expect(details).toMatch(/^Hard Stop Detected at 07:00:31Trigger decrease speed \(MPH\): 9<br>/)
  // The stop begins at the last sample before the loss, so the first hard second has the offset
  // 1000. Its force is 10 * 5280 / 3600 / 32 = 0.458.
  expect(details).toMatch(
    /Event Offset: 1000, G Force: 0.458\d+, speed: 50, .*Event Offset: 2000, .*speed: 39,/,
  )
  expect(details.match(/True/g)).toHaveLength(2)
  expect(motion.hardBrakingEvent).toBe(true)
  expect(await column('kph', 'ecu')).toEqual(speeds)
})
