/*
 * Checks that a line logged just before a restart can already be read from the log file when the
 * simulated phone reloads.
 */
import { expect, test } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { phone, usePhone } from '../platform/phone.ts'
import { endingInOrder } from './lifeCycle.ts'

test('what was logged is in its file before the app starts anew', async () => {
  const own = simulatedPhone()
  // The read begins in `reload` itself, and `atReload` settles with its result. A line written
  // later would be missing.
  const atReload = new Promise((found) => {
    own.lifeCycle.reload = () => found(own.files.readText('storage/hosbackupdata/DiagnosticLive-0.txt'))
  })
  usePhone(endingInOrder(own))
  deviceLog('The last word', 'always')
  phone.lifeCycle.reload()
  expect(await atReload).toMatchObject({ ok: true, value: expect.stringContaining('The last word') })
})
