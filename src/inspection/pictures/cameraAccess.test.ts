/*
 * Checks on a simulated phone that a refused camera is first only noticed, and that `testCamera`
 * then explains and asks.
 */
import { expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { usePhone } from '../../platform/phone.ts'
import { cameraAccess, prepareCamera, testCamera } from './cameraAccess.ts'

test('a driver who refused the camera can allow it from the menu', async () => {
  const phone = simulatedPhone()
  usePhone(phone)
  phone.media.driver.allows = false
  await prepareCamera()
  // Looking up the permission opens no dialog.
  expect([cameraAccess.cameraReady, phone.dialogs.open]).toEqual([false, []])

  const testing = testCamera()
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: 'INITIALIZE CAMERA' }])
  // Allowed before the answer, because the phone is asked right after it.
  phone.media.driver.allows = true
  phone.dialogs.answer('Initialize')
  await testing
  expect(cameraAccess.cameraReady).toBe(true)
})
