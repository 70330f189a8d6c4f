import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../src/core/time/clock.ts'
import { ON_DUTY } from '../src/records/log/elogRow.ts'
import { cabOf } from './restart/startApp.ts'
import { beginWeek, newWorld, seeds } from './weeks/beginning.ts'
import { faultsOf } from './weeks/engine/audit.ts'
import { choose, endMishaps, goOn } from './weeks/engine/happenings.ts'
import { type EngineWeek, truckDiary } from './weeks/engine/truckDiary.ts'
import { faultsOfFile } from './weeks/officersFile.ts'
import { certify } from './weeks/paperwork.ts'
import { catchUp, signIn } from './weeks/phoneInCab.ts'
import { note } from './weeks/week.ts'

const DAYS = 7

/** The device is asked for its history only once the phone knows its truck, which takes a drive. */
async function firstDrive(week: EngineWeek): Promise<void> {
  choose(week, ON_DUTY)
  week.cab.truck.drive()
  await week.time.passes(3 * MINUTE)
  week.cab.truck.brake()
  await week.time.passes(MINUTE)
}

/** All trouble is over: the phone fetches what the device holds but for its newest record, and sends it. */
async function handIn(week: EngineWeek): Promise<void> {
  const { cab, time, carrier } = week
  note(week, 'hands in')
  cab.truck.stopEngine()
  await endMishaps(week)
  choose(week, ON_DUTY)
  await time.passes(MINUTE)
  for (
    let left = 5 + cab.device.history.held.length / 5;
    left > 0 && cab.device.history.held.length > 1;
    left--
  )
    await time.passes(MINUTE)
  expect(cab.device.history.held).toHaveLength(1)
  carrier.suffer()
  await catchUp(week)
  for (let round = 0; round < 2; round++) {
    void week.app.uploadEngineData()
    await time.passes(MINUTE)
  }
  await catchUp(week)
}

test.each(seeds('1-2'))(
  'whatever happens in a week, each drive is in the log or unidentified, and the carrier has each record once (%i)',
  async (seed) => {
    const world = newWorld(seed)
    const cab = cabOf(world.carrier)
    const week = await beginWeek({ ...world, cab, truckDiary: truckDiary(cab, world.clock) })
    await signIn(week)
    await firstDrive(week)

    const firstDay = todayMidnight()
    while (Date.now() < dayDelta(firstDay, DAYS)) {
      const morning = dayDelta(Date.now(), 1) + 3 * HOUR
      while (Date.now() < morning) await goOn(week)
      await handIn(week)
      expect(await faultsOf(week, firstDay)).toEqual([])
      if (week.random.chance(50)) await certify(week, dayDelta(todayMidnight(), -1))
    }
    expect(await faultsOfFile(week)).toEqual([])
  },
  10 * MINUTE,
)
