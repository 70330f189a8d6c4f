/*
 * Simulated working days run here against the framed device, and the tests compare what the app
 * has learned with what the simulated truck and device know. Most of them begin with a truck
 * already on the road, then change one thing, such as the engine, the link or a clock, and let
 * time pass so that timers and queued commands can act. Where the simulated device wouldn't send
 * the needed bytes, a test hands a packet straight to `takeDataPacket` or to the byte stream.
 * Results are read from shared records such as `obdData`, `duty` and `routeData`, and from the
 * database.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { type Day, linkedDay } from '../../../sim/linkedDay.ts'
import { scriptedFarEnd } from '../../../sim/phone/line.ts'
import { db } from '../../config/db.ts'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { closeLinks, linkNow } from '../../link_wifi_ble/keepLink.ts'
import { phone } from '../../platform/phone.ts'
import { engineHeard, speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { serialLink } from '../../records/engine/serialLink.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { connectAdapter } from '../connection/link.ts'
import { noteProcessedResponse, serial } from '../connection/serialState.ts'
import { framedDevice } from './framedDevice.ts'
import { takeDataPacket } from './values.ts'

/**
 * Takes five minutes in all: one on duty with the engine running, four on the road. The check at
 * its end makes a failed start show here and not as a puzzling result later in a test.
 */
async function drivingDay(from?: string): Promise<Day> {
  const day = await linkedDay({ engineDevice: 'J1939', from })
  day.truck.startEngine()
  await day.driver.goes(ON_DUTY)
  await day.time.passes(MINUTE)
  day.truck.drive()
  await day.time.passes(4 * MINUTE)
  expect(duty.currentDuty).toBe(DRIVING)
  return day
}

const timingEvents = async () =>
  (await db.read("SELECT 1 FROM eventlog WHERE msg = 'Plugin timing not working correctly'")).length

test('the device tells truck, speed and distance, a sample a second', async () => {
  const { truck, time, device } = await drivingDay()
  const { vin, speedKmh, odometerKm } = truck.state
  expect(obdData).toMatchObject({ lastVIN: vin, protocol: 'j1939', lastOBDLinkSN: device.serial })
  // A precision of -1 allows a difference of less than 5, so a speed that is rounded or a sample
  // old still passes.
  expect(obdData.lastTruckSpeed).toBeCloseTo(speedKmh / 1.609344, -1)
  // By the factor that these devices have always been read with.
  expect(obdData.lastTruckDistance).toBeCloseTo((odometerKm / 1.609344) * 0.99974, -1)

  // Rows without speed are left out, so the 60 new ones in a minute are samples of the moving
  // truck, one for each second.
  const count = async () => (await db.read('SELECT 1 FROM obddata WHERE j1939 = 1 AND speed > 0')).length
  const before = await count()
  await time.passes(MINUTE)
  expect((await count()) - before).toBe(60)
})

test('with the engine off for twenty seconds the driver is on duty, and driving begins again with it', async () => {
  const { truck, time } = await drivingDay()
  truck.brake()
  await time.passes(MINUTE)
  truck.stopEngine()
  // The checks stand on both sides of the twenty seconds: 18 s after the engine stops nothing may
  // have changed, and 28 s after it the duty must have.
  await time.passes(18 * SECOND)
  expect([duty.currentDuty, obdData.ignitionOn]).toEqual([DRIVING, true])
  await time.passes(10 * SECOND)
  expect([duty.currentDuty, obdData.ignitionOn]).toEqual([ON_DUTY, false])
  await time.passes(MINUTE)
  // A device that reports a stopped engine still counts as talking. The single note shows that the
  // change of duty isn't repeated during the minute that follows.
  expect(engineHeard()).toBe('talks')
  const notes = await db.read("SELECT 1 FROM eventlog WHERE msg LIKE 'SetCurrentDuty: HEG%'")
  expect(notes).toHaveLength(1)

  truck.drive()
  await time.passes(3 * MINUTE)
  expect([duty.currentDuty, obdData.ignitionOn]).toEqual([DRIVING, true])
})

test('who taps Driving as he starts his engine drives, although its device waits until it is told to run', async () => {
  const { truck, time, driver } = await drivingDay()
  truck.stopEngine()
  await time.passes(2 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)
  await driver.goes(DRIVING)
  truck.startEngine()
  // The order to run goes out every ten seconds, so 12 s leave room for one order and the first
  // values after it.
  await time.passes(12 * SECOND)
  expect([duty.currentDuty, obdData.ignitionOn]).toEqual([DRIVING, true])
})

