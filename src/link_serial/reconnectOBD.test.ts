import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { busy } from '../core/screen/prompts/busy.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { closeObd } from '../link_wifi_ble/engineLink.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { reconnectOBD } from './reconnectOBD.ts'

test('a tap brings back a link that nothing else would, and the screen is free again', async () => {
  const { driver, time } = await simulatedDay({ engineDevice: true })
  await driver.goes(SLEEPER)
  await time.passes(MINUTE)
  closeObd()
  await time.passes(2 * MINUTE)
  expect(engineHeard()).not.toBe('talks')

  void reconnectOBD()
  expect(busy.isShown).toBe(true)
  await time.passes(40 * SECOND)
  expect([engineHeard() === 'talks', busy.isShown]).toEqual([true, false])
})
