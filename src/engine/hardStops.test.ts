/*
 * Of two stops at the same moment only the first counts, but a last stop that now lies in the
 * future must not block a new one.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { HOUR, SECOND } from '../core/text/units.ts'
import { noteHardStop } from './hardStops.ts'

test("a hard stop is noted also in the hour after the phone's clock was set back by one", async () => {
  const { time } = await simulatedDay()
  const brakes = () => noteHardStop(() => '')
  expect([brakes(), brakes()]).toEqual([true, false])
  time.sleeps(-HOUR)
  expect(brakes()).toBe(true)
  await time.passes(10 * SECOND)
})
