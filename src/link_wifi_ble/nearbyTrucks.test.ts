import { expect, test } from 'vitest'
import { linkedDay } from '../../sim/linkedDay.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { cmpTrucksNearby, findTrucksNearby, findTrucksNearbyTimer } from './nearbyTrucks.ts'

const found = () => engineLink.trucksNearby.toSorted(cmpTrucksNearby).map(({ truckName }) => truckName)

test('the trucks around are listed once each, the own one too although its device is connected', async () => {
  const { cab, phone, time } = await linkedDay()
  const { device } = cab.neighbourParks()
  void findTrucksNearby(5)
  await time.passes(2 * SECOND)
  phone.bluetoothLe.loses(device.address)
  await time.passes(4 * SECOND)
  expect(found()).toEqual(['Truck 118', 'Truck 124'])

  device.leavesRange()
  // The pages that ask for it may be opened one after the other.
  await time.passes(2 * MINUTE)
  void findTrucksNearbyTimer(10)
  await time.passes(11 * SECOND)
  expect(found()).toEqual(['Truck 118'])
  device.comesInRange()
  void findTrucksNearbyTimer(10)
  await time.passes(11 * SECOND)
  expect(found()).toEqual(['Truck 118'])
})
