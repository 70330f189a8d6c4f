/*
 * Sets a simulated phone's clock three days ahead and back again, and checks that it has a route
 * day for today.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { DAY_UNIX, MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { getTodayList } from '../../records/route/jobList.ts'

test('after a clock that ran days ahead the driver adds his stops to today, also without a network', async () => {
  const { driver, server, time } = await simulatedDay()
  time.sleeps(3 * DAY_UNIX)
  await time.passes(2 * MINUTE)
  // Gone before the clock goes back, so the server can't supply today's route afterwards.
  server.goesAway()
  time.sleeps(-3 * DAY_UNIX)
  await time.passes(MINUTE)
  driver.answers('The clock is right')
  await time.passes(3 * MINUTE)
  expect(getTodayList()?.routeDay).toBe(todayMidnight())
})
