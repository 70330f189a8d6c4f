/*
 * Plays simulated days on which a clock is wrong, the link or the power is lost, or a drive begins
 * at an odd moment, and checks the log, the duty or the stored engine records afterwards. Every
 * test begins with afterFirstDrive, at 7:10 with the driver on duty, and then passes the time by
 * hand. The order of the steps is the story: what truck, device and clock do counts for the
 * minutes that pass after it.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { lockElog } from '../elog/certification.ts'
import { changeDay, NO_CHANGE } from '../elog/changeDay.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { textOf } from '../elog/testing/testLog.ts'
import { getUnassignedDrivingFromLocal } from '../recording/unidentified/unidentifiedDriving.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { unassignedDriving } from '../records/log/unassignedDriving.ts'
import { routeData } from '../records/route/routeData.ts'

/** The driver has driven until 7:03, so the phone knows its truck. Now it is 7:10, and he is on duty. */
async function afterFirstDrive() {
  const day = await simulatedDay({ engineDevice: true })
  await day.driver.goes(ON_DUTY)
  day.truck.drive()
  await day.time.passes(3 * MINUTE)
  day.truck.brake()
  await day.time.passes(7 * MINUTE)
  return day
}

/**
 * Loads the unidentified drives first, then writes them as driving rows in the same text form that
 * the log is compared in.
 */
async function unidentified(): Promise<string> {
  await getUnassignedDrivingFromLocal()
  const rows = unassignedDriving.drives.map(({ startTime, endTime }) =>
    newRow({ status: DRIVING, starttime: startTime, endtime: endTime }),
  )
  return textOf(rows, todayMidnight())
}

// In the test, the parameter `duty` hides the imported record of that name.
test.each([
  { when: 'off duty', duty: OFF_DUTY, certifies: false },
  { when: 'in the sleeper berth', duty: SLEEPER, certifies: false },
  { when: 'on a certified day', duty: ON_DUTY, certifies: true },
] as const)('a drive that begins $when is unidentified', async ({ duty, certifies }) => {
  const { driver, truck, time } = await afterFirstDrive()
  await driver.goes(duty)
  if (certifies) await lockElog(todayMidnight())
  await time.passes(MINUTE)
  truck.drive()
  await time.passes(7 * MINUTE)
  truck.brake()
  await time.passes(MINUTE)
  await driver.goes(ON_DUTY)
  await time.passes(3 * MINUTE)
  // The truck sets off at 7:11 and brakes at 7:18. Each end may be noted a minute later.
  expect(await unidentified()).toMatch(/^drive 7:1[12]-7:1[89]$/)
})

test('what a clock that ran ahead has left in the log keeps no driving from beginning', async () => {
  const { driver, truck, time } = await afterFirstDrive()
  const later = Date.now() + 3 * DAY_UNIX
  const left = newRow({ status: DRIVING, starttime: later, endtime: later + MINUTE })
  // The leftover row goes into the log of its own date, three days ahead, and not into today's.
  await changeDay(left.logdate, () => ({ ...NO_CHANGE, inserts: [left] }))
  truck.drive()
  await time.passes(MINUTE)
  expect(await driver.log()).toContain('drive 7:10')
})

test('a clock that is set back as the phone falls asleep makes no driving of the sleep', async () => {
  const { cab, driver, truck, time } = await afterFirstDrive()
  truck.drive()
  await time.passes(3 * MINUTE)
  truck.brake()
  await time.passes(MINUTE)
  // The clock goes from 7:14 back to 7:11. With the minute after it, the two unheard hours and the
  // last minute it shows 9:13, so on duty has to last until 9:1x and the drive must end by 7:20.
  time.sleeps(-3 * MINUTE)
  await time.passes(MINUTE)
  cab.passesUnheard(2 * HOUR, time)
  await time.passes(MINUTE)
  expect(await driver.log()).toMatch(/drive 7:10-7:(1\d|20), on 7:(1\d|20)-9:1\d$/)
})

test('nor does one that is hours behind when the phone wakes', async () => {
  const { cab, driver, truck, time } = await afterFirstDrive()
  truck.drive()
  await time.passes(3 * MINUTE)
  truck.brake()
  cab.passesUnheard(2 * HOUR, time)
  // The clock falls from 9:13 to 4:13, before the whole drive, and is right again a minute later.
  // The log has to come out as if it had never been wrong.
  time.sleeps(-5 * HOUR)
  await time.passes(MINUTE)
  time.sleeps(5 * HOUR)
  await time.passes(MINUTE)
  expect(await driver.log()).toMatch(/drive 7:10-7:(1\d|20), on 7:(1\d|20)-9:1\d/)
})

