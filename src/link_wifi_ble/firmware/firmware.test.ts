/*
 * Runs whole firmware updates in a simulated day with a device, a phone and a server, and judges
 * them by the program that the device runs afterwards, the notes in the event log, the two stamps
 * of a running update and the link. The helpers `overBle` and `overWifi` set up a linked device, a
 * wanted version and an image in the phone's cache. A test then starts the update itself, or lets
 * time pass until the app does. The waits are fitted to the pauses in the update code, so a change
 * of those pauses can move a trouble into another phase.
 */
import { expect, test, vi } from 'vitest'
import { becomesBrowser, type Day, isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { programOf } from '../../../sim/truck/devices/iosix/program.ts'
import { db } from '../../config/db.ts'
import { setFobIDForAssetID } from '../../config/lookups/assets.ts'
import { storeSettings } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { routeData } from '../../records/route/routeData.ts'
import { endRouteToDevice } from '../accessPoint/routing.ts'
import { chooseDevice } from '../ble/chooser.ts'
import { closeLinks } from '../keepLink.ts'
import { giveWifiToDevice } from '../wifiTurns.ts'
import { startDueUpdate } from './dueUpdate.ts'
import { updateOverBle } from './overBle.ts'
import { stopUpdate } from './session.ts'
import { updateOverWifi } from './webServer.ts'

/**
 * Other notes of the event log are dropped, so that a test can compare the whole list and also
 * notice a note too many.
 */
const notes = async () =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog'))
    .map(({ msg }) => msg)
    .filter((msg) => msg.includes('Firmware'))

/**
 * Both are expected to be 0 once no update runs. A stamp that stays behind would make the app
 * believe that one is still going on.
 */
const stamps = () => [firmware.updateBegunAt, firmware.webUploadBegunAt]

/** The truck's device runs firmware 312. The carrier wants 325, and the phone has fetched it. */
async function overBle(image = programOf('325')) {
  const day = await linkedDay({ settings: { UseBLEFWUpdate: 1 } })
  day.server.holdings.switches.UPDATE_FW2 = '325'
  firmware.UPDATE_FW2 = '325'
  // readImage builds this very name from the version. Under any other name the image would count
  // as missing.
  await phone.files.write('cache/ELDv2-325.bin', image)
  return day
}

// Nothing here calls the update: the app has to find it due while time passes. The 5000 bytes make
// 313 records of 16 bytes, the last of them only half filled with program.
test('the device gets its new program by itself, and tells of it afterwards', async () => {
  const { device, time } = await overBle(programOf('325', { bytes: 5000 }))
  await time.passes(2 * MINUTE)
  expect(device.setUp.firmware).toBe('325')
  expect([isLinked(), firmware.ioSixFwVersion, stamps()]).toEqual([true, 325, [0, 0]])
  expect(await notes()).toEqual(['Plugin Firmware updated to version 325'])
})

// The name comes with and without a serial number, and both must lead to an update. The day begins
// with a link, which is closed before the phone turns into a browser, so that chooseDevice has to
// make a new one.
test.each(['IOSiX ELD', 'IOSiX ELD: 98CDAC5E0118'])(
  'a browser gives "%s" its new program, too',
  async (name) => {
    const day = await linkedDay()
    closeLinks()
    becomesBrowser(day, name)
    await storeSettings({ USE_BLE_FW_UPDATE: 1 })
    firmware.UPDATE_FW2 = '325'
    day.server.holdings.switches.UPDATE_FW2 = '325'
    await phone.files.write('cache/ELDv2-325.bin', programOf('325'))
    await chooseDevice()
    await day.time.passes(3 * MINUTE)
    expect([day.device.setUp.firmware, firmware.ioSixFwVersion]).toEqual(['325', 325])
  },
)

const FAILED = 'Plugin Firmware update to version 325 - FAILED'

/**
 * What can go wrong over Bluetooth LE. Cases without `noted` expect no note at all: there the
 * update ends before the first record of the program is sent. Half an image does go out: its 200
 * bytes make 13 records, the last one padded, and the device refuses them at the end.
 */
const TROUBLES = {
  'an empty image': {
    image: new Uint8Array(),
    shown: 'missing on this phone',
    noted: [`${FAILED}. Could not open file.`],
  },
  'half an image': { image: programOf('325').slice(0, 200), shown: 'refused', noted: [FAILED] },
  'a device that refuses': {
    begin: ({ device }) => Object.assign(device.setUp, { refusesProgram: true }),
    shown: 'not ready',
  },
  'a link that breaks off': {
    during: ({ device }) => device.dropsLink(),
    shown: 'broke off',
    noted: [FAILED],
  },
  'a phone that never answers a write': {
    during: ({ phone }) => {
      const { write } = phone.bluetoothLe
      phone.bluetoothLe.write = () => {
        // Only one write hangs. The real function is put back first, so that later writes, such as
        // those of the next link, get their answers.
        phone.bluetoothLe.write = write
        return new Promise(() => undefined)
      }
    },
    shown: 'broke off',
    noted: [FAILED],
  },
  'an update that the watch over stalled ones ends': {
    during: () => {
      firmware.updateBegunAt = 0
    },
    shown: 'broke off',
    noted: [FAILED],
  },
  "another truck's device": {
    begin: async ({ device }) => {
      await storeSettings({ ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: 0 })
      // The route's truck gets another device, and the linked one goes to truck 42. With the
      // setting above at 0, the phone may then neither update this device nor link to it again.
      setFobIDForAssetID(routeData.routeTractorID, 'D4CA6E7130F2')
      setFobIDForAssetID(42, device.serial)
    },
    shown: 'not in your truck',
    isBarred: true,
  },
  'a target that leads out of its folder': {
    begin({ server }) {
      // The slash and the leading dot fail the pattern in readImage, which returns undefined
      // before it touches a file. So the outcome is the same as for an empty image.
      server.holdings.switches.UPDATE_FW2 = '../325'
      firmware.UPDATE_FW2 = '../325'
    },
    shown: 'missing on this phone',
    noted: ['Plugin Firmware update to version ../325 - FAILED. Could not open file.'],
  },
} satisfies Record<string, Trouble>

/**
 * `image` replaces the good one in the cache, `begin` runs before the update and `during` in the
 * midst of it. `shown` is a part of the reason given to the driver. `noted` lists the whole notes
 * over Bluetooth LE, but only their ends in the test by web server, which doesn't run `begin`
 * either.
 */
type Trouble = {
  image?: Uint8Array<ArrayBuffer>
  begin?: (day: Day) => unknown
  during?: (day: Day) => unknown
  shown: string
  noted?: string[]
  /** The phone may not talk to this device at all. */
  isBarred?: boolean
}

test.each(Object.entries<Trouble>(TROUBLES))(
  'over Bluetooth LE, %s leaves the program, and frees the link',
  async (_, { image, begin, during, shown, noted = [], isBarred = false }) => {
    const day = await overBle(image)
    await begin?.(day)
    void updateOverBle()
    // The fixed waits before the first record take 3 + 10 = 13 seconds. So `during` strikes
    // shortly after, when records should be on their way.
    await day.time.passes(14 * SECOND + 100)
    during?.(day)
    await day.time.passes(2.5 * MINUTE)
    expect(firmware.whyUpdateFailed).toContain(shown)
    expect([day.device.setUp.firmware, stamps(), await notes()]).toEqual(['312', [0, 0], noted])
    // The link gets another minute to come back. Only a barred device must stay without one.
    await day.time.passes(MINUTE)
    expect(isLinked()).toBe(!isBarred)
  },
)

/** An old device runs firmware 118, and the carrier wants 119. The new one goes into the free half of its memory. */
async function overWifi(image = programOf('119', { place: 'user1' })) {
  const day = await linkedDay({ engineDevice: 'IOSiX Wi-Fi' })
  await giveWifiToDevice()
  await day.time.passes(20 * SECOND)
  // Old devices take their target from UPDATE_FW, the newer ones above from UPDATE_FW2.
  Object.assign(firmware, { UPDATE_FW: '119', chunkSize: 10_000 })
  day.server.holdings.switches.UPDATE_FW = '119'
  // The name and the place inside the image both say user1. The device runs from the other half,
  // so this one is free.
  await phone.files.write('cache/119.user1.2048.new.3.bin', image)
  return day
}

test('an old device takes nothing over Bluetooth LE, and its link stays free', async () => {
  const { device, time } = await overWifi()
  await storeSettings({ USE_BLE_FW_UPDATE: 1 })
  await time.passes(2 * MINUTE)
  // This shows that an attempt did begin. Without it, the unchanged firmware below could also mean
  // that nothing was tried.
  expect(firmware.lastUpdateBegunAt).toBeGreaterThan(0)
  expect([device.setUp.firmware, stamps(), isLinked()]).toEqual(['118', [0, 0], true])
})

test('the supervisor has an old device updated by its web server', async () => {
  const { device, time } = await overWifi()
  await time.passes(3 * MINUTE)
  expect([device.setUp.firmware, stamps(), isLinked()]).toEqual(['119', [0, 0], true])
})

test.each([
  [true, '119'],
  [false, '118'],
])(
  'while nobody needs the engine, an update that the support forces (%s) leaves %s',
  async (forced, runs) => {
    const { device, server, time } = await linkedDay({ engineDevice: 'IOSiX Wi-Fi' })
    server.holdings.switches.UPDATE_FW = '119'
    await phone.files.write('cache/119.user1.2048.new.3.bin', programOf('119', { place: 'user1' }))
    // No link has told the app which version the device runs, so 118 is entered by hand. While the
    // link isn't wanted, startDueUpdate goes on only if the update is forced: it first gives the
    // Wi-Fi to the device, and a later call begins the update.
    Object.assign(firmware, { UPDATE_FW: '119', ioSixFwVersion: 118, forceFWUpdate: forced })
    await time.passes(3 * MINUTE)
    expect(device.setUp.firmware).toBe(runs)
  },
)

// In chunks of 10,000, the image makes 40 pieces. Pauses of 200 ms add up to about 8 seconds, well
// within the 40 that pass below.
test.each([100, 200])('an old device takes 400 KB by its web server, %i ms a piece', async (pause) => {
  const { device, time } = await overWifi(programOf('119', { place: 'user1', bytes: 400_000 }))
  firmware.downloadPauseTime = pause
  void updateOverWifi()
  await time.passes(40 * SECOND)
  expect([device.setUp.firmware, stamps()]).toEqual(['119', [0, 0]])
  expect(await notes()).toEqual(['Plugin Firmware updated to version 119'])
  await time.passes(MINUTE)
  expect([isLinked(), firmware.ioSixFwVersion]).toEqual([true, 119])
})

// The image for the other half lies in the cache under the name for user1, so the phone finds and
// sends it, and only the device can refuse it.
test.each<[string, Trouble]>([
  [
    'an image for the other half',
    { image: programOf('119', { place: 'user2' }), shown: 'refused', noted: [' - FAILED'] },
  ],
  [
    'an empty image',
    { image: new Uint8Array(), shown: 'missing on this phone', noted: [' - FAILED. Could not open file.'] },
  ],
  [
    'a device that goes away',
    { during: ({ device }) => device.leavesRange(), shown: 'broke off', noted: [' - FAILED'] },
  ],
])('by the web server, %s leaves the program, and the next attempt succeeds', async (_, trouble) => {
  const day = await overWifi(trouble.image)
  void updateOverWifi()
  await day.time.passes(11 * SECOND)
  trouble.during?.(day)
  await day.time.passes(30 * SECOND)
  expect([day.device.setUp.firmware, stamps()]).toEqual(['118', [0, 0]])
  expect(firmware.whyUpdateFailed).toContain(trouble.shown)
  expect(await notes()).toEqual(trouble.noted!.map((end) => `Plugin Firmware update to version 119${end}`))

  // Whatever the trouble was, the device is in range and a good image lies in the cache before the
  // second attempt. The minute below gives the link time to return.
  day.device.comesInRange()
  await phone.files.write('cache/119.user1.2048.new.3.bin', programOf('119', { place: 'user1' }))
  await day.time.passes(MINUTE)
  void updateOverWifi()
  await day.time.passes(30 * SECOND)
  expect(day.device.setUp.firmware).toBe('119')
})

test('a phone with two networks sends the program over the device’s until its end', async () => {
  const {
    phone: handset,
    device,
    time,
  } = await overWifi(programOf('119', { place: 'user1', bytes: 400_000 }))
  await storeSettings({ DUAL_COMM_DEVICE_LIST: '["Pixel 8"]' })
  const release = vi.spyOn(handset.networkBinder, 'release')
  // The route made while linking is given up first, so that the one found later is the update's
  // own.
  await handset.networkBinder.release()
  void updateOverWifi()
  await time.passes(12 * SECOND)
  // Forgets the releases up to here but keeps the spy. The empty list below then speaks only of
  // endRouteToDevice, which must leave the route alone while the upload needs it.
  release.mockClear()
  await endRouteToDevice()
  expect([handset.networkBinder.routed, release.mock.calls]).toEqual(['192.168.4.1', []])
  await time.passes(30 * SECOND)
  expect([device.setUp.firmware, handset.networkBinder.routed]).toEqual(['119', undefined])
})

test('a driver who stops the upload while the phone still changes its network gets the network back', async () => {
  const { phone: handset, time } = await overWifi()
  await storeSettings({ DUAL_COMM_DEVICE_LIST: '["Pixel 8"]' })
  const { route } = handset.networkBinder
  // The change of network takes 5 seconds, so the stop after 1 second falls into it.
  handset.networkBinder.route = async (address) => {
    await wait(5 * SECOND)
    return route(address)
  }
  void updateOverWifi()
  await time.passes(SECOND)
  stopUpdate()
  await time.passes(3 * SECOND)
  // The update counts as ended at once, though the route may still come into being after this. The
  // check a minute later proves that such a late route is released, too.
  expect(stamps()).toEqual([0, 0])
  await time.passes(MINUTE)
  expect(handset.networkBinder.routed).toBeUndefined()
})

test('a phone that comes onto the network of a neighbour’s device gives it no program', async () => {
  const { phone: handset, device, time } = await overWifi()
  const own = handset.wifi.joinedNetwork()!
  void updateOverWifi({ joins: 15 * SECOND })
  // The neighbour's network is a copy of the own one under another serial number, so that only the
  // name tells them apart.
  handset.wifi.comesNear({ ...own, name: 'IOSiX ELD: 55667788' })
  handset.wifi.joined = 'IOSiX ELD: 55667788'
  // The 15 seconds allowed for joining have just run out, so the reason must be there by now.
  await time.passes(16.5 * SECOND)
  expect(firmware.whyUpdateFailed).toContain("not on the engine device's Wi-Fi")
  await time.passes(20 * SECOND)
  expect([device.setUp.firmware, stamps()]).toEqual(['118', [0, 0]])
})

test('a phone that can’t join the device’s Wi-Fi keeps its link over Bluetooth LE', async () => {
  const { time } = await linkedDay()
  firmware.UPDATE_FW2 = '325'
  void startDueUpdate()
  // Checked every second, since a link that was closed and made anew would look unbroken at the
  // end. The second stands in the comparison so that a failure tells when the link went.
  for (let second = 0; second < 20; second++) {
    await time.passes(SECOND)
    expect([second, isLinked()]).toEqual([second, true])
  }
})
