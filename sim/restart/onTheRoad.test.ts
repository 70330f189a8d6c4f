import { expect, test } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { isDuty } from '../weeks/audit.ts'
import { beginWeek, newWorld } from '../weeks/beginning.ts'
import { firstDrive } from '../weeks/engine/handIn.ts'
import { choose, restart } from '../weeks/engine/happenings.ts'
import { truckDiary } from '../weeks/engine/truckDiary.ts'
import { signIn } from '../weeks/phoneInCab.ts'
import { cabOf } from './startApp.ts'

test.each(['IOSiX', 'IOSiX Wi-Fi', 'USB', 'OBD-II', 'J1939'] as const)(
  '%s: an app that is dead for four minutes of a drive leaves no gap in it',
  async (make) => {
    const world = newWorld(2)
    const cab = cabOf(world.carrier, make)
    const week = await beginWeek({ ...world, cab, truckDiary: truckDiary(cab, world.clock) })
    const { time } = week
    await signIn(week)
    await firstDrive(week)
    await time.passes(10 * MINUTE)
    choose(week, ON_DUTY)
    await time.passes(3 * MINUTE)

    const begin = Date.now()
    cab.truck.drive()
    await time.passes(7 * MINUTE)
    week.app.life.ends()
    cab.passesUnheard(4 * MINUTE, time)
    await restart(week)
    await time.passes(10 * MINUTE)
    const duties = (await week.app.readDay(todayMidnight())).filter(isDuty)
    const ofDrive = duties.filter(({ endtime }) => endtime > begin + MINUTE)
    expect(new Set(ofDrive.map(({ status }) => status))).toEqual(new Set([DRIVING]))
  },
)
