/*
 * Plays drives and short stops on a simulated phone with a simulated carrier, and compares what
 * the parts end up with: the last position, the `gpslog` table, the track in memory and the
 * positions that the carrier received. Usually a test starts the positions, sets a duty, which
 * restarts the position service, and lets the phone stand somewhere for ten seconds. The stops
 * differ in latitude, and by it they are recognised in the table and at the carrier. Drivers,
 * keys, network and clock are changed in between, to see whose position it is afterwards.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type Carrier, openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { simulatedDay } from '../../../sim/day.ts'
import type { SimulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { setUserKey } from '../../config/signIn.ts'
import { deviceLogWishes, flushDeviceLog } from '../../core/deviceLog.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { usePhone } from '../../platform/phone.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { openGate } from '../../records/app/gates.ts'
import { duty } from '../../records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { bgGeoStop, getBackgroundPoint, restartBgGeo } from '../tracker.ts'
import { getPtsForDate } from './pointList.ts'
import { startPositions } from './startPositions.ts'

/**
 * Made anew for each test. The tests that use `simulatedDay` work with the clock and phone which
 * that returns instead.
 */
let time: SteppedTime
let carrier: Carrier
let phone: SimulatedPhone

beforeEach(async () => {
  time = steppedTime('2026-05-04T08:00')
  carrier = openCarrier()
  phone = await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
})

const JOPLIN = { lat: 37.0655, lon: -94.542 }

/** For ten seconds, and the phone tells it each second. */
async function standsAt(lat: number, fix: Partial<Fix> = {}): Promise<void> {
  for (let second = 0; second < 10; second++) {
    // `fix` comes last, so that a test can replace the time or the accuracy. A given time stays
    // the same for all ten positions.
    phone.position.moveTo({ at: Date.now(), ...JOPLIN, lat, accuracyMeters: 6, ...fix })
    await time.passes(SECOND)
  }
}

/**
 * The duty is set first, so that the service restarts under the new one. Only duties above
 * `SLEEPER` count as clocked in.
 */
async function goes(currentDuty: Duty): Promise<void> {
  Object.assign(duty, { currentDuty, dayClockedIn: currentDuty > SLEEPER })
  await restartBgGeo()
}

const stored = async () =>
  (await db.read<{ lat: number }>('SELECT lat FROM gpslog ORDER BY timestamp')).map(({ lat }) => lat)
/** Whose position the carrier holds at each latitude. */
const posted = () =>
  Object.fromEntries(carrier.holdings.received.positions.map(({ PEOPLEID, lat }) => [lat, PEOPLEID]))
const isTracking = async () => (await phone.backgroundPosition.state()).enabled

test('an hour on the road: the log names the towns, and the carrier and the rules know the way', async () => {
  const { driver, truck, server, time } = await simulatedDay()
  // As the duty pop-up does.
  await getBackgroundPoint()
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(HOUR)
  await driver.goes(OFF_DUTY)
  await time.passes(2 * MINUTE)

  const today = (await readDay(todayMidnight())).filter(isDutyRow)
  // The last two duty rows are the start of work in Joplin and its end an hour's drive away.
  expect(today.map(({ city }) => city).slice(-2)).toEqual(['Joplin', 'Bois D Arc'])
  // In 62 minutes, more than 25 points mean one at least every two and a half minutes, and more
  // than 600 posted positions one about every six seconds.
  expect(gpsList.points.length).toBeGreaterThan(25)
  expect(server.holdings.received.positions.length).toBeGreaterThan(600)
})

test('the town is known as soon as the driver can work', async () => {
  phone.position.moveTo({ at: Date.now(), ...JOPLIN, accuracyMeters: 6 })
  void startPositions()
  openGate('deferredLogin')
  // The phone doesn't move after the gate opens, so the town must come from the position that it
  // had before.
  await time.passes(SECOND)
  expect(lastPosition.city).toBe('Joplin')
})

