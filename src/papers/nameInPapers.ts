import { todayMidnight } from '../core/time/clock.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'
import { tellAgain } from './upload/manifestRow.ts'
import { takeCarriersIDs } from './vehicleIDs.ts'

/** The carrier has named what was made on the phone, and may have heard of these days under the phone's ids. */
export async function nameInPapers(): Promise<void> {
  const { days, isInRoute } = await takeCarriersIDs()
  if (isInRoute) void saveRouteDetails()
  void tellAgain(days.filter((day) => day < todayMidnight()))
}
