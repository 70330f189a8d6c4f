import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'

test.each(['01:00', '07:00', '23:00'])('the bench has its two weeks judged at %s', async (hour) => {
  await simulatedDay({ from: `2026-06-10T${hour}` })
  const { timeOfMinute } = await import('./bench.ts')
  expect(await timeOfMinute()).toBeGreaterThanOrEqual(0)
})
