/*
 * Checks how the update page judges its state, and what opening and leaving it do to the link, the
 * Wi-Fi and a running update. The first test feeds plain states to the status functions; the
 * others open the page in a simulated day and let time pass. There `page.leave()` is called by
 * hand, as no screen is mounted that could do it.
 */
import { expect, test } from 'vitest'
import { isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { programOf } from '../../../sim/truck/devices/iosix/program.ts'
import { db } from '../../config/db.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { leaveUpdatePage, openFwUpdate } from './fwUpdatePage.ts'
import { readyToDownload, statusOf } from './updateStatus.ts'

/**
 * An update is possible here. Each case below changes only what it is about.
 */
const outdated = { current: 312, target: 325, isUpdating: false, hasFailed: false, isReachable: true }

// A failed update may be tried again, but not while one runs. A version of 0 is an unknown one:
// without a target there is nothing to do, and without a current version the page waits.
test.each([
  [{}, 'Waiting', true],
  [{ isReachable: false }, 'Waiting', false],
  [{ hasFailed: true }, 'Update Failed', true],
  [{ hasFailed: true, isUpdating: true }, 'Updating', false],
  [{ current: 325 }, 'Nothing to update', false],
  [{ target: 0 }, 'Nothing to update', false],
  [{ current: 0 }, 'Waiting', false],
])('%o: %s', (change, status, isReady) => {
  const state = { ...outdated, ...change }
  expect([statusOf(state), readyToDownload(state)]).toEqual([status, isReady])
})

test('a device over Bluetooth LE is linked again after a look at the page that sought it on its Wi-Fi', async () => {
  const { driver, phone: handset, time } = await linkedDay()
  await driver.goes(ON_DUTY)
  // Stands for the menu, which switches the Wi-Fi off on the way to the page. Leaving must switch
  // it on again.
  handset.wifi.on = false
  const page = openFwUpdate()
  await time.passes(MINUTE)
  page.leave()
  await time.passes(90 * SECOND)
  expect([isLinked(), handset.wifi.on]).toEqual([true, true])
})

test('a driver who leaves the page ends the update, and can begin it anew', async () => {
  const {
    device,
    driver,
    phone: handset,
    server,
    time,
  } = await linkedDay({
    settings: { UseBLEFWUpdate: 1, UpdateFwAnyDuty: 0 },
  })
  await driver.goes(ON_DUTY)
  // These 100,000 bytes make 6250 records, so the update is still sending when the driver leaves
  // after 20 seconds.
  await phone.files.write('cache/ELDv2-325.bin', programOf('325', { bytes: 100_000 }))
  server.holdings.switches.UPDATE_FW2 = '325'
  await time.passes(MINUTE)

  const page = openFwUpdate()
  while (!page.isReady.value) await time.passes(SECOND)
  handset.dialogs.answer('Yes')
  void page.askAndUpdate()
  await time.passes(20 * SECOND)
  expect(page.status.value).toBe('Updating')
  handset.dialogs.answer('Exit')
  await leaveUpdatePage()
  page.leave()
  await time.passes(MINUTE)
  expect(device.setUp.firmware).toBe('312')

  const again = openFwUpdate()
  // Opening the page has cleared the reason of the broken update. Otherwise this would read
  // 'Update Failed'.
  expect(again.status.value).toBe('Waiting')
  handset.dialogs.answer('Yes')
  void again.askAndUpdate()
  await time.passes(2 * MINUTE)
  expect([device.setUp.firmware, again.status.value]).toEqual(['325', 'Nothing to update'])
  const notes = await db.read<{ msg: string }>("SELECT msg FROM eventlog WHERE msg LIKE '%Firmware%'")
  expect(notes.map(({ msg }) => msg)).toEqual([
    'User requested Firmware Update to 325',
    'User cancelled Firmware Update to 325',
    'User requested Firmware Update to 325',
    'Plugin Firmware updated to version 325',
  ])
})
