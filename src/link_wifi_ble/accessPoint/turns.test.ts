/*
 * Tests who gets the phone's Wi-Fi when turns, pages, sign-out, settings and failures meet. Most
 * of it starts from `atWork`, a linked phone with its driver on duty, and then looks for two
 * faults: a link that stays down, and a phone that stays on the device's network when the internet
 * needs it. `phone.wifi.joined` is empty while the phone is on no device's network, which is how
 * the tests tell whose turn it is. The last two tests go wider, with random orders of events and
 * with changes from one kind of device to another.
 */
import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { type Day, isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { engineDevice } from '../../../sim/truck/devices/engineDevice.ts'
import { learn } from '../../../sim/truck/equip.ts'
import { storeSettings } from '../../config/settings.ts'
import { setConnection } from '../../core/screen/connection.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { goToElogEditPage } from '../../editor/logPage.ts'
import { hearOfColleague } from '../../location/coDriver.ts'
import { logOut } from '../../login/signOut/logOut.ts'
import { appState } from '../../records/app/appState.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { renewLink } from '../keepLink.ts'
import {
  allowDeviceWifi,
  beginDevicesTurn,
  giveWifiToDevice,
  giveWifiToInternet,
  holdOffDeviceWifi,
  makeWayForInternet,
} from '../wifiTurns.ts'

const withOldDevice = (settings = {}) => linkedDay({ engineDevice: 'IOSiX Wi-Fi', settings })

/** A driver on duty, whose phone is on the device's Wi-Fi. */
async function atWork(settings = {}) {
  const day = await withOldDevice(settings)
  await giveWifiToDevice()
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10 * SECOND)
  expect(isLinked()).toBe(true)
  return day
}

test('without cellular, a look at the log links the engine, and the phone still gets back to the internet', async () => {
  const { driver, phone, time } = await withOldDevice()
  phone.network.switchTo('wifi')
  setConnection({ hasCellConnection: false })
  await driver.goes(ON_DUTY)
  await goToElogEditPage()

  // Seconds, counted by a look every 5 s. `offline` starts again from 0 as soon as the phone has
  // left the network, so `longestOffline` is the longest single stay and not the sum.
  const seen = { linked: 0, offline: 0, longestOffline: 0 }
  for (let seconds = 0; seconds < 600; seconds += 5) {
    await time.passes(5 * SECOND)
    if (isLinked()) seen.linked += 5
    seen.offline = phone.wifi.joined ? seen.offline + 5 : 0
    seen.longestOffline = Math.max(seen.longestOffline, seen.offline)
  }
  expect(seen.linked).toBeGreaterThan(2 * 60)
  // Twice the default minute that a standing truck gives the device, which leaves room for joining
  // and leaving.
  expect(seen.longestOffline).toBeLessThan(2 * 60)
})

test('the link comes back after a page that held it off', async () => {
  const { phone, time } = await atWork()
  await holdOffDeviceWifi()
  await time.passes(5 * MINUTE)
  expect([isLinked(), phone.wifi.joined]).toEqual([false, ''])
  allowDeviceWifi()
  await time.passes(40 * SECOND)
  expect(isLinked()).toBe(true)
})

test('on an iPhone, where only the driver changes the network, such a page leaves the link alone', async () => {
  const { phone, time } = await atWork()
  // Read before the method is replaced, so that only the platform changes.
  const details = { ...(await phone.device.details()), platform: 'iPhone' as const }
  phone.device.details = async () => details
  await holdOffDeviceWifi()
  await time.passes(MINUTE)
  expect(isLinked()).toBe(true)
})

test.each([
  ['a page holds the link off', holdOffDeviceWifi],
  ['the other driver takes the engine', () => hearOfColleague(true)],
])('a phone that is just joining the device lets go when %s', async (_, happens) => {
  // Joining takes several steps with waits between them, so it is interrupted at three moments,
  // each on a fresh day. An opening that finishes after a close must give up its socket:
  // `textLink` tells this by its count of openings.
  for (const seconds of [1, 3, 5]) {
    const { device, phone, time } = await withOldDevice()
    void giveWifiToDevice()
    await time.passes(seconds * SECOND)
    await happens()
    await time.passes(20 * SECOND)
    expect([device.isHeard(), phone.wifi.joined]).toEqual([false, ''])
  }
})

test('the link outlives a connection that is never answered', async () => {
  const { device, phone, time } = await atWork()
  const { create } = phone.sockets
  // The promise of `open` never settles, so the attempt never reaches its `finally`. Only the
  // limit of a minute in `openAccessPointLink` lets another begin; without it the link would stay
  // down for good.
  const mute = vi.spyOn(phone.sockets, 'create').mockImplementation((ears) => ({
    ...create(ears),
    open: () => new Promise<never>(() => undefined),
  }))
  device.dropsLink()
  await time.passes(2 * MINUTE)
  mute.mockRestore()
  await time.passes(2 * MINUTE)
  expect(isLinked()).toBe(true)
})

test('a clock that was set back keeps the phone off no network', async () => {
  const { time } = await atWork()
  await giveWifiToInternet()
  // Times noted until now lie an hour ahead. A plain comparison with the present would keep the
  // phone waiting for that hour.
  time.sleeps(-HOUR)
  await giveWifiToDevice()
  await time.passes(90 * SECOND)
  expect(isLinked()).toBe(true)
})

