/*
 * Takes a simulated driver past midnight and checks that the new day's manifest names truck 41,
 * and that a later change of truck reaches the log.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { truckOf } from '../../elog/rows/dutyRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { editManifest } from '../today/editManifest.ts'

test('each day begins with a manifest, and the log names the truck that the driver takes later', async () => {
  const { time } = await simulatedDay({ from: '2026-06-10T23:50' })
  // From 23:50 this leads to 00:10, so `todayMidnight` must be read after it.
  await time.passes(20 * MINUTE)
  const today = todayMidnight()
  expect(routeData.manifest[today].RouteTracktorID).toBe(41)

  editManifest(() => Object.assign(routeData, { routeTractorID: 43 }))
  await time.passes(MINUTE)
  expect(truckOf(today)).toBe(43)
})
