import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { DAY, row } from '../../elog/testing/testLog.ts'
import { routeData } from '../../records/route/routeData.ts'

test('a phone that is new to his truck goes on from where he left it on Friday', async () => {
  const { time } = await simulatedDay()
  const { rowid: _, ...friday } = row('off 0-24', { assetid: 43, odometer: 256_385 }, dayDelta(DAY, -3))
  await changeDay(friday.logdate, (deletes) => ({ ...NO_CHANGE, deletes, inserts: [friday] }), {
    evenCertified: true,
    mayCutDriving: 'copy of the server',
  })
  takeTruck(43)
  await time.passes(5 * SECOND)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_385, 256_385])
})
