/*
 * Tells of a morning on which the server can't be reached: the phone's log goes on without it, and
 * the duties of that time arrive within an hour of its return.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../src/records/log/elogRow.ts'
import { lastPosition } from '../src/records/route/lastPosition.ts'
import { simulatedDay } from './day.ts'

test('a morning without the server reaches it when it is back', async () => {
  const { driver, server, time, truck } = await simulatedDay()

  server.goesAway()
  await driver.goes(ON_DUTY)
  expect(lastPosition.city).toBe('Joplin')
  await time.passes(30 * MINUTE)
  await driver.goes(DRIVING)
  truck.drive()
  await time.passes(2 * HOUR)
  expect(await driver.log()).toBe('off 0-7, on 7-7:30, drive 7:30-9:31')
  // The server still has only the duty from before it went away.
  expect(server.duties()).toEqual([OFF_DUTY])

  server.comesBack()
  await time.passes(HOUR)
  expect(server.duties()).toEqual([OFF_DUTY, ON_DUTY, DRIVING])
})
