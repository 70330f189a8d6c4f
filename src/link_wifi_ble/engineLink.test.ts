import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { MINUTE } from '../core/units.ts'

test('the app finds the device by itself', async () => {
  const { device, time } = await simulatedDay({ engineDevice: true })
  await time.passes(MINUTE)
  expect(device.isHeard()).toBe(true)
})
