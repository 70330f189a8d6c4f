/*
 * These tests drive the engine link through a simulated day, whose cab, phone, device and truck
 * they change and whose time they move on with time.passes. Most begin with an engine device
 * already linked, cause one event, let a set time pass and then check what the app shows, stores
 * or has sent to the device. The time allowed is part of each check: the link has to be up, down
 * or untouched by then. State is read from the same records and settings that the app itself uses.
 */
import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { becomesIPhone, type Day, isLinked, linkedDay, ridesIn } from '../../sim/linkedDay.ts'
import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { configText, storeSettings } from '../config/settings.ts'
import { build } from '../core/build.ts'
import { modalButton, prompt } from '../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { getFeatureDataFromPlugin } from '../engine/iosix/featureStreams.ts'
import { hearOfColleague } from '../location/coDriver.ts'
import { engineHeard, speedBroadcasting } from '../records/engine/engineHeard.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { engineTuning } from '../records/engine/engineTuning.ts'
import { obdData } from '../records/engine/obdData.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { ON_DUTY } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { IOSIX_DATA } from './ble/connection.ts'
import { linkOverBle } from './ble/iosixLink.ts'
import { restartDevice } from './ble/iosixReset.ts'
import { listenForDevices } from './ble/presence.ts'
import { closeLinks, linkNow } from './keepLink.ts'
import { shownLink } from './linkStatus.ts'

/**
 * The status depends on the time of asking, so it is worked out anew at each call.
 */
const shown = () => shownLink(Date.now())

test('the app finds the device by itself, hears the engine and is heard', async () => {
  const { device, truck, time } = await linkedDay()
  truck.startEngine()
  await time.passes(10 * SECOND)

  expect(obdData.lastVIN).toBe(truck.state.vin)
  expect(device.commands).toContain('ENABLE,2')
  expect([configText('MODEM_SN'), configText('MODEM_ADDRESS')]).toEqual([device.serial, device.address])
  expect(shown()).toBe('connected')
})

test('a driver at work is linked when the device gets power', async () => {
  const { cab, driver, time } = await simulatedDay({
    settings: { PendingEngineConnection: 3, AllowConnectToPluginsNotPairedToAsset: 1 },
  })
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  // With no device in the cab, two minutes of work bring no link.
  expect(shown()).toBe('down')

  cab.fit('IOSiX')
  await time.passes(100 * SECOND)
  // The day began with family 3; finding the device over Bluetooth LE has moved it to 4.
  expect([isLinked(), getCurrentEngineConnection()]).toEqual([true, 4])
})

/**
 * Each entry begins one trouble and ends none. Some last until troubleEnds, so a new lasting
 * trouble needs its undoing there as well.
 */
const TROUBLES = {
  'the connection breaks': ({ device }) => device.dropsLink(),
  'the truck is out of range': ({ device }) => device.leavesRange(),
  'the device is unplugged': ({ device }) => device.unplug(),
  'Bluetooth is off': ({ phone }) => Object.assign(phone.bluetoothLe, { on: false }),
  'the device falls silent': ({ device }) => Object.assign(device.air, { trouble: () => 'lost' }),
  'a packet is lost': ({ device }) => device.air.losesNext(),
  'noise comes': ({ device, phone }) => phone.bluetoothLe.says(device.address, IOSIX_DATA, '\x90\0\r\xff'),
  'subscriptions fail': ({ device, phone }) => {
    vi.spyOn(phone.bluetoothLe, 'subscribe').mockResolvedValue({ ok: false, why: 'failed' })
    // The running link has subscribed already. Only a new one meets the failing subscribe, hence
    // the drop.
    device.dropsLink()
  },
  'a connection never answers': ({ device, phone }) => {
    // The promise never settles, so neither success nor failure is reported and the app has to
    // give up waiting by itself.
    vi.spyOn(phone.bluetoothLe, 'connect').mockReturnValue(new Promise(() => undefined))
    device.dropsLink()
  },
} satisfies Record<string, (day: Day) => unknown>

/**
 * Undoes whatever any trouble left behind, without knowing which one began. It also serves as a
 * step among the troubles below, so it has to do no harm when nothing is wrong.
 */
function troubleEnds({ device, phone }: Day): void {
  vi.restoreAllMocks()
  device.air.trouble = undefined
  phone.bluetoothLe.on = true
  device.plugIn()
  device.comesInRange()
}

test.each(Object.entries(TROUBLES))('the link comes back after %s', async (_, begin) => {
  const day = await linkedDay()
  begin(day)
  await day.time.passes(3 * MINUTE)
  troubleEnds(day)
  await day.time.passes(50 * SECOND)
  expect(isLinked()).toBe(true)
})

