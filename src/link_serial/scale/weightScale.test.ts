/*
 * Plays the scale against a simulated truck and phone: at first only a device with the wrong name
 * is paired, then the scale joins, and at last the doser takes over the one serial connection.
 * Whether the engine device is heard shows who holds that connection at each stage.
 */
import { expect, test } from 'vitest'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { additiveDoser } from '../../../sim/truck/devices/serial/additiveDoser.ts'
import { weightScale } from '../../../sim/truck/devices/serial/weightScale.ts'
import { SECOND } from '../../core/text/units.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { STATUS } from '../doser/dialogue.ts'
import { quor } from '../doser/quor.ts'
import { talkToDoser } from '../doser/talkToDoser.ts'
import { connectToWeightDevice, disconnectWeightDevice } from './weightScale.ts'

test('the first call finds the scale, the second one reads it, and the engine link comes back', async () => {
  const { time, phone, device } = await linkedDay({ engineDevice: 'OBD-II' })
  const [scale, doser] = [weightScale(), additiveDoser()]
  // The name holds RNBT but doesn't begin with it, so neither call finds a scale.
  const other = { ...scale.device, name: 'XRNBT', address: 'X' }
  phone.bluetoothSerial.devices.push(other)
  await connectToWeightDevice()
  await connectToWeightDevice()
  expect(engineLink.btLog).toMatch(/^Missing Device Name<br>Missing Device Name<br>/)

  scale.joins(phone.bluetoothSerial)
  // Only stores the address, so the engine keeps the link until the next call.
  await connectToWeightDevice()
  expect(device.isHeard()).toBe(true)
  await connectToWeightDevice()
  await time.passes(3 * SECOND)
  expect(engineLink.btLog).toContain('RX: 1280.0 lb<br>')
  expect(device.isHeard()).toBe(false)

  // The doser takes the client over, and the scale's page closes meanwhile.
  doser.joins(phone.bluetoothSerial)
  quor.address = doser.device.address
  await talkToDoser(STATUS)
  await time.passes(2 * SECOND)
  // Closes an accessory that no longer holds the connection: the doser must still get its 45
  // percent.
  disconnectWeightDevice()
  await time.passes(4 * SECOND)
  expect([quor.additiveAvailablePercent, device.isHeard()]).toEqual([45, false])
  await time.passes(20 * SECOND)
  expect(device.isHeard()).toBe(true)
})
