/*
 * Drives the same route over different engine devices and compares the log with the truck's own
 * odometer. The linked day joins truck, device and phone; the driver goes on duty by hand, and the
 * drives and halts come from the truck. At the end the day is read back, reduced to its duty rows,
 * and drivenDay works out the miles from these. The truck counts in km, so its figure is divided
 * by KM_CONV first.
 */
import { expect, test } from 'vitest'
import { KM_CONV, MINUTE } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { drivenDay, endOf } from '../../../src/elog/day/drivenDay.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, RECORDED } from '../../../src/records/log/elogRow.ts'
import { linkedDay } from '../../linkedDay.ts'
import type { Make } from '../../truck/devices/engineDevice.ts'

test.each<Make>(['IOSiX', 'IOSiX Wi-Fi', 'Wi-Fi Direct', 'USB', 'OBD-II', 'J1939'])(
  'a drive with a delivery gives one log, over %s',
  async (make) => {
    const { truck, driver, time } = await linkedDay({ engineDevice: make })
    const parkedAt = truck.state.odometerKm
    truck.startEngine()
    await driver.goes(ON_DUTY)
    await time.passes(10 * MINUTE)
    truck.drive()
    await time.passes(30 * MINUTE)
    truck.brake()
    await time.passes(15 * MINUTE)
    truck.drive()
    await time.passes(20 * MINUTE)

    const rows = (await readDay(todayMidnight())).filter(isDutyRow)
    // Minutes since midnight: 421 is 7:01. Ten minutes on duty lead to 431, where he drives off.
    // He brakes at 461, the log ends the drive six minutes later at 467, and he drives again at
    // 476.
    const minuteOf = (at: number) => (at - todayMidnight()) / MINUTE
    expect(
      rows.map(({ status, starttime, eventstatus }) => [status, minuteOf(starttime), eventstatus]),
    ).toEqual([
      [OFF_DUTY, 0, RECORDED],
      [ON_DUTY, 421, RECORDED],
      [DRIVING, 431, RECORDED],
      [ON_DUTY, 467, RECORDED],
      [DRIVING, 476, RECORDED],
    ])
    // An OBD-II adapter and a J1939 device count otherwise than the truck's last log.
    const [{ miles }] = drivenDay(todayMidnight(), rows, endOf(todayMidnight(), rows))
    const driven = (truck.state.odometerKm - parkedAt) / KM_CONV
    expect(Math.abs(miles - driven)).toBeLessThanOrEqual(2)
  },
)

test('a drive that only the phone has counted keeps its miles when the engine tells others', async () => {
  const { truck, driver, time, device } = await linkedDay({ engineDevice: 'OBD-II', hasNewTruck: true })
  const parkedAt = truck.state.odometerKm
  device.unplug()
  await driver.goes(ON_DUTY)
  // The first drive is counted by the phone alone. The device is plugged in ten minutes after the
  // halt and stays in for the second drive, so the day's miles have to be put together from two
  // different counts.
  for (const plugsIn of [true, false]) {
    truck.drive()
    await time.passes(15 * MINUTE)
    truck.brake()
    await time.passes(10 * MINUTE)
    if (plugsIn) device.plugIn()
    await time.passes(2 * MINUTE)
  }
  const rows = (await readDay(todayMidnight())).filter(isDutyRow)
  const [{ miles }] = drivenDay(todayMidnight(), rows, endOf(todayMidnight(), rows))
  expect(Math.abs(miles - (truck.state.odometerKm - parkedAt) / KM_CONV)).toBeLessThanOrEqual(2)
})
