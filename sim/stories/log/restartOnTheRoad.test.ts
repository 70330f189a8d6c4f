/*
 * Ends the app in the middle of a drive or just before a halt, starts it again, and checks that
 * the log and the duty clock agree with what the truck did meanwhile. Each test begins with a week
 * that has one drive behind it. Then the app's life ends, the truck goes on or brakes while time
 * passes unheard, and a new run starts on the same phone. The duties are read through `week.app`,
 * which has to hold the run that was started last.
 */
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { roundNextXMin, todayMidnight } from '../../../src/core/time/clock.ts'
import { DRIVING, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { cabOf } from '../../restart/startApp.ts'
import { isDuty } from '../../weeks/audit.ts'
import { beginWeek, newWorld } from '../../weeks/beginning.ts'
import { firstDrive, watchTruck } from '../../weeks/engineWeek.ts'
import { choose } from '../../weeks/happenings.ts'
import { restart, signIn, switchOn } from '../../weeks/phoneInCab.ts'

type Make = 'IOSiX' | 'IOSiX Wi-Fi' | 'USB' | 'OBD-II' | 'J1939'
/**
 * One case: `minutes` is the driving time without an app, `stands` a halt in the middle of it,
 * also in minutes, and `becomes` the one duty that the log may show for the time between.
 */
type Unheard = { make: Make; minutes: number; stands?: number; becomes?: number; isKilledAgain?: boolean }

async function afterFirstDrive(make: Make) {
  const world = newWorld(2)
  const cab = cabOf(world.carrier, make)
  const week = await beginWeek({ ...world, cab, drivenMinutes: watchTruck(cab) })
  await signIn(week)
  await firstDrive(week)
  await week.time.passes(10 * MINUTE)
  return { week, cab, time: week.time }
}

/** The app dies on the road. When it is started again, the truck is driving. */
test.each<Unheard>([
  ...(['IOSiX', 'IOSiX Wi-Fi', 'USB', 'OBD-II', 'J1939'] as const).map((make) => ({ make, minutes: 4 })),
  // The second run hangs, and the driver ends it, too, before it has seen that the truck drives.
  { make: 'IOSiX', minutes: 1, isKilledAgain: true },
  { make: 'USB', minutes: 1, isKilledAgain: true },
  // The odometer tells that the truck has driven on.
  ...(['IOSiX', 'USB', 'OBD-II', 'J1939'] as const).map((make) => ({ make, minutes: 20 })),
  { make: 'USB', minutes: 10, stands: 12, becomes: ON_DUTY },
])(
  '$make: an app that is dead for $minutes minutes of a drive leaves no gap in it, unless the truck has stood',
  async ({ make, minutes, stands = 0, becomes = DRIVING, isKilledAgain }) => {
    const { week, cab, time } = await afterFirstDrive(make)
    choose(week, ON_DUTY)
    await time.passes(3 * MINUTE)

    cab.truck.drive()
    await time.passes(7 * MINUTE)
    week.app.life.ends()
    const diedAt = Date.now()
    // The unheard drive is cut in half to make room for the halt. With 10 minutes and a halt of
    // 12, the truck drives 5, stands 12 and drives 5, so the app is away for 22 minutes.
    cab.passesUnheard((minutes * MINUTE) / 2, time)
    if (stands) {
      cab.truck.brake()
      cab.passesUnheard(stands * MINUTE, time)
      cab.truck.drive()
    }
    cab.passesUnheard((minutes * MINUTE) / 2, time)
    if (isKilledAgain) {
      week.app = await switchOn(week)
      await time.passes(15 * SECOND)
      week.app.life.ends()
      cab.passesUnheard(10 * SECOND, time)
    }
    const backAt = Date.now()
    await restart(week)
    await time.passes(10 * MINUTE)
    const duties = (await week.app.readDay(todayMidnight())).filter(isDuty)
    // If the truck has stood, it has also driven before and after that. Its drives may reach a minute into this time.
    const edge = stands ? MINUTE : 0
    // Takes each row that overlaps the absence, even in part. With a halt, a minute is cut off at
    // both ends, so 20 of the 22 minutes count, and the driving on either side of the halt is
    // expected as ON_DUTY, too.
    const meanwhile = duties.filter(
      ({ starttime, endtime }) => endtime > diedAt + edge && starttime < backAt - edge,
    )
    expect(new Set(meanwhile.map(({ status }) => status))).toEqual(new Set([becomes]))
    expect(duties.at(-1)).toMatchObject({ status: DRIVING })
  },
)

test.each([
  { truck: 'drives on', shows: [DRIVING] },
  // Six minutes after the halt, as if the app had never ended.
  { truck: 'has stopped', shows: [DRIVING, ON_DUTY] },
])(
  'an app that is opened again at speed goes on with the drive: the truck $truck',
  async ({ truck, shows }) => {
    const { week, cab, time } = await afterFirstDrive('IOSiX')
    cab.truck.drive()
    const setsOffAt = Date.now()
    // The app ends ten seconds after a full minute, and is opened again within the same one.
    await time.passes(roundNextXMin(Date.now() + 10 * MINUTE, 1) + 10 * SECOND - Date.now())
    week.app.life.ends()
    if (truck === 'has stopped') cab.truck.brake()
    cab.passesUnheard(15 * SECOND, time)
    const { shownAt } = await import('../../../src/start/glance/testing/shownAt.ts')
    // What the phone kept for the first sight of the app still says DRIVING now, but nothing for a
    // start six minutes later, when the drive may be over.
    const firstSights = [0, 6 * MINUTE].map(
      (later) => shownAt(Date.now() + later, week.handsets[0].glance!)?.duty,
    )
    expect(firstSights).toEqual([DRIVING, undefined])

    week.app = await switchOn(week)
    const { dutyClock, followDutyClock } = await import('../../../src/home/panels/dutyClock.ts')
    followDutyClock()
    const seen = new Set<number>()
    // 450 seconds are seven and a half minutes, long enough to see a halt turn into ON_DUTY after
    // six. A look at each second also catches a duty that shows up just briefly.
    for (let second = 0; second < 450; second++) {
      await time.passes(SECOND)
      seen.add(week.app.duty.currentDuty)
      // The clock has to count from the start of the drive. A drive begun anew by this run would
      // be off by more than ten minutes.
      if (week.app.duty.currentDuty === DRIVING)
        expect(Math.abs(dutyClock.since - setsOffAt)).toBeLessThan(MINUTE)
    }
    expect([...seen]).toEqual(shows)
  },
)

test.each([
  { ends: 'once', isKilledAgain: false },
  { ends: 'twice', isKilledAgain: true },
])(
  'who stops after his app has ended $ends, and says that he is on duty, has not driven then',
  async ({ isKilledAgain }) => {
    const { week, cab, time } = await afterFirstDrive('USB')
    cab.truck.drive()
    await time.passes(7 * MINUTE)
    week.app.life.ends()
    // The truck brakes after the app has ended, so the last that the app heard of it is that it
    // drives.
    cab.truck.brake()
    cab.passesUnheard(20 * SECOND, time)
    await restart(week)
    await time.passes(20 * SECOND)
    choose(week, ON_DUTY)
    const saidAt = Date.now()
    await time.passes(2 * MINUTE)
    if (isKilledAgain) {
      week.app.life.ends()
      cab.passesUnheard(10 * SECOND, time)
      await restart(week)
    }
    cab.truck.drive()
    await time.passes(10 * MINUTE)
    const duties = (await week.app.readDay(todayMidnight())).filter(isDuty)
    // Finds the row that covers the moment one minute after he spoke. The truck stands for at
    // least two minutes from then on, so DRIVING there would be the old drive, taken up again over
    // his word.
    expect(duties.find(({ endtime }) => endtime > saidAt + MINUTE)?.status).toBe(ON_DUTY)
  },
)
