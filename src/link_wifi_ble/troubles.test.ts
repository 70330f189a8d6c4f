/*
 * Puts the engine link through lost connections, hanging radio calls, silence, a clock set back
 * and neighbouring devices, on a simulated day. A test starts from `linkedDay`, changes the phone,
 * device, truck or route, lets simulated time pass, and then checks which device is heard or what
 * is shown. The link recovers through its own timers during those waits, so their lengths are part
 * of what is checked. Where the phone must find its device afresh, `closeLinks` first ends the
 * link that the day began with.
 */
import { expect, test, vi } from 'vitest'
import { becomesBrowser, becomesIPhone, isLinked, linkedDay, ridesIn } from '../../sim/linkedDay.ts'
import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { setOdometers } from '../config/lookups/routeOdometers.ts'
import { takeTruck } from '../config/lookups/routeVehicle.ts'
import { storeSettings } from '../config/settings.ts'
import { prompt } from '../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { engineHeard, speedBroadcasting } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'
import { ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { chooseDevice } from './ble/chooser.ts'
import { connectWhenNear } from './ble/connection.ts'
import { closeLinks } from './keepLink.ts'
import { shownLink } from './linkStatus.ts'

/**
 * With 0 stored here the link is held to the device of the route's truck; tests that leave it out
 * run without that rule.
 */
const HELD = { ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: 0 }
/**
 * Stands for a radio call that hangs: the promise neither resolves nor rejects, so code that
 * merely awaits it gets stuck.
 */
const never = () => new Promise<never>(() => undefined)

test('a write that fails in the sleeper berth costs the link only for a moment', async () => {
  const { device, driver, phone, time, truck } = await linkedDay()
  Object.assign(routeData, { routeTractorID: 41 })
  await driver.goes(SLEEPER)
  // The failure comes back as a result with `ok: false`, not as a rejected promise, so a `catch`
  // wouldn't notice it.
  const write = vi.spyOn(phone.bluetoothLe, 'write').mockResolvedValue({ ok: false, why: 'failed' })
  truck.startEngine()
  // Waits for the loss itself, so that the 20 seconds below count from there. If the failing
  // writes didn't end the link, this loop would not finish.
  while (device.isHeard()) await time.passes(SECOND)
  write.mockRestore()
  // Room for four rounds of `keepLink`, which runs every 5 seconds.
  await time.passes(20 * SECOND)
  expect(isLinked()).toBe(true)
})

// Each radio call is muted in a run of its own, so one step without a time limit fails under its
// own name.
test.each(['isEnabled', 'scan', 'connect', 'subscribe', 'write', 'signal', 'disconnect'] as const)(
  'the link outlives a radio whose %s gives no answer for a while',
  async (call) => {
    const { device, phone, time } = await linkedDay()
    const mute = vi.spyOn(phone.bluetoothLe, call).mockImplementation(never)
    device.dropsLink()
    await time.passes(2 * MINUTE)
    // Only new calls reach the radio again. Those made during the two minutes stay pending for
    // good, so the link has to give up on them by itself.
    mute.mockRestore()
    await time.passes(80 * SECOND)
    expect(isLinked()).toBe(true)
  },
)

// After the jump, times noted before it lie up to an hour in the future, and an age reckoned from
// them is negative. Recovery has 100 seconds, far too few for the clock to catch up.
test.each(['lost', 'silent'])('a link is %s just after the clock was set back', async (how) => {
  const { device, time } = await linkedDay()
  if (how === 'lost') device.dropsLink()
  else device.air.trouble = () => 'lost'
  time.sleeps(-HOUR)
  await time.passes(100 * SECOND)
  // A lost link must be up again (true is expected), while a silent device must no longer count as
  // talking (false is expected).
  expect(how === 'lost' ? isLinked() : engineHeard() === 'talks').toBe(how === 'lost')
})

test('the last speed of a device that falls silent leaves the screen', async () => {
  const { device, time, truck } = await linkedDay()
  truck.startEngine()
  truck.drive()
  await time.passes(2 * MINUTE)
  device.air.trouble = () => 'lost'
  await time.passes(2 * MINUTE)
  // Zeros are expected, not the last values: a speed left standing would look like a truck that
  // still drives.
  expect([obdData.rawSpeed, obdData.cRpm, speedBroadcasting()]).toEqual([0, 0, false])
})

// The setting changes while the link is up, and the loss then sets off the retry. The retry must
// neither write the old family back nor reach the device.
test.each([0, 1])("a retry doesn't undo the carrier's change to family %i", async (family) => {
  const { device, time } = await linkedDay()
  await storeSettings({ ENABLE_ENGINE_CONNECTION: family })
  device.dropsLink()
  await time.passes(2 * MINUTE)
  expect([getCurrentEngineConnection(), device.isHeard()]).toEqual([family, false])
})

// The extra 42 seconds move the losses against the link's periodic work. The 75 seconds between
// losses do so too: against a loop of 30 seconds each loss comes 15 seconds further on.
test.each([0, 42])('beside a neighbour, each loss leads back to the own device (%i s later)', async (s) => {
  const { cab, device, driver, time } = await linkedDay()
  await driver.goes(ON_DUTY)
  cab.neighbourParks()
  await time.passes(2 * MINUTE + s * SECOND)
  for (let losses = 0; losses < 4; losses++) {
    device.dropsLink()
    await time.passes(75 * SECOND)
    expect(device.isHeard()).toBe(true)
  }
})

test.each([
  ['Android', 41],
  ['Android', 42],
  ['iPhone', 41],
  ['iPhone', 42],
] as const)("of two devices an %s takes that of the route's truck %i", async (kind, truck) => {
  const day = await linkedDay()
  closeLinks()
  if (kind === 'iPhone') await becomesIPhone(day)
  // The radio stays off until both devices are there and the route has its truck, so neither
  // device gets a head start.
  day.phone.bluetoothLe.on = false
  const devices = { 41: day.device, 42: day.cab.neighbourParks().device }
  await ridesIn(truck)
  await day.driver.goes(ON_DUTY)
  await day.time.passes(3 * MINUTE)
  day.phone.bluetoothLe.on = true
  await day.time.passes(2 * MINUTE)
  expect(devices[truck].isHeard()).toBe(true)
})

test('held to its truck, the link follows the route to another at once', async () => {
  const { cab, device, time, truck } = await linkedDay()
  Object.assign(routeData, { routeTractorID: 41 })
  await storeSettings(HELD)
  const other = cab.neighbourParks()
  // Both engines run before the switch, so nothing but the change of route can move the link.
  for (const one of [truck, other.truck]) one.startEngine()
  await time.passes(MINUTE)
  takeTruck(42)
  await time.passes(MINUTE)
  expect([device.isHeard(), other.device.isHeard()]).toEqual([false, true])
  expect(routeData.routeODStart).toBe(116_945)
})

// For truck 41 the pick is kept, an odometer arrives and the link shows as connected. For truck 42
// all of that is reversed, and the driver is told why.
test.each([
  { route: 41, isKept: true },
  { route: 42, isKept: false },
])("a browser's pick without a serial, on the route of truck $route", async ({ route, isKept }) => {
  const day = await linkedDay()
  closeLinks()
  becomesBrowser(day)
  await storeSettings(HELD)
  takeTruck(route)
  await day.time.passes(SECOND)
  // Cleared so that any other value at the end must have come in after the pick.
  setOdometers({ routeODStart: 0 })
  day.truck.startEngine()
  await chooseDevice()
  await day.time.passes(2 * MINUTE)

  expect([day.device.isHeard(), routeData.routeODStart !== 0]).toEqual([isKept, isKept])
  expect(shownLink(Date.now())).toBe(isKept ? 'connected' : 'down')
  // With no prompt on screen, `shown` falls back to an empty string, which doesn't contain the
  // words.
  expect(JSON.stringify(prompt.shown ?? '').includes('not in your truck')).toBe(!isKept)
})

test('in a moving truck a pick without a serial gets the time for its first word', async () => {
  const day = await linkedDay()
  closeLinks()
  becomesBrowser(day)
  await chooseDevice()
  await day.driver.goes(ON_DUTY)
  day.truck.startEngine()
  day.truck.drive()
  await day.time.passes(2 * MINUTE)
  for (let losses = 0; losses < 5; losses++) {
    day.device.leavesRange()
    // Out of range for 63 seconds, then only 20 to link again, five times over: a single slow
    // return fails the test.
    await day.time.passes(MINUTE + 3 * SECOND)
    day.device.comesInRange()
    await day.time.passes(20 * SECOND)
    expect(isLinked()).toBe(true)
  }
})

// The neighbour comes when the phone has already been looking for two minutes. Besides the link,
// the route's truck must stay 41.
test("in a convoy the neighbour's device isn't taken for the only one near", async () => {
  const day = await linkedDay({ settings: { AutoAssignBasedOnVin: 0 } })
  closeLinks()
  await becomesIPhone(day)
  Object.assign(routeData, { routeTractorID: 41 })
  await day.driver.goes(ON_DUTY)
  await day.time.passes(2 * MINUTE)
  day.cab.neighbourParks()
  day.truck.startEngine()
  day.truck.drive()
  await day.time.passes(3 * MINUTE)
  expect([day.device.isHeard(), routeData.routeTractorID]).toEqual([true, 41])
})

test('an iPhone that holds the device by itself hands it over', async () => {
  const day = await linkedDay()
  closeLinks()
  await becomesIPhone(day)
  Object.assign(routeData, { routeTractorID: 41 })
  // An iPhone knows a device by an id of its own, not by its address, so the id is what gets
  // stored as the last one connected.
  const id = `id-${day.device.address}`
  await storeSettings({ ...HELD, LAST_IOS_BLE_CONNECTED: id, ENABLE_BLE_AUTO_CONNECT_IOS: 1 })
  await day.time.passes(SECOND)
  await connectWhenNear()
  await day.driver.goes(ON_DUTY)
  await day.time.passes(2 * MINUTE)
  expect(isLinked()).toBe(true)
})

// The set gathers each state seen in 60 looks over ten minutes, so even one look that shows
// `inRange` fails the test.
test('an unplugged device is never said to be in range', async () => {
  const { device, driver, time } = await linkedDay()
  await driver.goes(ON_DUTY)
  device.unplug()
  await time.passes(3 * MINUTE)

  const shown = new Set<string>()
  for (let look = 0; look < 60; look++) {
    await time.passes(10 * SECOND)
    shown.add(shownLink(Date.now()))
  }
  expect([...shown]).toEqual(['down'])
})
