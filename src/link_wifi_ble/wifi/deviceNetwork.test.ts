/*
 * Plays days on which an old engine device, with a Wi-Fi of its own, is in range of the phone. The
 * tests call the functions that join, leave or reset over that network, move the clock on, and
 * then read the simulated phone's `joined` and `known` networks or the state in `engineLink`. The
 * waits are matched to the delays in the code, such as the 20 seconds between joins and the 1.5
 * second steps of a reset.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setFobIDForAssetID } from '../../config/lookups/assets.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { refused } from '../../platform/tried.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { findOldDevices } from '../devices/nearDevices.ts'
import folder from '../start.ts'
import { giveWifiToDevice, giveWifiToInternet } from '../wifiTurns.ts'
import { joinDeviceWifi } from './deviceNetwork.ts'
import { initialReset } from './initialReset.ts'

const OLD = 'IOSiX ELD: 12345'

/**
 * Android 9 is the default because `mayJoinNetworks` refuses from 10 on. The device's serial is
 * also given to the driver's truck, or the phone would take it for a neighbour's.
 */
async function nearOldDevice(version = '9') {
  const day = await simulatedDay({ settings: { PendingEngineConnection: 3 } })
  const details = { ...(await day.phone.device.details()), version }
  day.phone.device.details = async () => details
  day.phone.wifi.inRange = [{ name: OLD, signal: 1 }]
  setFobIDForAssetID(routeData.routeTractorID, '12345')
  return day
}

test('only the very device counts as saved, and is taken', async () => {
  const { phone } = await nearOldDevice()
  // 1234 is the beginning of 12345, so a comparison by prefix would wrongly call it saved.
  phone.wifi.inRange.push(
    { name: 'IOSiX ELD: 1234', signal: 1 },
    { name: 'IOSiX ELD: 123', signal: -1 },
    { name: 'Diner', signal: 1 },
  )
  phone.wifi.known.add(`"${OLD}"`)
  await findOldDevices()
  expect(engineLink.devices.map(({ serial, saved }) => `${serial} ${saved}`)).toEqual([
    '12345 true',
    '1234 false',
  ])
  expect(configText('MODEM_NAME')).toBe(OLD)
})

// `as const` keeps `S` and the empty string as literal types, so that they fit
// `tabletPair.pluginType`.
test.each([
  { version: '9', pluginType: '', joined: OLD },
  { version: '10', pluginType: '', joined: '' },
  { version: '9', pluginType: 'S', joined: '' },
] as const)(
  'Android $version, paired "$pluginType", joins "$joined"',
  async ({ version, pluginType, joined }) => {
    const { phone, time } = await nearOldDevice(version)
    await storeSettings({ CONFIRM_TRUCK_CHANGE: 1 })
    tabletPair.pluginType = pluginType
    await giveWifiToDevice()
    await time.passes(10 * SECOND)
    expect(phone.wifi.joined).toBe(joined)
  },
)

test.each([
  ['12345', true],
  ['54321', false],
])('with device %s in his truck, the network of 12345 is added: %s', async (own, isAdded) => {
  const { phone, time } = await nearOldDevice()
  setFobIDForAssetID(routeData.routeTractorID, own)
  // `joinDeviceWifi` ignores a call within 20 seconds of the last attempt; after 21, one made at
  // the start of the day no longer holds this call off.
  await time.passes(21 * SECOND)
  await joinDeviceWifi(OLD)
  expect(phone.wifi.known.has(OLD)).toBe(isAdded)
})

test('a network that the phone couldn’t add is tried again at once', async () => {
  const { phone, time } = await nearOldDevice()
  await time.passes(21 * SECOND)
  // Only the first `add` is refused. That sets `triedAt` back to 0, so the second call gets
  // through without a wait and reaches the real `add`.
  vi.spyOn(phone.wifi, 'add').mockResolvedValueOnce(refused('failed'))
  await joinDeviceWifi(OLD)
  await joinDeviceWifi(OLD)
  expect(phone.wifi.known.has(OLD)).toBe(true)
})

test.each([
  [OLD, ''],
  ['Diner', 'Diner'],
])('a phone that starts on "%s" is left on "%s"', async (name, left) => {
  const { phone, time } = await nearOldDevice()
  phone.wifi.joined = name
  void giveWifiToInternet()
  await time.passes(9 * SECOND)
  expect(phone.wifi.joined).toBe(left)
})

test('a phone that joins the device’s Wi-Fi again by itself after its start leaves it again', async () => {
  const { phone, time } = await nearOldDevice()
  folder.start()
  await time.passes(SECOND)
  // Set directly, as if the phone had joined without the app.
  phone.wifi.joined = OLD
  await time.passes(3 * SECOND)
  expect(phone.wifi.joined).toBe('')
})

test('a reset that finds the truck rolling is still to be done', async () => {
  const { phone, time } = await nearOldDevice()
  await storeSettings({ MODEM_NAME: OLD, ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: 1 })
  engineLink.initialResetComplete = 0
  void initialReset()
  // The speed comes after the call on purpose: `initialReset` runs its first checks before its
  // first `await`, so the truck starts to roll with the reset already under way.
  obdData.rawSpeed = 20
  await time.passes(30 * SECOND)
  expect([phone.wifi.known.has(OLD), engineLink.initialResetComplete]).toEqual([false, 0])
})

test('a reset on an iPhone stays to be done until the driver has joined the device’s Wi-Fi', async () => {
  const { phone, time } = await nearOldDevice()
  const details = { ...(await phone.device.details()), platform: 'iPhone' as const }
  phone.device.details = async () => details
  await storeSettings({ MODEM_NAME: OLD, ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: 1 })
  engineLink.initialResetComplete = 0
  void initialReset()
  // On an iPhone adding the network is refused, which must not count as done. The reset goes on to
  // poll 20 times, 1.5 seconds apart, so a join by hand after 10 seconds is still noticed.
  await time.passes(10 * SECOND)
  expect(engineLink.initialResetComplete).toBe(0)
  phone.wifi.joined = OLD
  await time.passes(5 * SECOND)
  expect(engineLink.initialResetComplete).toBe(1)
})

test('a reset joins the access point and forgets it afterwards', async () => {
  const { phone, time } = await nearOldDevice()
  await storeSettings({ MODEM_NAME: OLD, ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: 1 })
  void initialReset()
  // Three steps of 1.5 seconds lead to the first poll at 4.5 seconds. The network is forgotten 5
  // seconds after the reset, well within the minute below.
  await time.passes(5 * SECOND)
  expect([phone.wifi.joined, engineLink.initialResetComplete]).toEqual([OLD, 1])
  await time.passes(MINUTE)
  expect(phone.wifi.known.has(OLD)).toBe(false)
})
