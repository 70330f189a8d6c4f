import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { newHandset, startApp } from '../../sim/restart/startApp.ts'
import { steppedTime } from '../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { roundLastMin } from '../core/time/clock.ts'
import { timezoneList } from '../records/app/timezoneList.ts'
import { DRIVING, type ElogRow, OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'

async function signedInAt(clock: string) {
  const time = steppedTime(`2026-06-10T${clock}`)
  const [carrier, handset] = [openCarrier(), newHandset()]
  const app = await startApp(handset, carrier)
  await time.passes(5 * SECOND)
  void app.signIn(carrier.driver('Dale'))
  await time.passes(5 * SECOND)
  app.choosesZone(timezoneList.find(({ name }) => name.includes('Central')))
  await time.passes(MINUTE)
  return { time, app, again: () => startApp(handset, carrier) }
}

test.each([
  { away: 11 * HOUR, when: 'in the evening' },
  { away: 23 * HOUR, when: 'the next morning' },
])('started again $when, the app tells the hours of now at once', async ({ away }) => {
  const { time, app, again } = await signedInAt('07:00:10')
  await app.setCurrentDuty(ON_DUTY)
  await time.passes(2 * MINUTE)
  await app.setCurrentDuty(OFF_DUTY)
  await time.passes(MINUTE)

  app.life.ends()
  time.sleeps(away)
  await again()
  const { hoursLeft } = await import('../records/log/hoursLeft.ts')
  await time.passes(3 * SECOND)
  expect(hoursLeft.us.shiftHoursRemaining).toBe(14 * HOUR)
})

test('a driver at the wheel who adds an earlier drive to his log sees at once what it takes from his hours', async () => {
  const { time, app } = await signedInAt('10:00:10')
  await app.setCurrentDuty(DRIVING)
  await time.passes(5 * SECOND)
  const { hoursLeft } = await import('../records/log/hoursLeft.ts')
  const before = hoursLeft.us.shiftHoursRemaining!
  const { layDutyOver } = await import('../elog/layDutyOver.ts')
  const now = roundLastMin(Date.now())
  await layDutyOver({ status: DRIVING, starttime: now - HOUR, endtime: now, city: 'Tulsa', state: 'OK' })
  await time.passes(2 * SECOND)
  expect(before - hoursLeft.us.shiftHoursRemaining!).toBeGreaterThan(HOUR - 2 * MINUTE)
})

test('who puts yesterday right has its violations right at once', async () => {
  const { time } = await signedInAt('10:00:10')
  const { changeDay, NO_CHANGE, readDay } = await import('../elog/changeDay.ts')
  const { rowsOf, textOf } = await import('../elog/testing/testLog.ts')
  const { dayDelta, todayMidnight } = await import('../core/time/clock.ts')
  const yesterday = dayDelta(todayMidnight(), -1)
  const reads = async (log: string) => {
    const plan = (rows: ElogRow[]) => ({ ...NO_CHANGE, deletes: rows, inserts: rowsOf(log, yesterday) })
    await changeDay(yesterday, plan, { mayCutDriving: 'copy of the server' })
    await time.passes(5 * SECOND)
    return textOf(await readDay(yesterday), yesterday)
  }
  expect(await reads('off 0-4, on 4-19, drive 19-20, off 20-24')).toContain('violation')
  expect(await reads('off 0-4, on 4-19, off 19-24')).not.toContain('violation')
})
