/*
 * Races an owner's `resolve` against a five-second guard on stepped time. At three seconds the
 * value arrives; at seven the timeout has already settled the promise with false, so the late call
 * changes nothing.
 */
import { expect, test } from 'vitest'
import { steppedTime } from '../../sim/time.ts'
import { SECOND } from '../core/text/units.ts'
import { deferredTimer } from './deferredTimer.ts'

test.each([
  { owner: 'ends it in time', after: 3 * SECOND, waitersSee: 'done' },
  { owner: 'comes too late', after: 7 * SECOND, waitersSee: false },
])('an owner who $owner: $waitersSee', async ({ after, waitersSee }) => {
  const time = steppedTime()
  const guard = deferredTimer<string>(5 * SECOND)
  setTimeout(() => guard.resolve('done'), after)
  await time.passes(8 * SECOND)
  expect(await guard.promise).toBe(waitersSee)
})
