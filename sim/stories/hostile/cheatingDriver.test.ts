/*
 * Lets a driver cheat at random through two days and checks after every handIn that neither phone
 * nor carrier lacks any driving. The truck is watched from before the week begins, so the check
 * doesn't rest on the log he tampers with.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { cabOf } from '../../restart/startApp.ts'
import { beginWeek, newWorld, seeds } from '../../weeks/beginning.ts'
import { firstDrive, goOn, handIn, watchTruck } from '../../weeks/engineWeek.ts'
import { signIn } from '../../weeks/phoneInCab.ts'
import { cheat } from './cheat.ts'
import { untoldDriving } from './untoldDriving.ts'

const DAYS = 2

test.each(seeds('1-2'))(
  'whatever a driver tries, what his truck has driven stands as driving or as unidentified (%i)',
  async (seed) => {
    const world = newWorld(seed)
    const cab = cabOf(world.carrier)
    const week = await beginWeek({ ...world, cab, drivenMinutes: watchTruck(cab) })
    await signIn(week)
    await firstDrive(week)

    const firstDay = todayMidnight()
    while (Date.now() < dayDelta(firstDay, DAYS)) {
      // Three o'clock after the next midnight: from 09:00 it is 18 hours away, from 03:10 nearly
      // 24.
      const morning = dayDelta(Date.now(), 1) + 3 * HOUR
      while (Date.now() < morning) {
        await goOn(week)
        // None to four cheats follow each ordinary step.
        for (let left = week.random.below(5); left > 0; left--) await cheat(week)
      }
      await handIn(week)
      expect(await untoldDriving(week)).toEqual({ phone: [], carrier: [] })
    }
  },
  10 * MINUTE,
)
