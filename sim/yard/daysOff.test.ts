import { expect, test, vi } from 'vitest'
import { KM_CONV, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { fitAll } from './others.ts'
import { arrives } from './trucker.ts'
import { drive, openYard } from './yard.ts'

test('where others have driven his truck 2,000 miles in his days off, he is on duty behind them before he drives', async () => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const yard = openYard(1)
  const { time, carrier } = yard
  fitAll(yard, 'J1939')
  const dale = await arrives(yard, 'Dale')
  const { truck } = dale.truck
  await drive(yard, [dale], 2)
  await time.passes(2 * MINUTE)
  void dale.hands.setCurrentDuty(OFF_DUTY)
  await time.passes(10 * MINUTE)
  truck.stopEngine()
  time.sleeps(dayDelta(todayMidnight(), 3) - Date.now())
  Object.assign(truck.state, { odometerKm: truck.state.odometerKm + 2000 * KM_CONV })
  await time.passes(2 * MINUTE)
  truck.startEngine()
  void dale.hands.setCurrentDuty(ON_DUTY)
  await time.passes(5 * MINUTE)
  await drive(yard, [dale], 2)
  await time.passes(10 * MINUTE)
  const today = carrier.holdings.logs[dale.driver.id].filter(({ STARTTIME }) => STARTTIME >= todayMidnight())
  const odometers = today
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)
    .map(({ ODOMETER }) => ODOMETER)
  // The night's rest, On Duty, and the drive.
  expect(odometers.slice(0, 3)).toEqual(Array(3).fill(odometers[2]))
})
