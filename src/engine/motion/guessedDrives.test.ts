/*
 * Checks what becomes of drives that only the phone has noticed, once it is known whether the
 * truck moved. The first test plays it through from the lost link to the driver's answer; the
 * others hand rows and a stand of the truck straight to withAnswer. Logs are written as text: a
 * drive with a star may be taken back, one without a star stays in each case here.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { NO_TRUCK } from '../../config/lookups/odometerReadings.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { DRIVING, ENGINE_STARTED, ON_DUTY } from '../../records/log/elogRow.ts'
import { withAnswer } from './guessedDrives.ts'

// Button 1 says that he drove, and he then picks truck 42 in a dialog. After button 2 the log has
// no driving row, so the truck looked up at the end is undefined, like the one in the case.
test.each([
  { drove: 'another truck', button: 1, truck: 42, log: /^off 0-7, on 7-7:0\d, drive\* 7:0\d-7:2\d, on / },
  { drove: 'no truck', button: 2, log: /^off 0-7, on 7-\S+$/ },
])(
  'his phone has moved, his truck has not: he is asked once, and drove $drove',
  async ({ button, truck: driven, log }) => {
    const { driver, device, phone, truck, time } = await simulatedDay({ engineDevice: true })
    await driver.goes(ON_DUTY)
    truck.startEngine()
    await time.passes(5 * MINUTE)
    device.leavesRange()
    const { moveTo } = phone.position
    let latitudesOff = 0
    // Each fix lies 0.0002 degrees of latitude further on, about 22 metres, which fits 22 metres
    // per second at one fix a second. The sum has to grow, because the truck itself stands still.
    phone.position.moveTo = (fix) => {
      latitudesOff += 0.0002
      moveTo({ ...fix, lat: fix.lat + latitudesOff, speedMetersPerSecond: 22 })
    }
    await time.passes(20 * MINUTE)
    // Without the added latitude, the phone is back at the truck.
    phone.position.moveTo = (fix) => moveTo({ ...fix, speedMetersPerSecond: 0 })
    device.comesInRange()
    await time.passes(3 * MINUTE)
    expect(prompt.shown?.modalMsg).toContain('Did you drive a truck then?')
    modalButton(button)
    await time.passes(MINUTE)
    if (driven) phone.dialogs.answer(getAssetNameFromID(driven))
    await time.passes(10 * MINUTE)
    expect(await driver.log()).toMatch(log)
    const drive = (await readDay(todayMidnight())).find(({ status }) => status === DRIVING)
    expect(drive?.assetid).toBe(driven)

    // The device is away once more, but the phone stands still this time. The ride that he has
    // already answered for must not bring the question back.
    device.leavesRange()
    await time.passes(3 * MINUTE)
    device.comesInRange()
    await time.passes(3 * MINUTE)
    expect(prompt.shown).toBeUndefined()
  },
)

const STAND = { truck: 41, miles: 256_400, at: Infinity, goneAt: 0, tappedAt: 0, onRoad: [] }
/**
 * Every row gets the truck of STAND and, unless told otherwise, its odometer. So log and dashboard
 * agree, and a test changes only what it is about.
 */
const dayOf = (log: string, odometer = 256_400) =>
  rowsOf(log).map((row) => ({ ...row, odometer, assetid: STAND.truck }))

// A ride that is taken back gets the duty before it, and neighbours of the same duty become one
// row: on 7:16-8, the ride 8-8:20 and on 8:20-9 give on 7:16-9. Right after his own drive it
// becomes on duty. The time behind @ is the ride's own start where it is taken back; with 11 for a
// ride at 8, it stays.
test.each([
  {
    so: 'a ride at work is work',
    told: 'drive 7-7:16, on 7:16-8, drive*@8 8-8:20, on 8:20-9',
    is: 'drive 7-7:16, on 7:16-9',
  },
  {
    so: 'so is one that began in the last minute of his own drive',
    told: 'drive 7-7:16, drive*@7:16 7:16-7:30, off 7:30-9',
    is: 'drive 7-7:16, on 7:16-7:30, off 7:30-9',
  },
  {
    so: 'a rest that the phone had assumed goes on',
    told: 'drive 7-7:16, off 7:16-8, drive*@8 8-8:20',
    is: 'drive 7-7:16, off 7:16-8:20',
  },
  {
    so: 'what he drove before the engine recorded a drive stays',
    told: 'drive*@6 6-7, drive 7-8, on 8-9',
    is: 'drive* 6-7, drive 7-8, on 8-9',
  },
  {
    so: 'what the engine has recorded stays',
    told: 'on 7:10-8, drive 8-8:20',
    is: 'on 7:10-8, drive 8-8:20',
  },
  {
    so: 'what he has entered later stays',
    told: 'on 7:10-8, drive*@11 8-8:20, on 8:20-12',
    is: 'on 7:10-8, drive* 8-8:20, on 8:20-12',
  },
])('the truck has stood: $so', ({ told, is }) => {
  expect(textOf(withAnswer(dayOf(told), STAND, NO_TRUCK))).toBe(is)
})

