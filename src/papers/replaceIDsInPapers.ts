import { todayMidnight } from '../core/time/clock.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'
import { tellAgain } from './upload/manifestRow.ts'
import { takeCarriersIDs } from './vehicleIDs.ts'

/**
 * Call when the carrier has given its own ids to trucks or trailers that were made on the phone. It may have heard of today's route and of
 * past days under the phone's ids, so these are sent again.
 */
export async function replaceIDsInPapers(): Promise<void> {
  const { days, isInRoute } = await takeCarriersIDs()
  if (isInRoute) void saveRouteDetails()
  void tellAgain(days.filter((day) => day < todayMidnight()))
}
