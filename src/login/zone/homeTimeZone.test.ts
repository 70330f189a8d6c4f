/*
 * Plays changes of the home terminal's time zone against a simulated carrier, phone and clock. The
 * tests share one setup: a driver signs in, chooses Central and gets a one-hour log row that is
 * still unsent. They then change zone, driver, connection or date, and look at the rows left on
 * the phone or held by the carrier.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { getTimeZoneShortName } from '../../config/facts/homeTerminal.ts'
import { HOUR } from '../../core/text/units.ts'
import { getHomeTimeZone, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { textOf } from '../../elog/testing/testLog.ts'
import { isTodayReady } from '../../recording/day/todayReady.ts'
import { timezoneList } from '../../records/app/timezoneList.ts'
import { duty } from '../../records/log/duty.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { useSelectedTimeZone } from './homeTimeZone.ts'

/**
 * Picked by position, with gaps for entries not used here, so a reordered list would silently give
 * other zones.
 */
const [, EASTERN, CENTRAL, , PACIFIC, ARIZONA] = timezoneList

let time: SteppedTime

beforeEach(() => {
  setHomeTimeZone(CENTRAL.standardOffset, true)
  // It is noon in all of these zones' days.
  time = steppedTime('2026-06-10T13:00')
})

async function driverWithARow() {
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  await useSelectedTimeZone(CENTRAL)
  const starttime = todayMidnight()
  const row = newRow({ status: 0, starttime, endtime: starttime + HOUR, reason: 'waits' })
  await changeDay(starttime, () => ({ ...NO_CHANGE, inserts: [row] }))
  // Counts the rows of the whole table, whatever their day or driver.
  const held = async () => (await db.read('SELECT * FROM elog')).length
  return { carrier, held }
}

test('another home terminal gives up only what the server holds', async () => {
  const { carrier, held } = await driverWithARow()
  carrier.suffer({ kind: 'down' })
  await useSelectedTimeZone(PACIFIC)
  expect(await held()).toBe(1)

  // Called without a fault, this ends the outage, so the waiting row can be sent and then dropped.
  carrier.suffer()
  await useSelectedTimeZone(CENTRAL)
  await useSelectedTimeZone(PACIFIC)
  expect(await held()).toBe(0)
})

test('nobody is asked what he did since a new midnight while his unsent log tells it', async () => {
  const { carrier } = await driverWithARow()
  carrier.suffer({ kind: 'down' })
  await useSelectedTimeZone(EASTERN)
  duty.currentDuty = ON_DUTY
  await isTodayReady()
  // Midnight to 1:00 Central is 1:00 to 2:00 Eastern. The hour before it stays empty, though the
  // driver is On Duty by now.
  expect(textOf(await readDay(todayMidnight()), todayMidnight())).toBe('off 1-2')
})

test('the same home terminal keeps the log', async () => {
  const { held } = await driverWithARow()
  // The row's day already begins at a Central midnight, so there is no last zone to leave.
  await useSelectedTimeZone(CENTRAL)
  expect(await held()).toBe(1)
})

test('what waited over a sign-out is sent before another home terminal counts', async () => {
  const { carrier, held } = await driverWithARow()
  const day = todayMidnight()
  // Until one is chosen again, the clock goes by the phone's own zone.
  setHomeTimeZone(EASTERN.standardOffset, false)
  // Only the clock was changed above, not the stored last zone, so the row still goes out with the
  // Central midnight taken at the start.
  await useSelectedTimeZone(PACIFIC)
  expect(await held()).toBe(0)
  expect(carrier.holdings.logs[50211]).toContainEqual(
    expect.objectContaining({ STARTTIME: day, REASON: 'waits' }),
  )
})

test("what waits isn't cut at the midnights of the driver who had the tablet meanwhile", async () => {
  const { carrier } = await driverWithARow()
  signIn(carrier.driver('Renee'))
  await useSelectedTimeZone(PACIFIC)
  signIn(carrier.driver('Dale'))
  await useSelectedTimeZone(CENTRAL)
  // Central midnight is 22:00 Pacific on the day before. A row sorted by the other driver's zone
  // would therefore carry another date, or come back in pieces.
  expect(await db.read('SELECT logdate FROM elog')).toEqual([{ logdate: todayMidnight() }])
})

test.each([
  { zone: CENTRAL, name: 'Cen', summer: 5, winter: 6 },
  { zone: ARIZONA, name: 'AZ', summer: 7, winter: 7 },
])('a phone in $name that sleeps through the end of summer wakes $winter hours west', async (home) => {
  // Summer time ends on 1 November 2026, within the 48 hours slept. Central goes from 5 to 6 hours
  // west while Arizona stays at 7, so the offset has to follow the date and not the moment of
  // choosing.
  time.is('2026-10-31T12:00')
  await driverWithARow()
  await useSelectedTimeZone(home.zone)
  expect(getHomeTimeZone()).toBe(home.summer)
  time.sleeps(48 * HOUR)
  expect([getHomeTimeZone(), getTimeZoneShortName()]).toEqual([home.winter, home.name])
})
