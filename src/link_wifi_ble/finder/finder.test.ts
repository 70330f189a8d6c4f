import { expect, onTestFinished, test } from 'vitest'
import { COMPANY } from '../../../sim/carrier/company.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { setLoginStatus } from '../../config/signIn.ts'
import { MINUTE, SECOND } from '../../core/units.ts'
import { appState } from '../../records/app/appState.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { addressOf } from '../devices/names.ts'
import { disablePairButton, editBeaconName } from './assignTruck.ts'
import { addTruckManually, finder } from './foundTrucks.ts'
import { openFinder } from './inspection.ts'

const FILE = 'storage/tabletpair.dat'

/** An administrator between truck 118, whose device the carrier doesn't know, and truck 124. */
async function openedFinder() {
  const day = await simulatedDay()
  const { id: peopleID, key: userKey } = day.server.driver('Dale')
  setLoginStatus(false)
  appState.adminMode = true
  Object.assign(finderLogin, {
    peopleID,
    userKey,
    companyID: COMPANY.CompanyID,
    pingMinutes: 0,
    connectLoggedOut: 900_000,
  })
  const own = day.cab.fit('IOSiX')
  const neighbour = day.cab.neighbourParks()
  day.truck.startEngine()
  onTestFinished(openFinder())
  await day.time.passes(5 * SECOND)
  day.driver.answers('Ok')
  const found = (deviceID: string) => finder.trucks.find((truck) => truck.deviceID === deviceID)!
  /** It has another device so far. */
  async function assigns(truck: string): Promise<void> {
    await day.time.settled()
    day.driver.answers(truck)
    await day.time.settled()
    day.driver.answers('Yes')
    await day.time.settled()
  }
  return { ...day, own, neighbour, found, assigns }
}

test('each device is listed once, and its truck read in turn', async () => {
  const { time, truck, own, neighbour, found } = await openedFinder()
  await time.passes(90 * SECOND)
  expect(finder.trucks).toHaveLength(2)
  const miles = Math.round(truck.state.odometerKm * 0.621371)
  expect(found(own.serial)).toMatchObject({ vin: truck.state.vin, ignitionOn: true, odometer: miles })
  expect(found(neighbour.device.serial)).toMatchObject({
    vin: neighbour.truck.state.vin,
    truckName: 'Truck 124',
  })
})

test('a device that never connects holds up no other', async () => {
  const { time, phone } = await openedFinder()
  const [stuck, other] = finder.trucks
  const { connect } = phone.bluetoothLe
  phone.bluetoothLe.connect = (id, lost) =>
    id === addressOf(stuck.deviceID) ? new Promise(() => undefined) : connect(id, lost)
  await time.passes(2 * MINUTE)
  expect([stuck.vin, other.vin]).toEqual([undefined, expect.stringMatching(/^\w{17}$/)])
})

test('a device gets the truck that the administrator picks, here and at the carrier’s', async () => {
  const { assigns, phone, server, own, found } = await openedFinder()
  const device = found(own.serial)
  Object.assign(device, { truckID: -1, truckName: '' })
  void editBeaconName(device)
  await assigns('Truck 124')
  expect(phone.dialogs.open.at(-1)).toMatchObject({
    title: 'TABLET PAIRING',
    message: 'Tablet has been paired',
  })
  expect(await phone.files.readText(FILE)).toEqual({
    ok: true,
    value: `${own.serial},42,V2,60,${COMPANY.CompanyID},900000`,
  })
  expect(tabletPair).toMatchObject({ loaded: true, fobID: own.serial, assetID: 42 })
  expect(server.holdings.assets.find(({ ID }) => ID === 42)?.FI).toBe(own.serial)
})

test('a device whose pairing could not be stored keeps no truck, and can be tried again', async () => {
  const { assigns, phone, own, found } = await openedFinder()
  const device = found(own.serial)
  Object.assign(device, { truckID: -1, truckName: '' })
  phone.files.write = async () => ({ ok: false, why: 'full' }) as never
  void editBeaconName(device)
  await assigns('Truck 124')
  expect(phone.dialogs.open.at(-1)?.message).toBe('Tablet paring failed!')
  expect([device.truckName, tabletPair.assetID]).toEqual(['', 0])
})

test('a device entered by hand needs its whole id', async () => {
  const { phone, time } = await openedFinder()
  addTruckManually()
  const device = finder.trucks.at(-1)!
  void editBeaconName(device)
  await time.settled()
  expect(phone.dialogs.open.at(-1)?.title).toBe('INVALID DEVICE ID')
  expect(disablePairButton({ ...device, truckID: 41 })).toBe(true)
  expect(disablePairButton({ ...device, truckID: 41, deviceID: '98CDAC5E0118' })).toBe(false)
})