test('no run of troubles sticks the link', async () => {
  const day = await linkedDay()
  // One step is a trouble, or the end of all troubles, followed by a wait of up to 40 seconds.
  // Troubles can overlap, since a new one doesn't end the last.
  const step = fc.tuple(fc.constantFrom(...Object.values(TROUBLES), troubleEnds), fc.nat(40 * SECOND))
  // The fixed seed gives the same 25 runs each time. They share one day, so whatever a run leaves
  // behind in the app is carried into the next.
  for (const steps of fc.sample(fc.array(step, { minLength: 2, maxLength: 6 }), { seed: 8, numRuns: 25 })) {
    for (const [happen, ms] of steps) {
      happen(day)
      await day.time.passes(ms)
    }
    troubleEnds(day)
    await day.time.passes(2 * MINUTE)
    expect(isLinked()).toBe(true)
  }
})

test('a lost link is down at once, and tried again after ten seconds', async () => {
  const { device, time } = await linkedDay()
  device.dropsLink()
  // No time has passed since the drop, so the loss has to be noted by the disconnect itself and
  // not by a later check.
  expect([engineHeard(), speedBroadcasting()]).toEqual(['none', false])
  await time.passes(17 * SECOND)
  expect(isLinked()).toBe(true)
})

test('the screen bears with a silence for the time that the carrier has set', async () => {
  const { device, time } = await linkedDay()
  await storeSettings({ PLUGIN_DISPLAY_TIMEOUT: 90 * SECOND })
  device.unplug()
  const seen: string[] = []
  // The waits add up: the status is read 15, 60 and 120 seconds after the unplugging. With a limit
  // of 90 seconds, the first two still bear with the silence and only the last is down.
  for (const seconds of [15, 45, 60]) {
    await time.passes(seconds * SECOND)
    seen.push(shown())
  }
  expect(seen).toEqual(['connected', 'buffering', 'down'])
})

test('the driver is told once that Bluetooth is off, until it is on again', async () => {
  const { phone, time } = await linkedDay()
  phone.bluetoothLe.on = false
  await time.passes(MINUTE)
  // The empty waiting list shows that a minute without Bluetooth has queued no second message
  // behind the first.
  expect([prompt.shown?.modalTitle, prompt.waiting]).toEqual([expect.stringMatching(/^Blue/), []])
  phone.bluetoothLe.on = true
  await time.passes(15 * SECOND)
  // Nobody has pressed a button: the message goes away by itself once Bluetooth is back.
  expect(prompt.shown).toBeUndefined()
})

test('a driver whose phone has never found a device is told, too, that Bluetooth is off', async () => {
  const { phone, time } = await simulatedDay({ settings: { PendingEngineConnection: 4 } })
  phone.bluetoothLe.on = false
  await time.passes(2 * MINUTE)
  expect(prompt.shown?.modalTitle).toMatch(/^Blue/)
})

test('the late disconnects of a stop spare the link that was opened meanwhile', async () => {
  const { device, time } = await linkedDay()
  // With a fobID set, stopIOSix also orders a disconnect of that device five seconds later. The
  // link opened right after the stop goes to the same device, and the seven seconds below reach
  // past that moment.
  Object.assign(tabletPair, { fobID: device.serial, assetID: 41, pluginType: 'V2' })
  closeLinks()
  await linkOverBle()
  await time.passes(7 * SECOND)
  expect(isLinked()).toBe(true)
})

test('a tablet lets go of its truck’s device once more after five seconds', async () => {
  const { device, phone, time } = await linkedDay()
  Object.assign(tabletPair, { fobID: device.serial, assetID: 41, pluginType: 'V2' })
  const disconnect = vi.spyOn(phone.bluetoothLe, 'disconnect')
  await hearOfColleague(true)
  await time.passes(2 * SECOND)
  // Forgets the disconnects made at once. What is counted from here falls between two and six
  // seconds after the news, which leaves just the one ordered for five seconds.
  disconnect.mockClear()
  await time.passes(4 * SECOND)
  expect(disconnect.mock.calls).toEqual([[device.address]])
})

test("a neighbour heard before the first record doesn't take the device's place", async () => {
  const { cab, device, time } = await linkedDay()
  // Closing and opening again gives a link over which the device hasn't sent a record yet; the
  // neighbour is heard in that gap.
  closeLinks()
  await linkOverBle()
  cab.neighbourParks()
  void listenForDevices()
  await time.passes(7 * SECOND)
  expect([isLinked(), device.isHeard(), configText('MODEM_SN')]).toEqual([true, true, device.serial])
})

test.each([
  ['Android', 41, 'own'],
  ['Android', 42, 'neighbour'],
  ['Android', 43, 'none'],
  ['iPhone', 41, 'own'],
  ['iPhone', 42, 'neighbour'],
  ['iPhone', 43, 'none'],
] as const)('held to its truck, an %s on truck %i links: %s', async (platform, truck, linked) => {
  const day = await simulatedDay({
    engineDevice: true,
    settings: { AllowConnectToPluginsNotPairedToAsset: 0 },
  })
  // The link of the day's start has to go first, or it could pass for one made under the rules
  // tested here.
  closeLinks()
  if (platform === 'iPhone') await becomesIPhone(day)
  const neighbour = day.cab.neighbourParks().device
  await ridesIn(truck)
  await day.driver.goes(ON_DUTY)
  await day.time.passes(2 * MINUTE)

  const heard = { own: day.device, neighbour }
  // Gathers the serials of both devices that are linked, so the check also fails when the wrong
  // one is linked beside the right one.
  const serials = Object.values(heard).flatMap((one) => (one.isHeard() ? [one.serial] : []))
  expect(serials).toEqual(linked === 'none' ? [] : [heard[linked].serial])
  if (linked !== 'none') expect(obdData.lastOBDLinkSN).toBe(heard[linked].serial)
})

