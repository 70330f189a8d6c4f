import { expect, test } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { setLoginStatus } from '../../../config/signIn.ts'
import { flushDeviceLog, openLogNumber } from '../../../core/deviceLog.ts'
import { MINUTE } from '../../../core/text/units.ts'

test('each drive with nobody signed in leaves one line in the device log', async () => {
  const { phone, truck, time } = await simulatedDay({ engineDevice: true })
  async function linesAfterADrive() {
    truck.drive()
    await time.passes(6 * MINUTE)
    truck.brake()
    await time.passes(7 * MINUTE)
    await flushDeviceLog()
    const log = await phone.files.readText(`storage/hosbackupdata/DiagnosticLive-${openLogNumber}.txt`)
    return log.ok ? log.value.split('IN motion logged out:').length - 1 : 0
  }

  truck.startEngine()
  expect(await linesAfterADrive()).toBe(0)
  setLoginStatus(false)
  expect(await linesAfterADrive()).toBe(1)
  expect(await linesAfterADrive()).toBe(2)
})