// The truck drives out of the device's range from 7:11 to 7:14, and the phone wakes at about 9:14.
// Set back by 2:03 hours, the clock shows 7:11 again, amid the positions of that drive; set back
// by three hours, it shows 6:14, before all of them.
test.each([2 * HOUR + 3 * MINUTE, 3 * HOUR])(
  'positions from before a sleep begin no driving when the clock is set back (%i ms)',
  async (back) => {
    const { cab, device, truck, time } = await afterFirstDrive()
    truck.drive()
    await time.passes(MINUTE)
    device.leavesRange()
    await time.passes(3 * MINUTE)
    truck.brake()
    await time.passes(20 * SECOND)
    cab.passesUnheard(2 * HOUR, time)
    await time.passes(30 * SECOND)
    time.sleeps(-back)
    await time.passes(2 * MINUTE)
    expect(duty.currentDuty).toBe(ON_DUTY)
  },
)

test.each([
  { truck: 'stands', drivesOn: false, ends: ON_DUTY },
  { truck: 'drives on', drivesOn: true, ends: DRIVING },
])('a phone that wakes without its link to a clock days behind sees that the truck $truck', async (story) => {
  const { cab, device, truck, time } = await afterFirstDrive()
  truck.drive()
  await time.passes(3 * MINUTE)
  device.leavesRange()
  if (!story.drivesOn) truck.brake()
  cab.passesUnheard(2 * HOUR, time)
  time.sleeps(-3 * DAY_UNIX)
  // The device stays out of range until the end, so the two cases differ only in whether the truck
  // was braked before the sleep.
  await time.passes(7 * MINUTE)
  expect(duty.currentDuty).toBe(story.ends)
})

test('a phone whose clock is days behind has no record deleted for lying in the future', async () => {
  const { cab, device, truck, time } = await afterFirstDrive()
  truck.drive()
  cab.passesUnheard(10 * MINUTE, time)
  // The phone's clock goes back three days, and the device's is put ahead of it by as much. So the
  // device keeps the right time, and its records seem to lie three days in the future.
  device.setUp.clockAheadBy = 3 * DAY_UNIX
  time.sleeps(-3 * DAY_UNIX)
  await time.passes(3 * MINUTE)

  device.setUp.clockAheadBy = 0
  time.sleeps(3 * DAY_UNIX)
  await time.passes(3 * MINUTE)
  expect(device.history.held).toHaveLength(1)
  // The truck has driven for 10, 3 and 3 minutes. Of these 16 minutes, at least 15 must be stored
  // with their right time, while one record is still held by the device.
  const stored = await db.read('SELECT 1 FROM periodic WHERE transtime > ?', [Date.now() - 16 * MINUTE])
  expect(stored.length).toBeGreaterThanOrEqual(15)
})

test('records without a time from before a loss of power are not dated by the clock that began after it', async () => {
  const { cab, device, truck, time } = await afterFirstDrive()
  // Without satellites the device gets no time from them, and its records can have none.
  Object.assign(device.setUp, { firmware: '200', seesSatellites: false })
  device.unplug()
  device.plugIn()
  truck.drive()
  cab.passesUnheard(6 * MINUTE, time)
  truck.brake()
  cab.passesUnheard(MINUTE, time)
  // This second loss of power parts the drive from the clock that begins when the device is
  // plugged in again. Dated by that clock, the drive would turn up hours late as an unidentified
  // one.
  device.unplug()
  truck.stopEngine()
  cab.passesUnheard(2 * HOUR, time)

  device.plugIn()
  cab.passesUnheard(30 * MINUTE, time)
  truck.startEngine()
  await time.passes(10 * MINUTE)
  expect(await db.read('SELECT 1 FROM periodic WHERE transtime = -1')).toEqual([])
  expect(await unidentified()).toBe('')
})

test("another truck's history isn't booked on the truck that he drove before", async () => {
  const { cab, device, truck, time } = await afterFirstDrive()
  const first = routeData.routeTractorID
  // From here on the first truck only moves the phone.
  device.unplug()
  const other = cab.neighbourParks()
  other.device.leavesRange()
  // Both trucks drive, so that the phone moves along with the other one, whose device is out of
  // range for the first five minutes.
  for (const one of [truck, other.truck]) one.drive()
  await time.passes(5 * MINUTE)
  other.device.comesInRange()
  await time.passes(15 * MINUTE)

  // Looked up by the other truck's vin, the rows must name a single truck, the one that the route
  // has now. A row booked before the change would add the first truck's id.
  const booked = await db.read('SELECT DISTINCT assetid FROM periodic WHERE vin = ?', [other.truck.state.vin])
  expect(routeData.routeTractorID).not.toBe(first)
  expect(booked).toEqual([{ assetid: routeData.routeTractorID }])
})