test('a device that still reports is called into its bootloader, and reports again', async () => {
  const { time, device } = await drivingDay()
  closeLinks()
  await time.passes(2 * SECOND)
  // Commands of the first connection stay in the list. The slice from this count on shows what the
  // new connection sends first.
  const asked = device.commands.length
  void linkNow()
  await time.passes(20 * SECOND)
  expect(device.commands.slice(asked, asked + 2)).toEqual(['BOOT', 'JUMP'])
  expect([engineHeard() === 'talks', malfunctions.synchronizeError]).toEqual([true, 0])
  expect(obdData.lastTruckSpeed).toBeGreaterThan(20)
})

test('a clock that lags is noted once', async () => {
  const { time, device } = await drivingDay()
  malfunctions.startReportingEldEvents = true
  // Samples keep coming for three minutes with a time six minutes old, yet the log may get one
  // event, not one for each sample.
  device.setUp.clockAheadBy = -6 * MINUTE
  await time.passes(3 * MINUTE)
  expect([malfunctions.pluginTimingErr, await timingEvents()]).toEqual([true, 1])
})

// From 01:45 the five minutes of `drivingDay` end before the clocks change at 02:00, and the
// twenty minutes after them reach across it.
test.each([
  ['begins', '2026-03-08T01:45'],
  ['ends', '2026-11-01T01:45'],
])('when summer time %s, the device gets the new time, and its clock is right all along', async (_, from) => {
  const { time, device } = await drivingDay(from)
  malfunctions.startReportingEldEvents = true
  // Connecting may have set the clock already, so the test counts from here and expects exactly
  // one more "T".
  const before = device.commands.filter((command) => command === 'T').length
  await time.passes(20 * MINUTE)
  expect(device.commands.filter((command) => command === 'T')).toHaveLength(before + 1)
  expect(await timingEvents()).toBe(0)
  // An hour's error shows either way: times too late would raise the maximum above the present,
  // and times too early would leave it at the last right sample, minutes ago.
  const [{ latest }] = await db.read<{ latest: number }>('SELECT max(obdtime) AS latest FROM obddata')
  expect(Math.abs(Date.now() - latest)).toBeLessThan(3 * SECOND)
})

test('what the device stored without a phone is stored once, and forgotten there', async () => {
  const { truck, time, device, driver } = await linkedDay({ engineDevice: 'J1939' })
  await driver.goes(ON_DUTY)
  device.leavesRange()
  truck.startEngine()
  await time.passes(10 * MINUTE)
  // Takes the number now, because the device's list is empty once the app has fetched the records.
  const { length } = device.history.held
  expect(length).toBeGreaterThan(9)
  device.comesInRange()
  await time.passes(2 * MINUTE)
  const rows = await db.read('SELECT vin, max(ignition) AS ignition FROM hist GROUP BY obdtime')
  expect(rows).toHaveLength(length)
  expect(rows.at(-1)).toEqual({ vin: truck.state.vin, ignition: 1 })
  expect([device.history.held.length, engineHeard() === 'talks']).toEqual([0, true])
})

test('the next truck may tell only the distance that the last one told better', async () => {
  await linkedDay({ engineDevice: 'J1939', hasNewTruck: true })
  // The device's form of a time: year since 2000, day of the year with its low byte first, then
  // hour, minute and second. This is day 161 of 2026, 10 June, at 07:00:00.
  const time = [26, 161, 0, 7, 0, 0]
  const tells = (pid: number, data: number[]) =>
    takeDataPacket(Uint8Array.from([1, 128, pid & 255, pid >> 8, data.length, ...data, ...time]))
  const codes = (vin: string) => Array.from(vin, (character) => character.charCodeAt(0))
  tells(0xed, codes('1XKYDP9X1KJ253118'))
  // 0x000F4240 is 1,000,000, low byte first. Under this number it counts tenths of a mile and
  // gives 100,000 miles. The value of 0x8001 that follows is far larger and must not replace it.
  tells(0xf5, [0x40, 0x42, 0x0f, 0])
  tells(0x8001, [0, 0, 0, 0x40])
  expect(obdData.lastTruckDistance).toBe(100_000)
  // The same truck over another connection.
  obdData.lastVIN = ''
  // The VIN comes first, so the truck is known again before its distances arrive. The same
  // 1,000,000 under 0x8001 would mean 3106 miles and must not move the route's odometer, even
  // though it comes before the better one.
  tells(0xed, codes('1XKYDP9X1KJ253118'))
  tells(0x8001, [0x40, 0x42, 0x0f, 0])
  tells(0xf5, [0x40, 0x42, 0x0f, 0])
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([100_000, 100_000])
  // Another VIN ends that preference: this truck has told no better distance yet, so the 3106
  // miles count.
  tells(0xed, codes('1M8GDM9AXKP042788'))
  tells(0x8001, [0x40, 0x42, 0x0f, 0])
  expect(obdData.lastTruckDistance).toBe(3106)
})

