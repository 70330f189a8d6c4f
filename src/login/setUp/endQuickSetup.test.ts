import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { SECOND } from '../../core/text/units.ts'
import { lte } from '../../records/carrier/lte.ts'
import { doneQuickStart } from './doneQuickStart.ts'
import { endQuickSetup } from './endQuickSetup.ts'
import { openQuickSetup } from './openQuickSetup.ts'
import { storeOption } from './options/options.ts'

test('what the driver told without a network outlasts the exit that follows, and goes to his carrier', async () => {
  const { phone, server, time } = await simulatedDay()
  await storeSettings({ KEEP_DISPLAY_ON: 1, APP_ABNORMALLY_EXITED: 1 })
  server.goesAway()
  openQuickSetup(false)
  lte.companyCity = 'Carthage'
  storeOption('KEEP_DISPLAY_ON', 0)
  await doneQuickStart()
  endQuickSetup()
  await time.passes(SECOND)
  expect(phone.screen.awake).toBe(false)

  phone.dialogs.answer('Close')
  await time.passes(11 * SECOND)
  expect([phone.lifeCycle.exited, configNumber('APP_ABNORMALLY_EXITED')]).toEqual([true, 0])
  const kept = await phone.files.readText(snapshotFile(getPeopleID()))
  expect(kept).toMatchObject({
    ok: true,
    value: expect.stringMatching(/"companyCity":"Carthage".*"changes":1/),
  })
})
