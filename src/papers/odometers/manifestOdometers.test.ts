import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { storeSettings } from '../../config/settings.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { openManifestOdometers } from './manifestOdometers.ts'

test('the driver types what his dashboard shows, in km', async () => {
  await simulatedDay()
  await storeSettings({ METRIC: 1 })
  Object.assign(routeData, { routeTractorID: 41, routeODStart: 0, routeODEnd: 100 })
  const odometers = openManifestOdometers()
  expect([odometers.shown('routeODStart'), odometers.shown('routeODEnd')]).toEqual(['', 161])

  setDODAndEODForAssetID(41, { DOD: 300_000, EOD: 299_100 })
  odometers.changeEndOD(665_053)
  expect(routeData).toMatchObject({ routeODEnd: 412_345, editedOdometer: 1 })
  expect(odometers.shown('routeODEnd')).toBe(665_053)
})

test.each([
  { when: 'for the first time', currDistance: null, asks: 'Would you like to initialize the Odometer?' },
  {
    when: 'again',
    currDistance: 1200,
    asks: 'You have already initialized the Odometer. Would you like to reset it to a new initialized value.',
  },
])('the dashboard is compared with the engine $when', async ({ currDistance, asks }) => {
  const { driver, phone, time } = await simulatedDay()
  await storeSettings({ METRIC: 1 })
  Object.assign(routeData, { currDistance })
  obdData.lastTruckDistance = 100
  const odometers = openManifestOdometers()
  void odometers.initMileage()
  expect(phone.dialogs.open.at(-1)?.message).toBe(asks)
  driver.answers('Yes')
  await time.settled()
  odometers.page.dashBoardOdometer = 200
  expect([odometers.page.isBoxOpen, odometers.dashBoardOdometerOffset()]).toEqual([true, 39])
})