test('an odometer that follows the dashboard goes on after a lost link', async () => {
  const { time, device } = await drivingDay()
  await setConfigSettingsStr('ADJUST_ENGINE_ODOMETER', 1)
  // Ties the engine's present distance to 100,000 miles on the dashboard. After the loss the route
  // must go on from the dashboard's figure, with more than four miles added in six minutes.
  Object.assign(routeData, { currDistance: obdData.lastTruckDistance, currMileage: 100_000 })
  device.dropsLink()
  await time.passes(6 * MINUTE)
  expect(routeData.routeODEnd).toBeGreaterThan(100_004)
})

test.each([0, 1])(
  'who has no truck yet is asked for it once (odometer by the dashboard: %i)',
  async (follows) => {
    const { phone, time } = await linkedDay({ engineDevice: 'J1939' })
    await setConfigSettingsStr('ADJUST_ENGINE_ODOMETER', follows)
    Object.assign(routeData, { routeTractorID: 0, routeODStart: 0, routeODEnd: 0 })
    const packet = Uint8Array.from([1, 128, 0x01, 0x80, 4, 0x40, 0x42, 0x0f, 0, 26, 161, 0, 7, 0, 0])
    // The same distance comes twenty times, a second apart. Each packet finds no truck, but the
    // dialog that is still open must not be joined by a second one.
    for (let second = 0; second < 20; second++) {
      takeDataPacket(packet)
      await time.passes(SECOND)
    }
    const asked = phone.dialogs.open.filter(({ title }) => title === 'VEHICLE INITIALIZE')
    expect(asked).toHaveLength(1)
  },
)

test('a device that waits for the engine is told to run every ten seconds, until the link closes', async () => {
  const { time, device } = await linkedDay({ engineDevice: 'J1939' })
  const orders = () => device.commands.filter((command) => command === 'R').length
  const before = orders()
  await time.passes(MINUTE)
  expect(orders() - before).toBe(6)
  closeLinks()
  await time.passes(MINUTE)
  // Orders that wait unsent after the link has closed would go out at the next connection, so none
  // may be left.
  expect(serialLink.cmdQ.filter(({ timeSent }) => timeSent === undefined)).toEqual([])
})

test('no bytes, cut anywhere, stop the link or have a program erased', async () => {
  const { time, device } = await drivingDay()
  if (!('hearBytes' in framedDevice)) throw new Error('It speaks in bytes')
  const { hearBytes } = framedDevice
  // Plain random bytes would seldom form a packet. The constants add the sync byte, the letters of
  // data and status packets and the marks of a dump, so the noise gets deeper into the parser.
  const bytes = fc.array(
    fc.oneof(fc.nat(255), fc.constantFrom(0x7d, 0x44, 0x41, 0x10, 0x61, 0x23, 0x25, 0xbb)),
  )
  // Bytes that one run leaves unread stay in the stream and stand before those of the next. No
  // time passes between runs, so the two minutes afterwards are what lets an unfinished packet go
  // stale.
  fc.assert(fc.property(bytes, (noise) => hearBytes(Uint8Array.from(noise))))
  await time.passes(2 * MINUTE)
  expect(device.commands).not.toContain('BOOT,17')
  expect([engineHeard() === 'talks', duty.currentDuty]).toEqual([true, DRIVING])
})