// The log says 256,400. One mile more still passes for a truck that has stood, two miles don't.
// The last argument is the start of the recorded drive, 7:31.
test.each([
  { miles: 256_401, is: 'drive 7-7:16, on 7:16-7:31, drive 7:31-7:35' },
  { miles: 256_402, is: 'drive 7-7:16, drive* 7:16-7:31, drive 7:31-7:35' },
])('on the road again with $miles miles', ({ miles, is }) => {
  const rows = dayOf('drive 7-7:16, drive*@7:16 7:16-7:31, drive 7:31-7:35')
  expect(textOf(withAnswer(rows, { ...STAND, miles }, NO_TRUCK, rows[2].starttime))).toBe(is)
})

test.each([
  { truck: 'has driven with a dead device, and the phone has counted too much', miles: 256_443 },
  { truck: 'has another dashboard now', miles: 116_945 },
])('the drives stay where the truck $truck', ({ miles }) => {
  const [first, second] = dayOf('drive*@8 8-9, drive*@10 10-10:20')
  const told = [first, { ...second, odometer: 256_445 }]
  // `toBe` asks for the same array: where nothing is taken back, the rows aren't copied.
  expect(withAnswer(told, { ...STAND, miles }, NO_TRUCK)).toBe(told)
})

// `startsAt` is in hours, so 7.9 is 7:54 and 8.03 is 8:01:48. Setting off at 9, long after the
// ride ended at 8:20, leaves the ride to be taken back. Setting off before it, during it or 48
// seconds after its end makes it the truck's own drive.
test.each([
  {
    told: 'drive 7-7:16, on 7:16-8, drive*@8 8-8:20, off 8:20-9',
    startsAt: 9,
    is: 'drive 7-7:16, on 7:16-8:20, off 8:20-9',
  },
  {
    told: 'drive 7-7:16, on 7:16-8, drive*@8 8-8:20, off 8:20-9',
    startsAt: 7.9,
    is: 'drive 7-7:16, on 7:16-8, drive* 8-8:20, off 8:20-9',
  },
  // He taps Driving, and then sets off.
  {
    told: 'on 7-8, drive*@8 8-8:02, drive 8:02-8:20',
    startsAt: 8.01,
    is: 'on 7-8, drive* 8-8:02, drive 8:02-8:20',
  },
  // He sets off before his phone hears the engine, and the app ends.
  { told: 'on 7-8, drive*@8 8-8:01, on 8:01-9', startsAt: 8.03, is: 'on 7-8, drive* 8-8:01, on 8:01-9' },
])('the truck has gone on unheard since it set off at $startsAt: $told', ({ told, startsAt, is }) => {
  const rows = dayOf(told)
  const onRoad = [{ at: rows[0].logdate + startsAt * HOUR, miles: STAND.miles }]
  expect(textOf(withAnswer(rows, { ...STAND, miles: 256_410, onRoad }, NO_TRUCK))).toBe(is)
})

test('the rest in which he has come back to his truck, and started it, has its odometer again', () => {
  const [ride, rest] = dayOf('drive*@8 8-8:20, off 8:20-9')
  const at = rest.endtime - MINUTE
  const start = { ...ride, status: ENGINE_STARTED, starttime: at, endtime: at }
  const rows = withAnswer([ride, { ...rest, odometer: 256_434 }, start], STAND, NO_TRUCK)
  // The rest came with 256,434 miles, counted on during the ride, while the engine start has the
  // 256,400 of the truck that stood.
  expect(new Set(rows.map(({ odometer }) => odometer))).toEqual(new Set([256_400]))
})

test('his next phone has counted that ride from an older odometer than his log has', () => {
  const [work, ride, rest] = dayOf('on 7-8, drive*@8 8-8:20, off 8:20-9')
  // Here the ride and the rest lie below the 256,400 of the work before them. The ride must still
  // be recognised, and both rows that remain end at 256,400.
  const counted = [work, { ...ride, odometer: 256_391 }, { ...rest, odometer: 256_394 }]
  const rows = withAnswer(counted, STAND, NO_TRUCK)
  expect(textOf(rows)).toBe('on 7-8:20, off 8:20-9')
  expect(rows.map(({ odometer }) => odometer)).toEqual([256_400, 256_400])
})

// The ride and the work after it become one row with 256,400 miles. The last row belongs to truck
// 42 and keeps its 256,415.
test('its odometer goes back to where it stood, and that of another truck stays', () => {
  const [ride, after, other] = dayOf('drive*@8 8-8:20, on 8:20-9, off 9-10', 256_415)
  const rows = withAnswer([ride, after, { ...other, assetid: 42 }], STAND, NO_TRUCK)
  expect(rows.map(({ odometer }) => odometer)).toEqual([256_400, 256_415])
})

// In the first log the ride joins the work row, and both notes share one row. In the second a yard
// row lies between, so three rows remain, and the work's note must not be copied onto the ride.
test.each([
  { log: 'on 7:10-8, drive*@8 8-8:20', onRide: 'In my own car', notes: ['In my own car At the yard'] },
  { log: 'on 7:10-8, yard 7:10-8, drive*@8 8-8:20', onRide: '', notes: ['At the yard', '', ''] },
])('his notes stay once each when he takes a drive back: $log', ({ log, onRide, notes }) => {
  const [work, ...later] = dayOf(log)
  // `pop` takes the ride out of `later` before the rows are put together again below; otherwise it
  // would be in there twice.
  const ride = { ...later.pop()!, reason: onRide }
  const rows = withAnswer([{ ...work, reason: 'At the yard' }, ...later, ride], STAND, NO_TRUCK)
  expect(rows.map(({ reason }) => reason)).toEqual(notes)
})
