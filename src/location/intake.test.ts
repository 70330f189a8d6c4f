/*
 * Drives the intake of positions within a simulated day: which of two receivers wins, where a stop
 * is placed, how the odometer counts on, how often positions are posted, and where a silence ends.
 * Most tests put the driver on duty first, then hand in positions directly or let the simulated
 * phone and truck produce them, and read the result from the records, the database or the server.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { noteSilence, openSilences } from '../config/facts/silences.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { obdData } from '../records/engine/obdData.ts'
import { OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { routeData } from '../records/route/routeData.ts'
import { saveGISFromBackground } from './intake.ts'
import { knownVisits } from './stops/routeDay.ts'
import { DEVICE_ACCURACY } from './track/keepPosition.ts'

/**
 * The latitudes lie about 110 meters apart, so the stored one shows whose position was taken.
 */
const [PHONE, DEVICE] = [37.1, 37.101]

// The device's word counts only while it is younger than 5 seconds: 4 passes, exactly 5 doesn't. A
// borrowed position is refused even at age 0.
test.each([
  { when: 'is fresh', age: 4 * SECOND, isBorrowed: false, src: 'I', lat: DEVICE },
  { when: 'is old', age: 5 * SECOND, isBorrowed: false, src: 'A', lat: PHONE },
  { when: "is only the app's last", age: 0, isBorrowed: true, src: 'A', lat: PHONE },
])("the track's position when the device's $when", async ({ age, isBorrowed, src, lat }) => {
  const { driver, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  await db.write('DELETE FROM gpslog')
  const fix = { at: Date.now() + SECOND, lat: PHONE, lon: -94.5, accuracyMeters: 6 }
  const told = { lat: DEVICE, accuracyMeters: DEVICE_ACCURACY, receivedAt: Date.now() - age, isBorrowed }
  obdData.ioSixPosition = { ...fix, ...told }

  saveGISFromBackground(fix)
  expect(lastPosition.lat).toBe(lat)
  // The last position is set before the call returns, but nobody waits for the row of the track,
  // so it needs this second to be written.
  await time.passes(SECOND)
  const latest = 'SELECT src, lat FROM gpslog ORDER BY timestamp DESC LIMIT 1'
  expect(await db.read(latest)).toEqual([{ src, lat }])
})

test('who stops has halted there, though the last word of the truck’s receiver is that it rolls', async () => {
  const { driver, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  const fix = { at: Date.now(), lat: PHONE, lon: -94.5, accuracyMeters: 6, speedMetersPerSecond: 0 }
  const rolls = { lat: DEVICE, accuracyMeters: DEVICE_ACCURACY, speedMetersPerSecond: 2.5 }
  // At 4 seconds old, this still decides the place. The speed comes from the phone's fix, so 0
  // replaces 2.5 and the stop begins at `fix.at`.
  obdData.ioSixPosition = { ...fix, ...rolls, receivedAt: Date.now() - 4 * SECOND, isBorrowed: false }
  saveGISFromBackground(fix)
  expect(knownVisits().at(-1)).toMatchObject({ lat: DEVICE, came: fix.at, left: 0 })
})

test("the phone counts on from the route's odometer", async () => {
  const { driver, truck, time } = await simulatedDay()
  Object.assign(routeData, { routeODStart: 300_000, routeODEnd: 300_000 })
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(HOUR / 4)
  const counted = routeData.routeODEnd!
  expect(routeData.routeODStart).toBe(300_000)
  // Between 5 and 20 miles in a quarter of an hour: an average of 20 to 80 mph.
  expect(counted - 300_000).toBeGreaterThan(5)
  expect(counted - 300_000).toBeLessThan(20)
})

test('positions come seldom while a resting driver has put the phone away', async () => {
  const { driver, phone, server, time } = await simulatedDay()
  await driver.goes(OFF_DUTY)
  async function postedOnAWalk(): Promise<number> {
    const before = server.holdings.received.positions.length
    for (let second = 0; second < 120; second++) {
      // Taken from the clock, the latitude grows by 0.0001 degrees a second, some 11 meters, and
      // the second walk goes on from there instead of jumping back to the start.
      const lat = 37 + ((Date.now() / SECOND) % 3600) / 10_000
      phone.position.moveTo({ at: Date.now(), lat, lon: -94.5, accuracyMeters: 6, speedMetersPerSecond: 1 })
      await time.passes(SECOND)
    }
    return server.holdings.received.positions.length - before
  }

  phone.lifeCycle.pause()
  await time.passes(MINUTE)
  expect(await postedOnAWalk()).toBeLessThan(6)
  phone.lifeCycle.resume()
  expect(await postedOnAWalk()).toBeGreaterThan(15)
})

test.each([
  { what: 'a phone that wakes', hasWoken: false },
  { what: 'one that had woken for seconds only', hasWoken: true },
])(
  '$what may first tell where it was before: the driver has come to where it is now',
  async ({ hasWoken }) => {
    const { driver } = await simulatedDay()
    await driver.goes(ON_DUTY)
    const [from, until] = [Date.now() - HOUR, Date.now()]
    // This earlier silence ends exactly where the next one begins, so two are noted in a row.
    if (hasWoken) noteSilence({ from: from - HOUR, until: from, hasDriven: false })
    noteSilence({ from, until, hasDriven: true })
    const fix = { lat: PHONE, lon: -94.5, accuracyMeters: 6 }
    // Dated 20 seconds into the later silence, this position tells where the phone was before. The
    // one dated at its end must become `woke`.
    saveGISFromBackground({ ...fix, at: from + 20 * SECOND })
    saveGISFromBackground({ ...fix, at: until, lat: 37.5 })
    expect(openSilences().at(-1)).toMatchObject({ woke: { lat: 37.5 } })
  },
)
