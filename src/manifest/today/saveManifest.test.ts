/*
 * Checks that saving a manifest writes the odometers that were typed and leaves the others alone,
 * even after the day has changed underneath it.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { storeSettings } from '../../config/settings.ts'
import { MINUTE } from '../../core/text/units.ts'
import { lte } from '../../records/carrier/lte.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveManifest } from './saveManifest.ts'

test("a manifest that was open over midnight leaves the new day's odometers as they are", async () => {
  const { time } = await simulatedDay({ from: '2026-06-10T23:55' })
  await storeSettings({ ALLOW_DRIVE_UPDATE: 1, METRIC: 0 })
  lte.enterOdometerAOBRD = 1
  Object.assign(routeData, { startOdometerAOBRD: 412_000, endOdometerAOBRD: 412_300 })
  await time.passes(10 * MINUTE)
  // Midnight has made yesterday's end, 412,300, the new start. An empty save must not bring
  // 412,000 back, and typing an end alone must not touch the start.
  expect(routeData.startOdometerAOBRD).toBe(412_300)

  await saveManifest({})
  expect(routeData).toMatchObject({ startOdometerAOBRD: 412_300, endOdometerAOBRD: 412_300 })
  await saveManifest({ endOdometer: 412_450 })
  expect(routeData).toMatchObject({ startOdometerAOBRD: 412_300, endOdometerAOBRD: 412_450 })
})
