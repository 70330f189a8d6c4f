/*
 * Runs the link to an old device over the device's own Wi-Fi, on a simulated day.
 * `overAccessPoint` brings the phone onto that Wi-Fi; from there a test disturbs the phone, the
 * device or the settings, lets time pass, and looks at what the device, the server and the app's
 * records have got. The waits follow the turns and timeouts of `alternation.ts` and `socket.ts`,
 * so a change of those lengths can break a test here.
 */
import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { type Day, isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { setFobIDForAssetID } from '../../config/lookups/assets.ts'
import { storeSettings } from '../../config/settings.ts'
import { setConnection } from '../../core/screen/connection.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { hearing, linkOpened } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { linkState } from '../linkState.ts'
import { beginDevicesTurn, giveWifiToDevice, isInternetsTurn } from '../wifiTurns.ts'
import { resetByWebServer } from './webReset.ts'

/** A driver off duty, whose phone is on the Wi-Fi of the truck's old device. */
async function overAccessPoint(wish: Parameters<typeof linkedDay>[0] = {}) {
  const day = await linkedDay({ engineDevice: 'IOSiX Wi-Fi', ...wish })
  await giveWifiToDevice()
  // Covers the joining and also the 2.5 s that `open` in `socket.ts` waits when nothing is routed.
  await day.time.passes(10 * SECOND)
  return day
}

/**
 * Leaves the phone with Wi-Fi alone, the case in which `keepTurns` starts the turns by itself.
 */
function hasOnlyWifi({ phone }: Day): void {
  phone.network.switchTo('wifi')
  setConnection({ hasCellConnection: false })
}

test('a phone without cellular hears the engine and reaches the carrier in turns, all drive long', async () => {
  const day = await overAccessPoint()
  const { driver, server, truck, time } = day
  hasOnlyWifi(day)
  await driver.goes(ON_DUTY)
  truck.drive()

  const silences: number[] = []
  for (let minute = 0; minute < 40; minute++) {
    await time.passes(MINUTE)
    const last = server.holdings.received.positions!.at(-1) as { at: number }
    silences.push(Date.now() - Math.max(last.at, 0))
  }
  expect(server.duties()).toEqual([OFF_DUTY, DRIVING])
  // By default the device's turn lasts 150 s in fast motion, and queued positions go out 10 s into
  // the internet's turn: some 160 s without news stay below the 3 minutes. The first two minutes
  // are left out, as the turns have yet to settle.
  expect(Math.max(...silences.slice(2))).toBeLessThan(3 * MINUTE)
  // A whole internet's turn in motion would be 150 s, more than is allowed here. Without cellular,
  // `lookAtDevice` ends it at its first look, after 30 s.
  expect(Date.now() - hearing.spokeAt).toBeLessThan(2 * MINUTE)
})

const TROUBLES = {
  'the connection breaks': ({ device }) => device.dropsLink(),
  'the truck is out of range': ({ device }) => device.leavesRange(),
  'the device is unplugged': ({ device }) => device.unplug(),
  "the phone's Wi-Fi is off": ({ phone }) => Object.assign(phone.wifi, { on: false }),
  'the phone changes its network': ({ phone }) => Object.assign(phone.wifi, { joined: 'Diner' }),
} satisfies Record<string, (day: Day) => unknown>

test.each(Object.entries(TROUBLES))('the link comes back after %s', async (_, begin) => {
  const day = await overAccessPoint()
  expect(isLinked()).toBe(true)
  await day.driver.goes(ON_DUTY)
  begin(day)
  await day.time.passes(2 * MINUTE)
  // Rules out one thing only: a device that is heard while the phone's Wi-Fi is off. After the
  // other troubles the link may already be back.
  expect(day.device.isHeard() && !day.phone.wifi.on).toBe(false)
  day.phone.wifi.on = true
  day.device.plugIn()
  day.device.comesInRange()
  await day.time.passes(90 * SECOND)
  expect(isLinked()).toBe(true)
})

test('a line that breaks off with its connection is never read', async () => {
  const { device, time, truck } = await overAccessPoint()
  truck.startEngine()
  await time.passes(2 * SECOND)
  expect(firmware.ioSixFwVersion).toBe(118)
  // The text has no line end. If it were kept and joined to what the next connection brings, the
  // version read from it could differ from 118.
  device.says(
    `Data: 1,${truck.state.vin},650,0,412618.400,0,9874.20,0,14.1,06/10/26,12:00:01,37,-94,0,116,9,312,0.9,103,11`,
  )
  device.dropsLink()
  await time.passes(50 * SECOND)
  expect([isLinked(), firmware.ioSixFwVersion]).toEqual([true, 118])
})

test('no noise sticks the link or starts an update', async () => {
  const { device, time } = await overAccessPoint()
  // Mixes random text with the beginnings of real lines and with line ends, so that some pieces
  // get past the first look at a line. The fixed seed gives the same 60 samples at each run.
  const noise = fc.array(
    fc.oneof(
      fc.string({ unit: 'binary' }),
      fc.constantFrom('Data: ', 'Record: ', 'Buffer: ', 'Flash:', 'DEBUG: ', '\r\n', '\r', ',,,,1,', '65535'),
    ),
  )
  for (const pieces of fc.sample(noise, { seed: 15, numRuns: 60 })) {
    device.says(pieces.join(''))
    await time.passes(SECOND)
  }
  await time.passes(MINUTE)
  expect([isLinked(), firmware.updateBegunAt]).toEqual([true, 0])
})

test('the access point gives way to a device that speaks over Bluetooth LE', async () => {
  const { device, phone, time } = await overAccessPoint()
  // Reports such a link without any Bluetooth device: the Wi-Fi must be left and forgotten on that
  // word alone.
  linkOpened('Bluetooth LE')
  await time.passes(2 * SECOND)
  expect([device.isHeard(), phone.wifi.joined, phone.wifi.known.size]).toEqual([false, '', 0])
})

test("another truck's device is left alone", async () => {
  const { device, phone, time } = await linkedDay({
    engineDevice: 'IOSiX Wi-Fi',
    settings: { AllowConnectToPluginsNotPairedToAsset: 0 },
  })
  setFobIDForAssetID(routeData.routeTractorID, '50002')
  setFobIDForAssetID(42, device.serial)
  // The phone is on the device's network from the start, so silence can't come from a failure to
  // join. The serial belongs to asset 42, not to the route's tractor.
  phone.wifi.joined = `IOSiX ELD: ${device.serial}`
  await giveWifiToDevice()
  await time.passes(MINUTE)
  expect(device.isHeard()).toBe(false)
})

test('an update of the device holds the internet’s turn off, and the turns go on after it', async () => {
  const { time } = await overAccessPoint()
  beginDevicesTurn()
  firmware.updateBegunAt = Date.now()
  // Longer than the default minute of the device's turn: at its end the update makes the turn
  // begin again, at 60 s. With the update over, that second turn ends at 120 s, and the look at
  // 150 s finds the internet's turn.
  await time.passes(90 * SECOND)
  expect([isInternetsTurn(), linkState.mayJoinDevice]).toEqual([false, true])
  firmware.updateBegunAt = 0
  await time.passes(MINUTE)
  expect(isInternetsTurn()).toBe(true)
})

test.each([0, 1, 2])('the link of family %i takes no turns', async (family) => {
  const { time } = await linkedDay({ engineDevice: false, settings: { PendingEngineConnection: family } })
  await storeSettings({ ENABLE_ENGINE_CONNECTION: family })
  // Set beforehand, so that a turn which took the permission away would show.
  linkState.mayJoinDevice = true
  beginDevicesTurn()
  await time.passes(2 * MINUTE)
  expect([isInternetsTurn(), linkState.mayJoinDevice]).toEqual([false, true])
})

// Each refused case differs in one thing from the first, whose values are the defaults below:
// allowed, version 312, standing still.
test.each([
  { when: 'the carrier allows it', reset: true },
  { when: 'the carrier doesn’t', allowed: 0, reset: false },
  { when: 'the device is too old for it', version: '118', reset: false },
  { when: 'the truck rolls', kmh: 20, reset: false },
])(
  'a reset by the web server, when $when: $reset',
  async ({ allowed = 1, version = '312', kmh = 0, reset }) => {
    const { device, phone, time, truck } = await overAccessPoint()
    device.setUp.firmware = version
    await storeSettings({ CALL_RESET_PHP: allowed, DUAL_COMM_DEVICE_LIST: '["Pixel 8"]' })
    const route = vi.spyOn(phone.networkBinder, 'route')
    if (kmh) truck.driveAt(kmh)
    await time.passes(20 * SECOND)
    void resetByWebServer()
    await time.passes(5 * SECOND)
    expect([device.commands.includes('GET /reset.php'), route.mock.calls.length > 0]).toEqual([reset, reset])
    // Gives the routing time to end: left in place, it would keep sending the device's address
    // over its Wi-Fi.
    await time.passes(20 * SECOND)
    expect(phone.networkBinder.routed).toBeUndefined()
  },
)
