import { expect, test } from 'vitest'
import { linkedDay } from '../../sim/linkedDay.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { referenceLists } from '../records/carrier/referenceLists.ts'
import { findTrucksNearby, trucksNearby } from './nearbyTrucks.ts'

const found = () => trucksNearby().map(({ truckName }) => truckName)

test('the trucks around are listed once each, the own one too although its device is connected', async () => {
  const { cab, phone, time } = await linkedDay()
  const { device } = cab.neighbourParks()
  void findTrucksNearby(5)
  await time.passes(2 * SECOND)
  phone.bluetoothLe.loses(device.address)
  await time.passes(4 * SECOND)
  expect(found()).toEqual(['Truck 118', 'Truck 124'])

  device.leavesRange()
  await time.passes(2 * MINUTE)
  expect(found()).toEqual(['Truck 118'])
  device.comesInRange()
  await time.passes(MINUTE)
  expect(found()).toEqual(['Truck 118', 'Truck 124'])
})

test("a device that the list has under two trucks is his truck's", async () => {
  const { device } = await linkedDay()
  for (const asset of referenceLists.assetList) if (asset.AN === 'Truck 124') asset.FI = device.serial
  expect(found()).toEqual(['Truck 118'])
})
