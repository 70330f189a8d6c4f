import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { newHandset, startApp } from '../../sim/restart/startApp.ts'
import { steppedTime } from '../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { roundLastMin } from '../core/time/clock.ts'
import { timezoneList } from '../records/app/timezoneList.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'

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
