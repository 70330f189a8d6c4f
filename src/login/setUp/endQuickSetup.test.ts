/*
 * Ends the set-up in a simulated day whose server is away. The changed profile must reach the
 * snapshot on the phone, and the app must go on without a dialog, an exit or a reload.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { lte } from '../../records/carrier/lte.ts'
import { doneQuickStart } from './doneQuickStart.ts'
import { endQuickSetup } from './endQuickSetup.ts'
import { openQuickSetup } from './openQuickSetup.ts'
import { storeOption } from './options/options.ts'

test('what the driver told without a network outlasts a killed app; a screen that may sleep again ends nothing', async () => {
  const { phone, server, time } = await simulatedDay()
  await storeSettings({ KEEP_DISPLAY_ON: 1 })
  server.goesAway()
  openQuickSetup(false)
  lte.companyCity = 'Carthage'
  storeOption('KEEP_DISPLAY_ON', 0)
  await doneQuickStart()
  endQuickSetup()
  // `endQuickSetup` doesn't wait for the snapshot to be written, so the test gives it a second.
  await time.passes(SECOND)
  const kept = await phone.files.readText(snapshotFile(getPeopleID()))
  expect(kept).toMatchObject({
    ok: true,
    value: expect.stringMatching(/"companyCity":"Carthage".*"changes":1/),
  })

  // A minute also covers the 15 seconds after which `endQuickSetup` may hand the Wi-Fi to the
  // device.
  await time.passes(MINUTE)
  const { exited, reloads } = phone.lifeCycle
  expect([phone.screen.awake, phone.dialogs.open, exited, reloads]).toEqual([false, [], false, 0])
})
