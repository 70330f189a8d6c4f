/*
 * Checks that a run which is dead can no longer empty the engine device's history, and that the
 * next run on the same handset and carrier can connect to that device.
 */
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { steppedTime } from '../time.ts'
import { cabOf, newHandset, startApp } from './startApp.ts'

const DATA = { service: '0001', characteristic: '0001' }

test('a killed app deletes nothing on the device, and the truck drives on into the next run', async () => {
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const { phone, life } = await startApp(handset, carrier, { engineDevice: true })
  const { truck, device } = cabOf(carrier)
  truck.drive()
  await time.passes(5 * SECOND)

  life.ends()
  await phone.bluetoothLe.connect(device.address, () => undefined)
  // Not awaited, because in a dead run `write` gives a promise that never settles. `connect` above
  // isn't silenced at death, so it can be awaited.
  void phone.bluetoothLe.write(device.address, DATA, new TextEncoder().encode('\0DELETE,100\r\n'), 'answered')
  const next = await startApp(handset, carrier, { engineDevice: true })
  await time.passes(MINUTE)
  expect(device.history.held.map(({ kind }) => kind)).toEqual([
    'power on',
    'engine on',
    'periodic',
    'periodic',
  ])
  expect((await next.phone.bluetoothLe.connect(device.address, () => undefined)).ok).toBe(true)
})
