// A driver changes trucks during his day.
import { md5 } from 'hash-wasm'
import { beforeAll, expect, test } from 'vitest'
import { takeTruck } from '../../../src/config/lookups/routeVehicle.ts'
import { KM_CONV, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { assignDrive } from '../../../src/editor/unidentified/assignDriveTime.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { layDutyOver } from '../../../src/elog/layDutyOver.ts'
import { saveRouteDetails } from '../../../src/papers/saveRouteDetails.ts'
import { minutesUnassigned } from '../../../src/recording/unidentified/review.ts'
import { getUnassignedDrivingFromLocal } from '../../../src/recording/unidentified/unidentifiedDriving.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { unassignedDriving } from '../../../src/records/log/unassignedDriving.ts'
import { simulatedDay } from '../../day.ts'
import { inFile, onScreen } from '../../officer/windows.ts'
import type { DeviceWish } from '../../truck/equip.ts'

beforeAll(() => md5(''))

async function atWork({ engineDevice = true as DeviceWish } = {}) {
  const day = await simulatedDay({ engineDevice, from: '2026-06-10T06:00' })
  const { time, driver, truck, device } = day
  await time.passes(MINUTE)
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  const begun = truck.state.odometerKm
  return {
    ...day,
    miles: () => expect.closeTo((truck.state.odometerKm - begun) / KM_CONV, -0.5),
    async drives(minutes: number, halts = 2 * MINUTE) {
      truck.drive()
      await time.passes(minutes * MINUTE)
      truck.brake()
      while (truck.state.speedKmh > 0) await time.passes(SECOND)
      await time.passes(halts)
    },
    async namesNext() {
      takeTruck(43)
      void saveRouteDetails()
      await time.passes(MINUTE)
      truck.stopEngine()
      device.leavesRange()
    },
    duties: async () => (await readDay(todayMidnight())).filter(({ status }) => status <= ON_DUTY),
  }
}

test.each([
  { engineDevice: true, when: 'while the engine of the last one still idles' },
  // The phone's last positions are of the rolling truck.
  { engineDevice: 'J1939' as const, halts: 4 * SECOND, when: 'as soon as the last one stands' },
  { engineDevice: false, when: 'soon after he has left one without a device' },
])('who names his next truck $when has driven what he drove', async ({ engineDevice, halts }) => {
  const day = await atWork({ engineDevice })
  await day.drives(20, halts)
  if (!engineDevice) day.truck.stopEngine()
  // His log still has him driving: he hasn't tapped On Duty, and six minutes haven't passed yet.
  await day.namesNext()
  await day.time.passes(10 * MINUTE)
  const [screen, file] = [await onScreen(todayMidnight()), await inFile(day, todayMidnight())]
  expect({ screen: screen.miles, file: file.miles, log: await day.driver.log() }).toEqual({
    screen: day.miles(),
    file: day.miles(),
    log: expect.stringMatching(/^off [^,]+, on [^,]+, drive[^,]+, on [^,]+$/),
  })
})

test('who corrects, in his second truck, what he did before he took it, keeps the miles of the first one', async () => {
  const { time, driver, drives, namesNext, duties, miles } = await atWork()
  await drives(20)
  await driver.goes(ON_DUTY)
  await time.passes(15 * MINUTE)
  await namesNext()
  await drives(10)
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  const before = await onScreen(todayMidnight())

  const { starttime, endtime } = (await duties())[3]
  const rest = {
    status: OFF_DUTY,
    starttime,
    endtime,
    city: 'Joplin',
    state: 'MO',
    manualEdit: true,
  } as const
  void layDutyOver(rest, { once: true })
  await time.passes(MINUTE)
  const { odometer, miles: told } = await onScreen(todayMidnight())
  expect({ told, odometer }).toEqual({ told: miles(), odometer: before.odometer })
  expect((await duties()).map(({ status, assetid }) => `${status} ${assetid}`)).toEqual([
    ...['0 41', '3 41', '2 41', '0 41', '2 43', '3 43'],
  ])
})

test('who forgot to end his lunch, and has taken his second truck since, is reminded that he drove the first one', async () => {
  const { time, driver, drives, namesNext, duties, miles } = await atWork()
  await driver.goes(OFF_DUTY)
  await time.passes(12 * MINUTE)
  await drives(15)
  await driver.goes(ON_DUTY)
  await time.passes(5 * MINUTE)
  await namesNext()
  void getUnassignedDrivingFromLocal()
  await time.passes(MINUTE)
  expect(minutesUnassigned(todayMidnight())).toBeCloseTo(15, -0.5)

  const answered = assignDrive(unassignedDriving.drives[0])
  await time.passes(MINUTE)
  const driven = (await duties()).filter(({ status }) => status === DRIVING)
  const { miles: told } = await onScreen(todayMidnight())
  expect([await answered, driven.map(({ assetid }) => assetid), told]).toEqual(['changed', [41], miles()])
})
