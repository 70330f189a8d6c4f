/*
 * Plays days with a simulated truck, phone and server, to see which device the phone keeps or lets
 * go when the driver changes trucks, and whose engine counts for his log. Some tests begin with
 * swapsTrucks, which links the phone to a neighbour's device and then gives the route its first
 * truck back. The others begin with linkedDay and change the lists, the phone or the device. The
 * app searches and links in simulated time, so each check comes after time.passes.
 */
import { expect, test } from 'vitest'
import { WITH_ENGINE_DEVICES } from '../../../sim/carrier/company.ts'
import { becomesBrowser, becomesIPhone, isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { learn } from '../../../sim/truck/equip.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { chooseDevice } from '../ble/chooser.ts'
import { closeLinks } from '../keepLink.ts'

const [OWN, OTHER] = [41, 42]

/** The driver has come in Truck 124, to whose device the phone is linked, and takes Truck 118 now. */
async function swapsTrucks({ isHeld = 0, hasDevice = true } = {}) {
  // isHeld is the setting turned round: 1 stores 0, so devices that aren't paired to the truck are
  // ruled out, and 0 stores 1.
  const day = await linkedDay({ settings: { AllowConnectToPluginsNotPairedToAsset: isHeld ? 0 : 1 } })
  if (!hasDevice) {
    day.device.unplug()
    // The entry goes from the server's holdings and from the list that the app already has, so the
    // two agree that this truck has no device.
    for (const asset of [...day.server.holdings.assets, ...referenceLists.assetList])
      if (asset.ID === OWN) asset.FI = ''
  }
  const left = day.cab.neighbourParks()
  left.truck.startEngine()
  takeTruck(OTHER)
  await day.driver.goes(ON_DUTY)
  await day.time.passes(3 * MINUTE)
  // Without this the later checks that the neighbour's device falls silent could pass though the
  // phone had never been linked to it.
  expect(left.device.isHeard()).toBe(true)
  takeTruck(OWN)
  return { ...day, left }
}

test('the truck that he has chosen stays his when he sets off', async () => {
  const { device, left, time, truck } = await swapsTrucks()
  await time.passes(MINUTE)
  // The link has moved back before anyone drives: his own device talks, and the other truck's is
  // let go though it is still in range.
  expect([device.isHeard(), left.device.isHeard(), isLinked()]).toEqual([true, false, true])
  truck.startEngine()
  truck.drive()
  await time.passes(20 * SECOND)
  left.device.leavesRange()
  await time.passes(3 * MINUTE)
  expect([routeData.routeTractorID, duty.currentDuty, isLinked()]).toEqual([OWN, DRIVING, true])
})

// Runs with the setting both ways: even where unpaired devices are allowed, the truck that drives
// off must not put him on driving duty.
test.each([{ isHeld: 1 }, { isHeld: 0 }])(
  'a colleague drives off in the truck that he has left, and his log stays ($isHeld)',
  async ({ isHeld }) => {
    const { left, time } = await swapsTrucks({ isHeld, hasDevice: false })
    await time.passes(10 * SECOND)
    left.truck.drive()
    await time.passes(3 * MINUTE)
    expect([left.device.isHeard(), duty.currentDuty, routeData.routeTractorID]).toEqual([false, ON_DUTY, OWN])
    // Zero is what forgetEngine leaves behind. Other figures would mean that the left truck's
    // engine hours had come in as this truck's.
    expect([obdData.currEngineHours, obdData.engineHours]).toEqual([0, 0])
  },
)

// Both halves begin with the same neighbour's device. In the first it drops out of range 20 s
// after he sets off, so the route keeps truck 41. In the second it is near while its truck drives,
// and the route changes to 42.
test('a device that stays in the yard names no truck, one that rides along does', async () => {
  const { left, time, truck } = await swapsTrucks({ hasDevice: false })
  truck.startEngine()
  truck.drive()
  await time.passes(20 * SECOND)
  left.device.leavesRange()
  await time.passes(5 * MINUTE)
  expect([routeData.routeTractorID, duty.currentDuty]).toEqual([OWN, DRIVING])

  left.device.comesInRange()
  left.truck.drive()
  await time.passes(3 * MINUTE)
  expect([routeData.routeTractorID, isLinked()]).toEqual([OTHER, true])
})

test.each([becomesIPhone, becomesBrowser])('%o lets go of the last truck, too', async (becomes) => {
  const day = await linkedDay()
  // The link from the first kind of phone ends before the phone becomes another kind, and
  // chooseDevice then makes a new one there.
  closeLinks()
  await becomes(day)
  await chooseDevice()
  await day.driver.goes(ON_DUTY)
  await day.time.passes(2 * MINUTE)
  expect(isLinked()).toBe(true)
  takeTruck(OTHER)
  await day.time.passes(3 * MINUTE)
  expect(day.device.isHeard()).toBe(false)
})

test("a device on the truck's own cable takes the place of a neighbour's that nobody knows", async () => {
  const { cab, server, time } = await linkedDay({ engineDevice: false })
  // The day began without an engine device, so the settings that go with one are merged in
  // afterwards.
  server.holdings.settings = { ...server.holdings.settings, ...WITH_ENGINE_DEVICES }
  // With the device, both VIN fields and the entered VIN blank, nothing tells whose the
  // neighbour's device is. That is why the phone may link to it at first.
  for (const asset of [...server.holdings.assets, ...referenceLists.assetList])
    Object.assign(asset, { FI: '', VIN: '', OVIN: '' })
  Object.assign(routeData, { driverEnteredVin: '' })
  await storeSettings({ ENABLE_ENGINE_CONNECTION: 4 })
  const neighbour = cab.neighbourParks()
  await time.passes(3 * MINUTE)
  expect(neighbour.device.isHeard()).toBe(true)

  const own = cab.fit('USB')
  await time.passes(2 * MINUTE)
  expect([neighbour.device.isHeard(), own.isHeard()]).toEqual([false, true])
})

test("a stranger's engine without a VIN isn't taken for his by the last one's", async () => {
  const { cab, device, driver, server, time } = await linkedDay()
  // The lists are emptied, but the VIN that the driver entered stays: it fits his own truck and
  // must not be carried over to an engine that gives none.
  for (const asset of [...server.holdings.assets, ...referenceLists.assetList])
    Object.assign(asset, { FI: '', VIN: '', OVIN: '' })
  Object.assign(routeData, { driverEnteredVin: cab.truck.state.vin })
  await driver.goes(ON_DUTY)
  await time.passes(MINUTE)
  device.leavesRange()
  const stranger = cab.neighbourParks()
  Object.assign(stranger.truck.state, { vin: '' })
  stranger.truck.startEngine()
  await time.passes(8 * MINUTE)
  // Being linked isn't enough to count as his: the stranger's device is heard, yet routeODEnd must
  // not follow that truck.
  expect([stranger.device.isHeard(), routeData.routeODEnd]).toEqual([true, 256_389])
})

test("a browser's device that has ridden with him, and stands in no list, stays linked when he stops", async () => {
  const day = await linkedDay()
  // No list and no entered VIN speaks for the device here, so the three minutes of driving with it
  // are what ties it to him.
  for (const asset of [...day.server.holdings.assets, ...referenceLists.assetList])
    Object.assign(asset, { FI: '', VIN: '', OVIN: '' })
  Object.assign(routeData, { driverEnteredVin: '' })
  closeLinks()
  becomesBrowser(day)
  await chooseDevice()
  await day.driver.goes(ON_DUTY)
  day.truck.drive()
  await day.time.passes(3 * MINUTE)
  day.truck.brake()
  await day.time.passes(8 * MINUTE)
  expect([isLinked(), duty.currentDuty, routeData.routeODStart]).toEqual([true, ON_DUTY, 256_389])
})

test('an older device in place of his own is heard on the road, though the office had the Wi-Fi switched off', async () => {
  const { cab, phone, server, time, truck } = await linkedDay()
  truck.startEngine()
  await time.passes(30 * SECOND)
  const { make, serial } = cab.fit('IOSiX Wi-Fi')
  // Ties the new device's serial to this truck's VIN on the server, so that it can be known as
  // his.
  learn(server, { vin: truck.state.vin, make, serial })
  server.holdings.orders.RESETGPS = 1
  phone.device.is.version = '9'
  truck.drive()
  await time.passes(160 * SECOND)
  // Asked through cab, since fit has put another device in the place of the one that the day began
  // with.
  expect(cab.device.isHeard()).toBe(true)
})
