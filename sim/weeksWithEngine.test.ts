import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../src/core/time/clock.ts'
import { cabOf } from './restart/startApp.ts'
import { beginWeek, newWorld, seeds } from './weeks/beginning.ts'
import { faultsOf } from './weeks/engine/audit.ts'
import { firstDrive, handIn } from './weeks/engine/handIn.ts'
import { goOn } from './weeks/engine/happenings.ts'
import { presentWatch } from './weeks/engine/presentWatch.ts'
import { workShift } from './weeks/engine/shifts.ts'
import { truckDiary } from './weeks/engine/truckDiary.ts'
import { faultsOfFile } from './weeks/officersFile.ts'
import { certify } from './weeks/paperwork.ts'
import { signIn } from './weeks/phoneInCab.ts'

const DAYS = 7
/** Each keeps its history until the phone has it. */
const MAKES = ['Wi-Fi Direct', 'IOSiX', 'IOSiX Wi-Fi'] as const

test.each(seeds('1-2'))(
  'whatever happens in a week, each drive is in the log or unidentified, and the carrier has each record once (%i)',
  async (seed) => {
    const world = newWorld(seed)
    const cab = cabOf(world.carrier, MAKES[seed % MAKES.length])
    const begun = await beginWeek({ ...world, cab, truckDiary: truckDiary(cab, world.clock) })
    const week = Object.assign(begun, { watch: presentWatch(begun) })
    await signIn(week)
    await firstDrive(week)

    const firstDay = todayMidnight()
    while (Date.now() < dayDelta(firstDay, DAYS)) {
      const morning = dayDelta(Date.now(), 1) + 3 * HOUR
      while (Date.now() < morning) await (week.random.chance(20) ? workShift(week) : goOn(week))
      expect(week.watch.faults).toEqual([])
      await handIn(week)
      expect(await faultsOf(week, firstDay)).toEqual([])
      if (week.random.chance(50)) await certify(week, dayDelta(todayMidnight(), -1))
    }
    expect(await faultsOfFile(week)).toEqual([])
  },
  10 * MINUTE,
)
