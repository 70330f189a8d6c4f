/*
 * Sends a check number given today through `addShippingDocument` to the simulated carrier, lets
 * midnight pass, and looks at what the carrier holds for either day. Both days share `routeData`,
 * so a number left standing there would go out again with the next day's papers.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { routeData } from '../records/route/routeData.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'
import { addShippingDocument } from './shippingDocument.ts'

/** At a stop a driver writes down the number of the check that he is given. It stands among that day's documents, no other's. */
test('the checks of a day aren’t the shipping documents of the next one', async () => {
  const { server, time } = await simulatedDay()
  const { id } = server.driver('Dale')
  const today = todayMidnight()
  Object.assign(routeData, {
    RouteID: today,
    RouteDate: today,
    routeTractorID: 41,
    routeTrackingID: 'BOL 48213',
  })
  await saveRouteDetails()
  await time.passes(MINUTE)
  await addShippingDocument(today, '10442')
  await time.passes(5 * MINUTE)
  expect(server.holdings.days[id]?.[today]?.ROUTETRACKINGID).toBe('BOL 48213, 10442')

  // Counted from the present time, as some minutes have already passed: the phone wakes six hours
  // after the next midnight.
  time.sleeps(dayDelta(today, 1) + 6 * HOUR - Date.now())
  await time.passes(5 * MINUTE)
  expect(routeData.routeTrackingID).toBe('BOL 48213')
  await saveRouteDetails()
  await time.passes(5 * MINUTE)
  expect(server.holdings.days[id]?.[dayDelta(today, 1)]?.ROUTETRACKINGID).toBe('BOL 48213')
})
