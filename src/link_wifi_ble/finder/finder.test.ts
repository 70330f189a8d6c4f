/*
 * These tests run the truck finder in a simulated day, with an administrator standing between two
 * trucks that each carry a device. The finder lists the devices it hears and connects to them in
 * turn to read them, while the tests answer its dialogs as the administrator would. They then
 * check the list, the pairing file, the carrier's holdings and the app's own records, which an
 * inspection must leave alone. The last test needs no day and works on the list directly.
 */
import { expect, onTestFinished, test } from 'vitest'
import { COMPANY } from '../../../sim/carrier/company.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setFobIDForAssetID } from '../../config/lookups/assets.ts'
import { ownTruck } from '../../config/lookups/whoseEngine.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { setLoginStatus } from '../../config/signIn.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { appState } from '../../records/app/appState.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { addressOf } from '../devices/names.ts'
import { chooseTruckOf, disablePairButton } from './assignTruck.ts'
import { addATruckToList, addTruckManually, finder, showTrucks } from './foundTrucks.ts'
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
  // Read before the finder opens, so that a test can check that closing puts it back.
  const last = configText('LAST_MODEM_ADDRESS')
  const close = openFinder()
  // Closes the finder even when a test fails halfway.
  onTestFinished(close)
  await day.time.passes(5 * SECOND)
  day.driver.answers('Ok')
  const found = (deviceID: string) => finder.trucks.find((truck) => truck.deviceID === deviceID)!
  /** The administrator picks this truck, and agrees that its old device loses it. */
  async function assigns(truck: string): Promise<void> {
    // Each dialog opens only after the answer to the one before has been worked through, so
    // everything has to settle between two answers.
    await day.time.settled()
    day.driver.answers(truck)
    await day.time.settled()
    day.driver.answers('Yes')
    await day.time.settled()
  }
  return { ...day, own, neighbour, found, assigns, close, last }
}

test('each device is listed once, and its truck read in turn', async () => {
  const { time, truck, own, neighbour, found } = await openedFinder()
  await time.passes(90 * SECOND)
  expect(finder.trucks).toHaveLength(2)
  // The truck counts in kilometres and the finder shows whole miles: 100,000 km becomes 62,137.
  const miles = Math.round(truck.state.odometerKm * 0.621371)
  expect(found(own.serial)).toMatchObject({ vin: truck.state.vin, ignitionOn: true, odometer: miles })
  expect(found(neighbour.device.serial)).toMatchObject({
    vin: neighbour.truck.state.vin,
    truckName: 'Truck 124',
  })
})

test("the finder reads the trucks around, also when its own truck's device is another maker's", async () => {
  const { time, found, neighbour } = await openedFinder()
  const serial = 'A1B2C3D4E5F6'
  setFobIDForAssetID(ownTruck(), serial)
  const now = Date.now()
  const heard = { heardAt: now, heardSince: now, wasLinked: false, saved: true }
  // Enters the device as heard just now, though the cab holds no such device.
  engineLink.devices.push({ id: addressOf(serial), serial, ...heard })
  await time.passes(90 * SECOND)
  expect(found(neighbour.device.serial).vin).toBe(neighbour.truck.state.vin)
})

test('a device that never connects holds up no other', async () => {
  const { time, phone } = await openedFinder()
  const [stuck, other] = finder.trucks
  // The real connect is kept, so that every other device still connects through it.
  const { connect } = phone.bluetoothLe
  phone.bluetoothLe.connect = (id, lost) =>
    id === addressOf(stuck.deviceID) ? new Promise(() => undefined) : connect(id, lost)
  await time.passes(2 * MINUTE)
  // The stuck device stays unread, while the other has given its VIN of 17 characters.
  expect([stuck.vin, other.vin]).toEqual([undefined, expect.stringMatching(/^\w{17}$/)])
})

test('a device gets the truck that the administrator picks, here and at the carrier’s', async () => {
  const { assigns, phone, server, own, found } = await openedFinder()
  const device = found(own.serial)
  Object.assign(device, { truckID: -1, truckName: '' })
  // Not awaited: the call waits for dialogs that are answered only in the next line.
  void chooseTruckOf(device)
  await assigns('Truck 124')
  expect(phone.dialogs.toasts.at(-1)?.message).toBe('Tablet has been paired')
  expect(await phone.files.readText(FILE)).toEqual({
    ok: true,
    value: `${own.serial},42,V2,60,${COMPANY.CompanyID},900000`,
  })
  expect(tabletPair).toMatchObject({ loaded: true, fobID: own.serial, assetID: 42 })
  // The carrier's own list has to name the device too, not just the file on the tablet.
  expect(server.holdings.assets.find(({ ID }) => ID === 42)?.FI).toBe(own.serial)
})