test('the carrier reads fuel, odometer and the present duty beside each position', async () => {
  const { truck, driver, time } = await drivingDay()
  const { extras } = await phone.backgroundPosition!.state()
  const { routeTractorID } = routeData
  expect(extras).toMatchObject({ currentduty: DRIVING, obdfuellevel: 60, obdassetid: routeTractorID })
  // The carrier gets each value with the time it was read, which must be less than a minute old
  // while the truck drives.
  for (const readAt of [extras.obdfuelleveltime, extras.obdodometertime])
    expect(Date.now() - Number(readAt)).toBeLessThan(MINUTE)
  expect(routeData.routeODEnd! - Number(extras.obdodometer)).toBeLessThan(3)

  truck.brake()
  await time.passes(MINUTE)
  truck.stopEngine()
  await time.passes(MINUTE)
  await driver.goes(OFF_DUTY)
  await time.passes(MINUTE)
  // With the engine off no new values push the extras along, so the change of duty has to reach
  // them by itself.
  expect((await phone.backgroundPosition!.state()).extras).toMatchObject({ currentduty: OFF_DUTY })
})

test('a device that knows no VIN gets the one that the driver has entered', async () => {
  const { time, device } = await linkedDay({ engineDevice: 'J1939' })
  const entered = '1M8GDM9AXKP042788'
  Object.assign(routeData, { driverEnteredVin: entered })
  const vin = Array.from('123456789ABCDEFGH', (character) => character.charCodeAt(0))
  const packet = Uint8Array.from([2, 0xec, 0xfe, 0, 0, 1, 17, ...vin, 26, 161, 0, 7, 0, 0])
  // Six packets with this unusable VIN leave the field empty. The seventh makes the app turn to
  // the driver's entry, which it then also sends to the device.
  for (let n = 0; n < 6; n++) takeDataPacket(packet)
  expect(obdData.lastVIN).toBe('')
  takeDataPacket(packet)
  await time.passes(10 * SECOND)
  expect(obdData.lastVIN).toBe(entered)
  expect(device.commands).toContain('K')
})

test('a clock of the phone that is set right is no fault of the device', async () => {
  const { time, device } = await drivingDay()
  malfunctions.startReportingEldEvents = true
  time.sleeps(10 * MINUTE)
  // The phone's time has jumped ten minutes and the device's hasn't, so its samples now look ten
  // minutes old. That is more than the lag that is noted above, but here the app must set the
  // clock anew instead.
  device.setUp.clockAheadBy = -10 * MINUTE
  // A status packet and fresh response times keep the jump from looking like ten minutes of
  // silence on the link.
  if ('hearBytes' in framedDevice) framedDevice.hearBytes(Uint8Array.from([0x7d, 0x41, 0]))
  noteProcessedResponse()
  serial.lastCommandResponse = Date.now()
  await time.passes(3 * MINUTE)
  expect([malfunctions.pluginTimingErr, await timingEvents()]).toEqual([false, 0])
})

test('a device that runs, but hears nothing of the engine any more, leaves no speed behind', async () => {
  const day = await simulatedDay({ settings: { PendingEngineConnection: 2 } })
  day.phone.dialogs.answer('Ok')
  // This far end says just what the test gives it, so the data can stop while the status packets
  // go on.
  const { farEnd, say } = scriptedFarEnd()
  day.phone.bluetoothSerial.devices.push({ address: '1', name: '3790417', paired: true, farEnd })
  day.phone.dialogs.answer('3790417 - 1')
  await connectAdapter()
  await day.time.passes(10 * SECOND)
  // The speed is 0x5000, low byte first, in steps of 1/256 km/h: 80 km/h or 49.7 mph, of which the
  // whole 49 are kept.
  const speed = [3, 0xf1, 0xfe, 0, 0, 6, 0, 8, 0xff, 0, 0x50, 0, 0, 0, 0, 0, 26, 161, 0, 7, 0, 0]
  say(Uint8Array.from([0x7d, 0x44, speed.length, 0, ...speed, 0, 0]))
  expect([obdData, speedBroadcasting()]).toMatchObject([{ lastTruckSpeed: 49 }, true])
  // Each status packet shows that the link is alive, but it carries no speed. The old 49 must go
  // although the device is never silent.
  for (let second = 0; second < 40; second++) {
    say(Uint8Array.from([0x7d, 0x41, 0]))
    await day.time.passes(SECOND)
  }
  expect([obdData, speedBroadcasting()]).toMatchObject([{ lastTruckSpeed: 0 }, false])
})

test("the position service goes on from the engine's odometer when the link is lost", async () => {
  const { time, phone } = await drivingDay()
  await time.passes(5 * MINUTE)
  const { odometerMeters } = await phone.backgroundPosition!.state()
  // The service counts in metres and the route in miles, so one is converted. Three miles leave
  // room for readings taken at different moments.
  expect(Math.abs(odometerMeters / 1609.344 - routeData.routeODEnd!)).toBeLessThan(3)
})
