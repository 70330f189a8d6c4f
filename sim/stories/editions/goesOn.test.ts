// What a duty counts as, waiting time at a well or a rest on duty, goes on as the driver has said it.
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { roundLastMin, todayMidnight } from '../../../src/core/time/clock.ts'
import { saveEditDuty } from '../../../src/editor/dutyEdit/saveEditDuty.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { setCurrentLogDate } from '../../../src/elog/day/shownDay.ts'
import { getAuthority } from '../../../src/elog/rows/authority.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { AS_BREAK, AS_WAITING } from '../../../src/records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { simulatedDay } from '../../day.ts'

type Day = Awaited<ReturnType<typeof simulatedDay>>

/**
 * The length of the drive decides the outcome: after one minute at the wheel the rest still counts
 * as a rest, after five it has ended and he is plainly on duty.
 */
const restsAndDrives =
  (ms: number) =>
  async ({ time, truck, driver }: Day) => {
    await driver.goes(ON_DUTY, { countsAs: AS_BREAK })
    await time.passes(3 * MINUTE)
    truck.drive()
    await time.passes(ms)
    truck.brake()
  }

test.each([
  {
    does: 'says that he waits while his truck still rolls to the well',
    async story({ time, truck, driver }: Day) {
      truck.drive()
      await time.passes(10 * MINUTE)
      // Not awaited: the truck rolls for another 30 seconds after the tap, and the wait must
      // outlast that movement.
      void driver.goes(OFF_DUTY, { countsAs: AS_WAITING })
      await time.passes(30 * SECOND)
      truck.brake()
    },
    ends: [OFF_DUTY, 'W', ''],
  },
  {
    does: 'rests on duty and pulls up once more',
    story: restsAndDrives(MINUTE),
    ends: [ON_DUTY, '', 'B'],
  },
  {
    does: 'rests on duty, and pulls up as his phone falls asleep',
    // The phone falls asleep 20 seconds after the brake, so the app has hardly any time awake to
    // deal with the stop.
    async story(day: Day) {
      await restsAndDrives(MINUTE)(day)
      await day.time.passes(20 * SECOND)
      day.time.sleeps(20 * MINUTE)
    },
    ends: [ON_DUTY, '', 'B'],
  },
  {
    does: 'rests on duty, and then drives to work',
    story: restsAndDrives(5 * MINUTE),
    ends: [ON_DUTY, '', ''],
  },
  {
    does: 'corrects his log: he has rested on duty for ten minutes',
    async story({ time }: Day) {
      await time.passes(15 * MINUTE)
      void setCurrentLogDate(todayMidnight())
      await time.passes(SECOND)
      const now = roundLastMin(Date.now())
      // Both ends hang on the rounded minute. If that is 09:18, the entry runs from 09:08 to
      // 09:19, past the present moment, and so it is the last row that the test reads below.
      const carets = { start: now - 10 * MINUTE, end: now + MINUTE }
      const entry = { day: todayMidnight(), carets, city: 'Tulsa', state: 'OK', changeNotes: 'Rested' }
      void saveEditDuty(entry, { status: ON_DUTY, countsAs: AS_BREAK })
    },
    ends: [ON_DUTY, '', 'B'],
  },
])('a driver $does', async ({ story, ends }) => {
  const day = await simulatedDay({ edition: { ogm: 1 }, engineDevice: true })
  await day.driver.goes(ON_DUTY)
  await story(day)
  // The 20 minutes show whether the duty goes on as told, and not just how it was first written.
  await day.time.passes(20 * MINUTE)
  // The day's last duty row is the one that still runs.
  const { status, authority } = (await readDay(todayMidnight())).filter(isDutyRow).at(-1)!
  const { waitTime, fhExempt } = getAuthority(authority)
  // The order is that of `ends`: the duty, then 'W' for a wait, then 'B' for a rest on duty.
  expect([status, waitTime, fhExempt]).toEqual(ends)
})
