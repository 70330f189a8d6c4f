/*
 * Checks that the engine's miles and the dashboard's reading convert into each other without loss,
 * in miles and in km.
 */
import { expect, test } from 'vitest'
import { storeSettings } from '../../config/settings.ts'
import { resetRecords } from '../../core/record.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { shownOnDash, typedFromDash } from './odometerScales.ts'

const TRUCK = 41

function calibrated(DOD: number | null, EOD: number | null): void {
  resetRecords()
  referenceLists.assetList = [{ ID: TRUCK, DOD, EOD } as Asset]
}

// The dashboard is 300 - 100 = 200 ahead, so 500 shows as 700. With a null there is no offset, but
// a 0 is a real reading: 300 - 500 would be negative and shows as 0.
test.each([
  { dash: 300, engine: 100, odometer: 500, shows: 700 },
  { dash: 300, engine: null, odometer: 500, shows: 500 },
  { dash: null, engine: null, odometer: 234.7, shows: 234 },
  { dash: 0, engine: 500, odometer: 300, shows: 0 },
])('a dashboard at $dash while the engine tells $engine', async ({ dash, engine, odometer, shows }) => {
  calibrated(dash, engine)
  await storeSettings({ METRIC: 0 })
  expect(shownOnDash(odometer, TRUCK)).toBe(shows)
  // A reading cut off at 0 cannot be turned back: 0 would give 500 here, not 300.
  if (shows > 0) expect(typedFromDash(shows, TRUCK)).toBe(Math.trunc(odometer))
})

test('an odometer that is read and stored in km loses no mile', async () => {
  calibrated(300_000, 299_100)
  await storeSettings({ METRIC: 1 })
  expect(shownOnDash(412_345, TRUCK)).toBe(665_053)
  // A whole km is up to 0.31 miles off, so rounding finds the mile again where cutting could lose
  // one.
  for (let miles = 412_000; miles < 412_100; miles++)
    expect(typedFromDash(shownOnDash(miles, TRUCK), TRUCK)).toBe(miles)
})
