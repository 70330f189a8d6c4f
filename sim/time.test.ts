/*
 * Ten 10-second intervals each ring 8,640 times in 24 hours, 86,400 in all, and none may find the
 * clock moved on, even after the `await null` in its callback.
 */
import { expect, test } from 'vitest'
import { HOUR, SECOND } from '../src/core/text/units.ts'
import { steppedTime } from './time.ts'

test('in a day of timers each runs at its time', async () => {
  const time = steppedTime('2026-03-08T00:00')
  const midnight = Date.now()
  const late: number[] = []
  for (let timer = 0; timer < 10; timer++) {
    let ticks = 0
    setInterval(async () => {
      await null
      late.push(Date.now() - midnight - ++ticks * 10 * SECOND)
    }, 10 * SECOND)
  }
  await time.passes(24 * HOUR)
  expect(late.length).toBe(86_400)
  expect(late.every((ms) => ms === 0)).toBe(true)
})