// Family 3 becomes 4 when a device is near, unless DisableBLEV2 bars it; barred, 4 falls back to
// 3. Families 0 and 1 stay as they are.
test.each([
  { family: 0, barred: 0, becomes: 0 },
  { family: 1, barred: 0, becomes: 1 },
  { family: 3, barred: 0, becomes: 4 },
  { family: 3, barred: 1, becomes: 3 },
  { family: 4, barred: 1, becomes: 3 },
])(
  'a device in range makes family $family $becomes (barred: $barred)',
  async ({ family, barred, becomes }) => {
    const { cab, time } = await simulatedDay({
      settings: { PendingEngineConnection: family, DisableBLEV2: barred },
    })
    cab.neighbourParks()
    await time.passes(2 * MINUTE)
    expect(getCurrentEngineConnection()).toBe(becomes)
  },
)

test("a carrier that sets the Wi-Fi family doesn't make the link forget its device", async () => {
  const { device, time } = await linkedDay()
  await storeSettings({ ENABLE_ENGINE_CONNECTION: 3 })
  await time.passes(2 * MINUTE)
  expect([getCurrentEngineConnection(), configText('MODEM_SN')]).toEqual([4, device.serial])
})

test('another truck is offered until the driver answers, and linked when he takes it', async () => {
  const { cab, device, driver, time } = await linkedDay({ settings: { ConfirmTruckChange: 1 } })
  await driver.goes(ON_DUTY)
  device.leavesRange()
  const other = cab.neighbourParks().device
  await time.passes(4 * MINUTE)
  // Four minutes without an answer: the question still stands, and the other device hasn't been
  // linked on the quiet.
  expect([prompt.shown?.modalTitle, other.isHeard()]).toEqual(['CHANGE TRACTOR?', false])

  modalButton(1)
  await time.passes(2 * MINUTE)
  expect(other.isHeard()).toBe(true)
})

test('the co-driver leaves the device to the one who drives', async () => {
  const { device, time } = await linkedDay()
  await hearOfColleague(true)
  // Even a direct request to link must not take the device while the colleague drives.
  await linkNow()
  await time.passes(3 * MINUTE)
  expect([device.isHeard(), shown()]).toEqual([false, 'coDriver'])
})

test.each([
  ["the route's truck has it", 41, true],
  ['nobody has chosen it', 42, false],
])('a PT30 when %s', async (_, truck, isHeard) => {
  const { device, time } = await simulatedDay({ engineDevice: 'PT30' })
  build.pacificTrackEnabled = 1
  Object.assign(routeData, { routeTractorID: truck })
  await time.passes(2 * MINUTE)
  expect([device.isHeard(), isLinked()]).toEqual([isHeard, isHeard])

  // The rule holds after a loss, too: the chosen device comes back within a minute, the other
  // stays unlinked.
  device.dropsLink()
  await time.passes(MINUTE)
  expect(device.isHeard()).toBe(isHeard)
})

test("the carrier's reset stays asked for until it has gone out", async () => {
  const { device, phone, time } = await linkedDay()
  engineLink.isBleResetOrdered = true
  // Only the first write fails; later ones reach the simulated device again.
  vi.spyOn(phone.bluetoothLe, 'write').mockResolvedValueOnce({ ok: false, why: 'failed' })
  await restartDevice()
  // A failed write keeps the order and records no reset time, so the next call tries again.
  expect([engineLink.isBleResetOrdered, engineLink.lastIosixBLEReset]).toEqual([true, 0])

  await restartDevice()
  expect([engineLink.isBleResetOrdered, device.commands.at(-1)]).toEqual([false, 'RESET'])
  await time.passes(30 * SECOND)
  expect(isLinked()).toBe(true)
})

test('the streams that the carrier wants flow once, for their time', async () => {
  const { device, time } = await linkedDay()
  // Leaves out the commands for stream 2, which the link itself enables, and keeps the switching
  // of the others.
  const switches = () => device.commands.filter((command) => /ABLE,[^2]/.test(command)).join(' ')
  Object.assign(engineTuning, {
    eLDFeatureStreamLength: 20 * SECOND,
    eLDFeatureWait: [9e5, 0, 0, 0, 9e5, 0, 0],
  })
  getFeatureDataFromPlugin()
  await time.passes(10 * SECOND)
  getFeatureDataFromPlugin()
  await time.passes(5 * SECOND)
  expect(switches()).toBe('ENABLE,0 ENABLE,4')
  await time.passes(MINUTE)
  expect(switches()).toBe('ENABLE,0 ENABLE,4 DISABLE,0 DISABLE,4')
})