test('a position that waits for a network belongs to the driver of then', async () => {
  await startPositions()
  const [dale, renee] = ['Dale', 'Renee'].map(carrier.driver)
  await goes(ON_DUTY)
  await standsAt(37)
  phone.network.switchTo('none')
  await standsAt(37.1)
  // The two points are midnight and the stop at 37. The stop at 37.1 began ten seconds later, too
  // soon for a row of its own, and waits only in the queue for the carrier.
  expect(await getPtsForDate(Date.now())).toHaveLength(2)

  // Dale's position at 37.1 is still queued when Renee signs in. It must be posted with his
  // number, though it is sent during her time.
  signIn(renee)
  await time.passes(MINUTE)
  await standsAt(37.2)
  phone.network.switchTo('4g')
  await time.passes(SECOND)
  expect(posted()).toEqual({ 37: dale.id, 37.1: dale.id, 37.2: renee.id })
  // Renee's track has nothing of Dale's: her first position is stored although his is near in
  // time, and the point at midnight takes its latitude from hers.
  expect((await getPtsForDate(Date.now())).map(({ lat }) => lat)).toEqual([37.2, 37.2])
})

test('a position that was recorded under a key that is replaced arrives when its driver is back', async () => {
  await startPositions()
  const dale = carrier.driver('Dale')
  await goes(ON_DUTY)
  // Only the carrier knows the new key. The phone goes on recording under the old one until Dale
  // signs in again.
  dale.key = 'n3w0-7hd0-dale'
  await standsAt(37)
  signIn(carrier.driver('Renee'))
  await phone.backgroundPosition.sendQueued()
  // Neither the refusal nor another driver's sign-in may empty the queue, or Dale's positions
  // would be lost.
  expect(await phone.backgroundPosition.countQueued()).toBeGreaterThan(0)

  signIn(dale)
  await phone.backgroundPosition.sendQueued()
  expect([posted(), await phone.backgroundPosition.countQueued()]).toEqual([{ 37: dale.id }, 0])
})

test("the answer to the last driver's position makes nobody a co-driver", async () => {
  await startPositions()
  await goes(ON_DUTY)
  phone.network.switchTo('none')
  await standsAt(37)
  await bgGeoStop()
  signIn(carrier.driver('Renee'))
  // Set only now, so that the answer to Dale's queued position arrives when Renee is the driver.
  carrier.holdings.positionReply.S = '11,,,1'
  phone.network.switchTo('4g')
  await time.passes(SECOND)
  // The latitude proves that the position was sent and answered. Without it, the second value
  // would be false even if nothing had happened.
  expect([Object.keys(posted()), routeData.coDriverNotDriving]).toEqual([['37'], false])
})

test('until the service is set anew, a position before the sign-in is of person -1', async () => {
  setUserKey('')
  await startPositions()
  expect((await phone.backgroundPosition.state()).extras.K).toBe('1,,-1')
})

test('a position that is too inexact for the track still tells where the phone is', async () => {
  await startPositions()
  await goes(ON_DUTY)
  await standsAt(37.5, { accuracyMeters: 2000 })
  // `isUsable` doesn't ask for the accuracy, so the last position changes. `isBelievable` does,
  // and keeps 2000 metres out of the table.
  expect([lastPosition.lat, await stored()]).toEqual([37.5, []])
})

test('a driver who was signed out is no longer followed', async () => {
  await startPositions()
  await goes(ON_DUTY)
  setUserKey('')
  await time.passes(MINUTE)
  await standsAt(37.3)
  // The track gets nothing, and what the carrier receives has the number 0 instead of Dale's.
  expect([await stored(), posted()]).toEqual([[], { 37.3: 0 }])
})

