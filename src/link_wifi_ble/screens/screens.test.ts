/*
 * Tests the two pages on which a driver looks into his engine device: the check with its dashboard
 * odometer, and the guides for a device in trouble. Each test works on a simulated day with a
 * linked device and reads the outcome from the event log, the carrier's holdings or the shared
 * records. The check has to be opened before its result or odometer means anything, and what
 * `openDeviceCheck` returns ends it.
 */
import { expect, test } from 'vitest'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { db } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { resetToPages, topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { wiFiOnly } from '../linkState.ts'
import { openDeviceCheckPage } from '../wifi/setUpHelp.ts'
import {
  checkResult,
  deviceCheck,
  forgetDashboardOdometer,
  openDeviceCheck,
  saveDashboardOdometer,
} from './deviceCheck.ts'
import { finishGuide, hasHint, toggleGuide } from './pluginTrouble.ts'

const notes = async (like: string) =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog WHERE msg LIKE ?', [like])).map(({ msg }) => msg)

/**
 * The engine must run, because the check counts a device as found only when it tells revolutions
 * other than 0.
 */
async function openedCheck(make: 'IOSiX' | 'IOSiX Wi-Fi' | 'USB' = 'IOSiX') {
  const day = await linkedDay({ engineDevice: make })
  day.truck.startEngine()
  await day.time.passes(10 * SECOND)
  await resetToPages('home')
  void openDeviceCheckPage()
  await day.time.settled()
  return { ...day, close: openDeviceCheck() }
}

test.each(['IOSiX', 'IOSiX Wi-Fi'] as const)(
  'the check finds the device of the make %s anew',
  async (make) => {
    const { time, close } = await openedCheck(make)
    // Opening sets the revolutions back to 0, so even a device that was linked a moment ago is
    // searched for at first.
    expect([topPage(), checkResult()]).toEqual(['checkiosixplugin', 'searching'])
    await time.passes(2 * MINUTE)
    expect(checkResult()).toBe('found')
    close()
    expect(await notes('Checking Plugin%')).toEqual(['Checking Plugin 06/10/2026'])
  },
)

test('a phone whose device hangs on USB has its Wi-Fi back for the check', async () => {
  const { phone, time } = await openedCheck('USB')
  await time.passes(MINUTE)
  // Opening the page has switched the Wi-Fi off, and a link over USB doesn't need it. The check
  // itself has to turn it on.
  expect([await phone.wifi.isOn(), checkResult()]).toEqual([true, 'found'])
})

test('a truck without a device goes on being searched for, and the choice of network comes back', async () => {
  await storeSettings({ USE_WIFI_DIRECT: 1 })
  const { device, time, close } = await openedCheck()
  await storeSettings({ USE_WIFI_DIRECT: 1 })
  device.unplug()
  await time.passes(MINUTE)
  // During the trial `wiFiOnly()` is true in spite of the stored 1. Closing the check lets the
  // stored choice count again.
  expect([checkResult(), wiFiOnly()]).toEqual(['searching', true])
  close()
  expect(wiFiOnly()).toBe(false)
})

// What is typed is in the driver's own unit, what is stored is in miles: 160.9 km / 1.609 = 100
// miles.
test.each([
  { metric: 0, typed: 250_000, dash: 250_000 },
  { metric: 1, typed: 160.9, dash: 100 },
])('a dashboard of $typed is stored as $dash miles', async ({ metric, typed, dash }) => {
  const { time, server } = await openedCheck()
  await storeSettings({ METRIC: metric })
  await time.passes(MINUTE)
  deviceCheck.dashBoardOffset = typed
  expect(saveDashboardOdometer()).toBe(true)
  await time.settled()
  expect(server.holdings.assets[0]).toMatchObject({ DOD: dash, EOD: obdData.lastTruckDistance })
  // The page closes a second after saving, so the carrier's figures are looked at before and the
  // page after.
  await time.passes(SECOND)
  expect(topPage()).toBe('home')
})

test('an empty field stores nothing; a reset ends the offset', async () => {
  const { time, server } = await openedCheck()
  const before = server.holdings.assets[0].DOD
  deviceCheck.dashBoardOffset = ''
  expect(saveDashboardOdometer()).toBe(false)
  await time.settled()
  expect(server.holdings.assets[0].DOD).toBe(before)
  // A reset sends 0 for both odometers, which leaves no difference between them to add later.
  forgetDashboardOdometer()
  await time.settled()
  expect(server.holdings.assets[0]).toMatchObject({ DOD: 0, EOD: 0 })
})

type Trouble = { isLost?: boolean; isTimeStuck?: boolean; findsNoSatellites?: boolean }

// With two troubles at once, the clock comes first and is the only one noted. The empty row has a
// device that talks, so there is no guide and no note.
test.each<[Trouble, string[]]>([
  [
    { isTimeStuck: true, findsNoSatellites: true },
    ['Completed troubleshooting for Timestamp Processing Issue'],
  ],
  [{ findsNoSatellites: true }, ['Completed troubleshooting for Connection to the Satillite Issue']],
  [{ isLost: true }, ['Completed troubleshooting for Engine Connection Issue']],
  [{}, []],
])('with %o the followed guide is noted', async ({ isLost, ...trouble }: Trouble, noted) => {
  const { device } = await linkedDay()
  if (isLost) device.dropsLink()
  Object.assign(engineLink, trouble)
  // Opens the panel. `finishGuide` toggles it again, which is why it must be closed at the end.
  toggleGuide()
  await finishGuide()
  expect([await notes('Completed%'), engineLink.showPluginTrouble]).toEqual([noted, false])
  // Finishing the guide on the clock clears the mark, so the device counts as working again; in
  // the other rows it wasn't set.
  expect(engineLink.isTimeStuck).toBe(false)
})

test('once he has found the panel, the hint that points at it stays away', async () => {
  await linkedDay()
  expect(hasHint()).toBe(true)
  // The first call opens the panel and the second closes it. The hint depends on a stored setting
  // and not on the open panel, so it doesn't return.
  toggleGuide()
  toggleGuide()
  expect(hasHint()).toBe(false)
})
