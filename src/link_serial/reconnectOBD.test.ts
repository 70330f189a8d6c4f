/*
 * Checks that a tap reconnects a device which the app leaves alone while the driver is in the
 * berth.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { busy } from '../core/screen/prompts/busy.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { reconnectOBD } from './reconnectOBD.ts'

test('in the berth nothing looks for a device until the driver taps, and the screen is free again', async () => {
  const { cab, driver, time } = await simulatedDay({ settings: { PendingEngineConnection: 3 } })
  await driver.goes(SLEEPER)
  const device = cab.fit('IOSiX')
  await time.passes(3 * MINUTE)
  expect(device.isHeard()).toBe(false)

  // Not awaited, as simulated time moves only below. The busy screen must already show before the
  // first wait.
  void reconnectOBD()
  expect(busy.isShown).toBe(true)
  await time.passes(40 * SECOND)
  expect([device.isHeard(), busy.isShown]).toEqual([true, false])
})