// This table is built before `beforeEach` sets the clock, so its time counts from the real one.
// Twenty years are enough to be more than a year ahead of the simulated day, too.
test.each([
  { what: 'from a year ahead', lat: 37.5, fix: { at: Date.now() + 20 * 365 * DAY_UNIX } },
  { what: 'off the continent', lat: 0, fix: {} },
])('a position $what is refused, and the next one counts', async ({ lat, fix }) => {
  await startPositions()
  await time.passes(MINUTE)
  await goes(ON_DUTY)
  await standsAt(lat, fix)
  expect([lastPosition.lat, await stored()]).toEqual([0, []])
  await standsAt(37.6)
  await getBackgroundPoint()
  // The ten positions make one row, because they all lie within 90 seconds of the first.
  expect([lastPosition.lat, await stored()]).toEqual([37.6, [37.6]])
})

// `kept` is the latitude known after two stops. Without the background service the phone's plain
// position is followed instead, and without both the latitude stays 0.
test.each([
  { lacks: 'a position service', without: { backgroundPosition: undefined }, kept: 37.1 },
  { lacks: 'any position', without: { backgroundPosition: undefined, position: undefined }, kept: 0 },
])('a phone without $lacks goes on', async ({ without, kept }) => {
  usePhone({ ...phone, ...without })
  await startPositions()
  await goes(ON_DUTY)
  await standsAt(37)
  await standsAt(37.1)
  expect(lastPosition.lat).toBe(kept)
  await bgGeoStop()
  await standsAt(37.2)
  // After the stop nobody follows the phone, so 37.2 isn't noticed until `getBackgroundPoint` asks
  // for it.
  expect(lastPosition.lat).toBe(kept)
  await getBackgroundPoint()
  // Gives 0 for the phone that has no position at all, and 37.2 for the other.
  expect(lastPosition.lat).toBe(kept && 37.2)
})

test('the track goes on after a position that was dated tomorrow', async () => {
  await startPositions()
  await goes(ON_DUTY)
  await standsAt(37)
  await getPtsForDate(Date.now())
  // One day ahead is less than the year that `isFromTheFuture` allows. If this position counted as
  // the newest of the track, the one at 37.2 would seem older than it.
  await standsAt(37.1, { at: Date.now() + DAY_UNIX })
  await time.passes(3 * MINUTE)
  await standsAt(37.2)
  // Latitudes can repeat, as the point at midnight has that of the first stop, so only the
  // different ones are compared.
  expect([...new Set(gpsList.points.map(({ lat }) => lat))]).toEqual([37, 37.2])
})

test('a service that died at work is started again', async () => {
  await startPositions()
  await goes(ON_DUTY)
  await phone.backgroundPosition.stop()
  // Nothing but time passes here: neither a change of duty nor a call from the test restarts the
  // service.
  await time.passes(4 * MINUTE)
  expect(await isTracking()).toBe(true)
})

test('who sleeps beside his colleague is followed, as is who then goes off duty: he may board a ferry', async () => {
  const { driver, phone, time } = await simulatedDay()
  Object.assign(routeData, { routeCoDriverID: 11 })
  // The order matters: off duty is tried after the sleeper berth, while the phone is already being
  // followed.
  for (const duty of [SLEEPER, OFF_DUTY] as const) {
    await driver.goes(duty)
    await time.passes(10 * MINUTE)
    expect((await phone.backgroundPosition.state()).enabled).toBe(true)
  }
})

test('the device log tells of the positions, and never of the key that they carry', async () => {
  deviceLogWishes.isLogOn = true
  vi.spyOn(console, 'debug').mockReturnValue()
  await startPositions()
  await goes(ON_DUTY)
  await standsAt(37)
  await time.passes(20 * MINUTE)
  // Writes out what the log still holds in memory, so that the file is complete when it is read.
  await flushDeviceLog()
  const log = await phone.files.readText('storage/hosbackupdata/DiagnosticLive-0.txt')
  // Shows that positions were logged at all. In an empty file, the key would be absent, too.
  expect(log).toMatchObject({ value: expect.stringContaining('bgGeo') })
  expect(log).toMatchObject({ value: expect.not.stringContaining(carrier.driver('Dale').key) })
})
