/*
 * Checks which odometer a duty gets when the driver changes phones, mistypes a reading or has his
 * app killed. beginning() sets clock and carrier and hands out the steps that the tests share:
 * begins() signs Dale in on a handset, goes() changes his duty, and countTo() moves the odometer
 * in between. Most calls into the app are started without being awaited, and then the stepped time
 * is let pass so that they can finish. A test that goes on too early would read a log that isn't
 * written yet.
 */
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

function beginning() {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const carrier = openCarrier()
  const begins = async (handset: ReturnType<typeof newHandset>) => {
    const app = await startApp(handset, carrier)
    await time.passes(20 * SECOND)
    // Left running, because the zone is chosen a second later, before the sign-in is awaited by
    // anyone.
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(timezoneList[2])
    await time.passes(MINUTE)
    return app
  }
  const goes = async (app: App, duty: Duty, minutes = 10) => {
    void app.become({ duty })
    await time.passes(minutes * MINUTE)
  }
  // The reading of the latest row of today, or undefined if the day has no row.
  const lastOdometer = async (app: App) => (await app.readDay(todayMidnight())).at(-1)?.odometer
  return { time, carrier, begins, goes, lastOdometer, first: newHandset(), second: newHandset('second') }
}

const countTo = async (miles: number) =>
  (await import('../../../src/config/lookups/routeOdometers.ts')).countTo(miles)

test('a truck stands where his last drive has brought it, though the carrier has an older word on it', async () => {
  const { time, carrier, begins, goes, lastOdometer, first, second } = beginning()
  const left = await begins(first)
  await countTo(256_389)
  void left.saveRouteDetails()
  await goes(left, ON_DUTY)
  // The carrier has heard 256,389 at most. The drive up to 256,420 is known to the first phone
  // alone.
  left.phone.network.switchTo('none')
  await goes(left, DRIVING, 2)
  await countTo(256_420)
  await goes(left, ON_DUTY)
  left.life.ends()
  const other = await begins(second)
  other.life.ends()

  // The first phone finds out that Dale has signed in on another one.
  await startApp(first, carrier)
  await time.passes(12 * MINUTE)
  // He returns to the phone that knows of the drive, and its 256,420 must prevail over the
  // carrier's older reading.
  const again = await begins(first)
  await goes(again, OFF_DUTY)
  expect(await lastOdometer(again)).toBe(256_420)
})

/** Dale opens his last duty with the odometer `before`, and types `miles` instead. */
async function types(app: App, before: number, miles: number, time: ReturnType<typeof steppedTime>) {
  const day = todayMidnight()
  // Takes the latest row with this reading. If there is none, the destructuring throws and the
  // test fails here.
  const { status, starttime, odometer, assetid } = (await app.readDay(day)).findLast(
    (row) => row.odometer === before,
  )!
  const { openDutyOdometer } = await app.hands()
  const duty = { day, startTime: starttime, status: status as Duty, odometer, assetid: assetid! }
  const entry = openDutyOdometer(duty)
  entry.dashBoardOdometer.value = miles
  void entry.saveDutyOdometer()
  await time.passes(10 * SECOND)
}

test('an odometer that he has mistyped for a duty is not where the truck stands', async () => {
  const { time, begins, goes, lastOdometer, first } = beginning()
  const app = await begins(first)
  await countTo(256_389)
  await goes(app, ON_DUTY)
  // One digit too many makes the reading ten times as high.
  await types(app, 256_389, 2_563_890, time)
  const { takeTruck } = await app.hands()
  // He takes truck 42 and then 41, so the reading of 41 has to be found again, and the mistyped
  // one must not be what is found.
  for (const truck of [42, 41]) {
    takeTruck(truck)
    await time.passes(MINUTE)
  }
  await goes(app, OFF_DUTY)
  expect(await lastOdometer(app)).toBe(256_389)
})

test('what he has mistyped there and corrected on the next phone is forgotten', async () => {
  const { time, begins, goes, lastOdometer, first, second } = beginning()
  const left = await begins(first)
  await countTo(256_389)
  void left.saveRouteDetails()
  await goes(left, ON_DUTY)
  // Two digits are swapped: 839 in place of 389.
  await types(left, 256_389, 256_839, time)
  await time.passes(5 * MINUTE)
  left.life.ends()
  const app = await begins(second)
  // Makes sure that the mistake has reached the second phone. Otherwise the correction there would
  // prove nothing.
  expect(app.routeData.routeODEnd).toBe(256_839)
  await types(app, 256_839, 256_389, time)
  await goes(app, OFF_DUTY)
  expect(await lastOdometer(app)).toBe(256_389)
})

test('what he has mistyped in the manifest before the app was killed leaves his log when he types it again', async () => {
  const { time, carrier, begins, goes, first } = beginning()
  const app = await begins(first)
  await countTo(256_389)
  await goes(app, ON_DUTY)
  await countTo(256_420)
  await goes(app, OFF_DUTY)
  const log = async ({ readDay }: App) => (await readDay(todayMidnight())).map(({ odometer }) => odometer)
  const before = await log(app)
  // Unlike the function of the same name above, this one enters the reading for the truck and not
  // for a single duty.
  const types = async (miles: number) => {
    const { standsAt } = await import('../../../src/papers/odometers/readDashboard.ts')
    standsAt(miles)
    await time.passes(SECOND)
  }
  await types(256_042)
  // The app ends one second after the mistake, so the correction is typed in an app that has only
  // what was stored.
  app.life.ends()
  const again = await startApp(first, carrier)
  await time.passes(MINUTE)
  await types(256_420)
  // The log must have held a reading of its own, or two logs without any would pass as equal.
  expect(before).toContain(256_389)
  expect(await log(again)).toEqual(before)
})