test('a truck that gets another device is no longer shown at its old one', async () => {
  const { assigns, own, neighbour, found } = await openedFinder()
  Object.assign(found(own.serial), { truckID: -1, truckName: '' })
  void chooseTruckOf(found(own.serial))
  await assigns('Truck 124')
  // Truck 124 belonged to the neighbour's device. Its name is cleared there before the picked
  // device gets it, so no truck is listed twice.
  expect([own, neighbour.device].map(({ serial }) => found(serial).truckName)).toEqual(['Truck 124', ''])
})

test('a device whose pairing could not be stored keeps no truck, and can be tried again', async () => {
  const { assigns, phone, own, found } = await openedFinder()
  const device = found(own.serial)
  Object.assign(device, { truckID: -1, truckName: '' })
  // Stands for a phone without room for the file.
  phone.files.write = async () => ({ ok: false, why: 'full' }) as never
  void chooseTruckOf(device)
  await assigns('Truck 124')
  expect(phone.dialogs.open.at(-1)?.message).toBe('Tablet paring failed!')
  // savePairing returned false, so chooseTruckOf stopped before it changed the entry or the
  // carrier's list.
  expect([device.truckName, tabletPair.assetID]).toEqual(['', 0])
})

test('a device entered by hand needs its whole id', async () => {
  const { phone, time } = await openedFinder()
  addTruckManually()
  // The entry made by hand is added at the end, with an empty deviceID.
  const device = finder.trucks.at(-1)!
  void chooseTruckOf(device)
  await time.settled()
  expect(phone.dialogs.open.at(-1)?.title).toBe('INVALID DEVICE ID')
  // A truck alone doesn't enable the button; the id needs its twelve hexadecimal digits as well.
  expect(disablePairButton({ ...device, truckID: 41 })).toBe(true)
  expect(disablePairButton({ ...device, truckID: 41, deviceID: '98CDAC5E0118' })).toBe(false)
})

test('what an inspected truck tells becomes nobody’s record, and stays on its device', async () => {
  const { time, neighbour, close, last } = await openedFinder()
  Object.assign(tabletPair, { assetID: 41, loaded: true })
  const { held } = neighbour.device.history
  neighbour.truck.startEngine()
  await time.passes(MINUTE)
  // A copy, since held is the device's own array and may change while the finder reads.
  const before = [...held]
  // Snapshots of what the driver's own trip rests on, compared after two more minutes of
  // inspection.
  const own = { ...routeData, lastVIN: obdData.lastVIN, lastTruckDistance: obdData.lastTruckDistance }
  const settings = () => [configNumber('LAST_TRUCK_DISTANCE'), configText('LAST_FW_VER')]
  const [stored, position] = [settings(), lastPosition.lat]

  await time.passes(2 * MINUTE)
  expect(finder.trucks.map(({ vin }) => vin)).toContain(neighbour.truck.state.vin)
  // Whatever the device held before is still there: reading it must not use up its history.
  expect(held).toEqual(expect.arrayContaining(before))
  expect(await db.read('SELECT vin FROM periodic UNION ALL SELECT vin FROM enginetrans')).toEqual([])
  const { lastVIN, lastTruckDistance } = obdData
  expect({ ...routeData, lastVIN, lastTruckDistance }).toEqual(own)
  expect([settings(), lastPosition.lat]).toEqual([stored, position])

  // Closing clears the device that was inspected from the settings, and gives LAST_MODEM_ADDRESS
  // its earlier value again.
  await close()
  const chosen = ['MODEM_NAME', 'MODEM_SN', 'MODEM_ADDRESS', 'LAST_MODEM_ADDRESS'] as const
  expect([...chosen.map(configText), obdData.lastOBDLinkSN]).toEqual(['', '', '', last, ''])
})

test('a louder device takes no other’s place under the finger', () => {
  // The finder's record is shared, so the lists are emptied before the order is checked.
  Object.assign(finder, { trucks: [], trucksFound: [] })
  const heard = (serial: string, signal: number) =>
    addATruckToList({
      id: addressOf(serial),
      name: `IOSiX ELD: ${serial}`,
      signal,
      advertised: Uint8Array.of(),
    })
  const shown = () => finder.trucksFound.map(({ deviceID }) => deviceID.at(-1))
  heard('98CDAC5E0001', -80)
  heard('98CDAC5E0002', -50)
  showTrucks()
  expect(shown()).toEqual(['2', '1'])
  heard('98CDAC5E0001', -40)
  heard('98CDAC5E0003', -30)
  showTrucks()
  // Device 1 is now louder than 2, at -40 against -50 dBm, yet stays below it. Device 3 is the
  // loudest of all but is new, so it goes to the end.
  expect(shown()).toEqual(['2', '1', '3'])
})