test.each([0, 1])("the phone passes by a neighbour's old device (any device allowed: %i)", async (any) => {
  const { phone, time, truck } = await atWork({ AllowConnectToPluginsNotPairedToAsset: any })
  const neighbour = engineDevice('IOSiX Wi-Fi', '50002', truck)
  neighbour.meets(phone)
  neighbour.plugIn()
  // Passing by the neighbour must not rest on the order in which the networks are found.
  phone.wifi.inRange.reverse()
  beginDevicesTurn()
  for (let minute = 0; minute < 15; minute++) {
    await time.passes(MINUTE)
    expect([neighbour.isHeard(), phone.wifi.joined.includes('50002')]).toEqual([false, false])
  }
  // The internet's turn of a standing truck is 5 minutes by default; the rest is for finding and
  // opening the link again.
  expect(Date.now() - hearing.spokeAt).toBeLessThan(7 * MINUTE)
})

test('whose driver signs out, that phone stays on the internet until all is sent', async () => {
  const { driver, phone, server, time } = await atWork()
  beginDevicesTurn()
  await driver.goes(OFF_DUTY)
  // With the server away nothing can be sent, so the sign-out has to wait. The 8 minutes outlast a
  // default round at rest, one minute for the device and five for the internet: a turn still
  // running would bring the phone back to the device.
  server.goesAway()
  void logOut()
  for (let seconds = 0; seconds < 8 * 60; seconds += 5) {
    await time.passes(5 * SECOND)
    if (appState.logoutInProcess) expect(phone.wifi.joined).toBe('')
  }
})

/**
 * Some of these break the link, some mend it and some only shift whose turn it is. A new event
 * that leaves a lasting obstacle also needs its undoing at the end of the test below.
 */
const HAPPENINGS = {
  'connection breaks': ({ device }) => device.dropsLink(),
  'out of range': ({ device }) => device.leavesRange(),
  'no power': ({ device }) => device.unplug(),
  'Wi-Fi off': ({ phone }) => Object.assign(phone.wifi, { on: false }),
  'other network': ({ phone }) => Object.assign(phone.wifi, { joined: 'Diner' }),
  'clock back': ({ time }) => time.sleeps(-HOUR),
  'page opens': holdOffDeviceWifi,
  'page closes': allowDeviceWifi,
  'update begins': () => Object.assign(firmware, { updateBegunAt: Date.now() }),
  synchronisation: makeWayForInternet,
  restart: renewLink,
  rest: ({ driver }) => driver.goes(SLEEPER),
  'serial family': () => storeSettings({ ENABLE_ENGINE_CONNECTION: 1 }),
  'Bluetooth LE family': () => storeSettings({ ENABLE_ENGINE_CONNECTION: 4 }),
} satisfies Record<string, (day: Day) => unknown>

test('no order of events keeps the link down', async () => {
  // Pairs an event with the seconds until the next one, from 0 to 90.
  const step = fc.tuple(fc.constantFrom(...Object.entries<(day: Day) => unknown>(HAPPENINGS)), fc.nat(90))
  for (const steps of fc.sample(fc.array(step, { minLength: 1, maxLength: 6 }), { seed: 15, numRuns: 12 })) {
    const day = await atWork()
    for (const [[, happen], seconds] of steps) {
      // Not awaited, so that the next event can fall into the middle of this one.
      void happen(day)
      await day.time.passes(seconds * SECOND)
    }
    // Takes away each obstacle that would rightly keep the link down: an update, Wi-Fi off, no
    // power, no range, a page's hold, another family, a driver at rest. From here the app must
    // recover by itself.
    firmware.updateBegunAt = 0
    day.phone.wifi.on = true
    day.device.plugIn()
    day.device.comesInRange()
    allowDeviceWifi()
    await storeSettings({ ENABLE_ENGINE_CONNECTION: 3 })
    await day.driver.goes(ON_DUTY)
    // Up to 400 s, more than the 5 minutes of a default internet's turn that may just have begun.
    for (let tries = 0; tries < 80 && !isLinked(); tries++) await day.time.passes(5 * SECOND)
    // The names match whatever they are; they stand here so that a failure shows the order of
    // events that led to it.
    expect([isLinked(), steps.map(([[name]]) => name)]).toEqual([true, expect.anything()])
  }
})

const MAKES = ['IOSiX', 'IOSiX Wi-Fi', 'Wi-Fi Direct', 'USB', 'OBD-II', 'J1939'] as const
/**
 * Takes each pair once, 15 for the six makes. The opposite change needs no pair of its own, since
 * the test goes to the other device and back.
 */
const CHANGES = MAKES.flatMap((one, place) => MAKES.slice(place + 1).map((other) => [one, other] as const))

test.each(CHANGES)('the truck gets another device, and its own back: %s, %s', async (own, other) => {
  const { cab, driver, phone, server, time, truck } = await linkedDay({ engineDevice: own })
  phone.device.is.version = '9'
  truck.startEngine()
  await driver.goes(ON_DUTY)
  await goToElogEditPage()
  await time.passes(MINUTE)
  for (const make of [other, own]) {
    const device = cab.fit(make)
    // The server must know the fitted device before the settings are loaded, as the phone learns
    // of the change from them.
    learn(server, { vin: truck.state.vin, make, serial: device.serial })
    await loadMobileSettings({ force: true })
    for (let tries = 0; tries < 24 && !device.isHeard(); tries++) await time.passes(10 * SECOND)
    expect(device.isHeard()).toBe(true)
  }
})
