import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { gpsOdometer } from './gpsOdometer.ts'

test.each([
  { since: 'in the same run', hasRestarted: false },
  { since: 'after a restart', hasRestarted: true },
])(
  'without an engine device the phone counts the way of its own truck, not of the one before ($since)',
  async ({ hasRestarted }) => {
    const { driver, truck, time } = await simulatedDay()
    await driver.goes(ON_DUTY)
    takeTruck(41)
    Object.assign(routeData, { routeODStart: 412_000, routeODEnd: 412_000 })
    truck.drive()
    await time.passes(10 * MINUTE)
    expect(routeData.routeODEnd).toBeGreaterThan(412_003)

    if (hasRestarted) gpsOdometer.countsForTruck = 0
    takeTruck(43)
    await time.passes(10 * MINUTE)
    expect(routeData.routeODStart).toBe(0)
    expect(routeData.routeODEnd).toBeGreaterThan(3)
    expect(routeData.routeODEnd).toBeLessThan(20)
  },
)

test('an exchanged odometer that the engine has told stands once it is silent', async () => {
  const { driver, truck, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(5 * MINUTE)
  Object.assign(routeData, { routeODStart: 116_945, routeODEnd: 116_945 })
  await time.passes(10 * MINUTE)
  expect(routeData.routeODEnd).toBeGreaterThan(116_948)
  expect(routeData.routeODEnd).toBeLessThan(116_965)
})
