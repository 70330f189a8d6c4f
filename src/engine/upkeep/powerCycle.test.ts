import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { cabOf } from '../../../sim/restart/startApp.ts'
import { beginWeek, newWorld } from '../../../sim/weeks/beginning.ts'
import { signIn, switchOn } from '../../../sim/weeks/phoneInCab.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { ENGINE_STOPPED, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { savePowerCycle } from './powerCycle.ts'

test('an engine stop that the device has just forgotten gets its row although the app is killed', async () => {
  const world = newWorld(1)
  const week = await beginWeek({ ...world, cab: cabOf(world.carrier) })
  const { time, cab } = week
  await signIn(week)
  void week.app.setCurrentDuty(ON_DUTY)
  cab.truck.drive()
  await time.passes(2 * MINUTE)
  cab.truck.stopEngine()
  while (!cab.device.history.deleted.some(({ kind }) => kind === 'engine off')) await time.passes(SECOND)

  week.app.life.ends()
  const app = await switchOn(week)
  await time.passes(MINUTE)
  const events = async () =>
    (await app.readDay(todayMidnight())).map(({ status }) => status).filter((status) => status > 130)
  expect(await events()).toEqual([132, 131])

  // A certified day gets the engine's rows, too.
  void app.setCurrentDuty(OFF_DUTY)
  await time.passes(MINUTE)
  void app.lockElog(todayMidnight())
  cab.truck.startEngine()
  await time.passes(3 * MINUTE)
  expect(await events()).toEqual([132, 131, 132])
})

test('who changes trucks as soon as he has stopped the engine leaves the first one with its own odometer', async () => {
  const { driver, time } = await simulatedDay()
  takeTruck(43)
  setOdometers({ routeODEnd: 268_045 })
  await driver.goes(ON_DUTY)
  void savePowerCycle(ENGINE_STOPPED, Date.now(), 43)
  takeTruck(41)
  setOdometers({ routeODEnd: 256_389 })
  await time.passes(MINUTE)
  const stop = (await readDay(todayMidnight())).find(({ status }) => status === ENGINE_STOPPED)
  expect(stop).toMatchObject({ assetid: 43, odometer: 268_045 })
})
