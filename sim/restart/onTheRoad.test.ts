/*
 * Kills the app in the middle of a drive, lets the truck move on with nobody recording, and starts
 * the app again while it is still moving. Each case sets how long the truck drives and stands in
 * between. The day's duties are then read back, to see which status fills the dead span.
 */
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

type Make = 'IOSiX' | 'IOSiX Wi-Fi' | 'USB' | 'OBD-II' | 'J1939'
type Unheard = { make: Make; minutes: number; stands?: number; becomes?: number }

/** An app dies on the road, and is started again when he drives. */
test.each<Unheard>([
  ...(['IOSiX', 'IOSiX Wi-Fi', 'USB', 'OBD-II', 'J1939'] as const).map((make) => ({ make, minutes: 4 })),
  // These keep no history: the odometer tells.
  ...(['USB', 'OBD-II', 'J1939'] as const).map((make) => ({ make, minutes: 20 })),
  { make: 'USB', minutes: 10, stands: 12, becomes: ON_DUTY },
])(
  '$make: an app that is dead for $minutes minutes of a drive leaves no gap in it, unless the truck has stood',
  async ({ make, minutes, stands = 0, becomes = DRIVING }) => {
    const world = newWorld(2)
    const cab = cabOf(world.carrier, make)
    const week = await beginWeek({ ...world, cab, truckDiary: truckDiary(cab, world.clock) })
    const { time } = week
    await signIn(week)
    await firstDrive(week)
    await time.passes(10 * MINUTE)
    // On Duty is the last status he chooses by hand, so the Driving expected below has to come
    // from the truck's movement.
    choose(week, ON_DUTY)
    await time.passes(3 * MINUTE)

    cab.truck.drive()
    await time.passes(7 * MINUTE)
    week.app.life.ends()
    const diedAt = Date.now()
    cab.passesUnheard((minutes * MINUTE) / 2, time)
    if (stands) {
      cab.truck.brake()
      cab.passesUnheard(stands * MINUTE, time)
      cab.truck.drive()
    }
    cab.passesUnheard((minutes * MINUTE) / 2, time)
    const backAt = Date.now()
    await restart(week)
    await time.passes(10 * MINUTE)
    const duties = (await week.app.readDay(todayMidnight())).filter(isDuty)
    // In the last case the dead span is 5 + 12 + 5 = 22 minutes, so a duty counts if it reaches
    // into minutes 1 to 21. The minute cut off at either end leaves out duties that only border on
    // the span.
    const meanwhile = duties.filter(
      ({ starttime, endtime }) => endtime > diedAt + MINUTE && starttime < backAt - MINUTE,
    )
    expect(new Set(meanwhile.map(({ status }) => status))).toEqual(new Set([becomes]))
    expect(duties.at(-1)).toMatchObject({ status: DRIVING })
  },
)
