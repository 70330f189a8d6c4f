/*
 * Asks the asset lookups about a small list where the id 5 and, but for its case, the name "Truck
 * 6" occur twice. The answers thus show which duplicate wins.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { ADD_NEW, type Asset, referenceLists, TRUCK } from '../../records/carrier/referenceLists.ts'
import { setConfigID } from '../settings.ts'
import * as assets from './assets.ts'

/**
 * `more` is spread last, so it overrides the defaults. The null odometers count as unknown.
 */
const asset = (ID: number, AN: string, more: Partial<Asset> = {}): Asset => ({
  ...{ ID, AN, AT: TRUCK, VIN: '', OVIN: '', LP: '', FI: '', BOB: '', CAG: 0, DOD: null, EOD: null },
  ...more,
})

beforeEach(() => {
  resetRecords()
  referenceLists.assetList = [
    asset(0, '< Add New >', { AT: ADD_NEW, FI: 'none' }),
    asset(5, 'Truck <5>', { VIN: '1m8-gdm9a xkp042788' }),
    asset(6, 'Truck 6', { FI: 'A1', OVIN: '1M8GDM9AXKP042788' }),
    asset(7, 'TRUCK 6', { FI: 'B2' }),
    asset(5, 'Old 5', { VIN: 'X', BOB: '1' }),
  ]
})

// For id 5 the name comes from the first entry, without its angle brackets, but the bobtail switch
// from the last. 'truck 6' fits the ids 6 and 7, and the last wins. Id 0 is never looked up, so
// its FI 'none' stays hidden.
test.each([
  { ask: () => assets.getAssetNameFromID(5), answer: 'Truck 5' },
  { ask: () => assets.getAssetNameFromID(99), answer: '' },
  { ask: () => assets.getAssetNameFromID(0), answer: '' },
  { ask: () => assets.getAssetVinFromID(5), answer: '1M8GDM9AXKP042788' },
  { ask: () => assets.getAssetOVinDVinFromID(5), answer: '-1M8GDM9AXKP042788' },
  { ask: () => assets.getAssetOVinDVinFromID(99), answer: '-' },
  { ask: () => assets.getFobFromAssetID(6), answer: 'A1' },
  { ask: () => assets.getFobFromAssetID(0), answer: '' },
  { ask: () => assets.getBobFromID(5), answer: 1 },
  { ask: () => assets.getAssetIDFromName('truck 6'), answer: 7 },
  { ask: () => assets.getAssetIDFromName(''), answer: -1 },
  { ask: () => assets.getAssetIDFromFob('b2'), answer: 7 },
  { ask: () => assets.getAssetIDFromOVin('1m8gdm9axkp042788'), answer: 6 },
  { ask: () => assets.getAssetIDFromOVin('1M8GDM9A0KP042788'), answer: -1 },
])('$ask is "$answer"', ({ ask, answer }) => {
  expect(ask()).toBe(answer)
})

test('the odometers of an asset count once both are known', () => {
  assets.setDODAndEODForAssetID(6, { DOD: 120_000 })
  expect(assets.getOdometerOffsetsFromAssetID(6)).toBeUndefined()
  // A zero is a known odometer, as the lookup tests for a number and not for truth.
  assets.setDODAndEODForAssetID(6, { EOD: 0 })
  expect(assets.getOdometerOffsetsFromAssetID(6)).toEqual({ dash: 120_000, engine: 0 })
  expect(assets.setFobIDForAssetID(99, 'C3')).toBe(false)
})

test('a truck pulls a trailer unless it is a bobtail; without bobtails the driver says so', () => {
  // The last entry of truck 5 has BOB '1'; the empty BOB of truck 6 counts as 0, so it needs a
  // trailer.
  expect([assets.hasATrailer(5), assets.hasATrailer(6)]).toEqual([false, true])
  // No asset has a BOB now, so `TRUCK_HAS_TRAILER` decides.
  referenceLists.assetList = [asset(5, 'Truck 5')]
  setConfigID('TRUCK_HAS_TRAILER', 0)
  expect(assets.hasATrailer(5)).toBe(false)
})
