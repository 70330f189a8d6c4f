import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takePapers } from '../../config/lookups/routePapers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { papersOf } from '../../papers/declared.ts'
import { completeDay } from '../../papers/saveRouteDetails.ts'
import type { Papers } from '../../records/route/papers.ts'
import { routeData } from '../../records/route/routeData.ts'

/** The truck that a log day is certified with. `odometer`: the engine's last one, in miles. 0 and '' mean none. */
export type DayVehicle = { odometer: number; truck: number; document: string }

export function vehicleOf(day: number): DayVehicle {
  const { truck, document, lastMiles } = papersOf(day)
  // Today's odometer comes from the route: the summary has an older one, from when the route was last saved.
  const present = day === todayMidnight() ? routeData.routeODEnd : 0
  return { odometer: Math.trunc((present || lastMiles) ?? 0), truck, document }
}

/** Stores what the driver has entered, and sends it to the carrier. */
export async function completeVehicle(day: number, said: Partial<Papers>): Promise<void> {
  const { truck, lastMiles, document } = said
  // Today's route must have it, too: else the next save of the route would bring the old values back.
  if (day === todayMidnight()) {
    if (truck !== undefined) takeTruck(truck)
    if (lastMiles !== undefined) setOdometers({ routeODEnd: lastMiles })
    takePapers({ routeTrackingID: document })
  }
  void storeJobState()
  await completeDay(day, said)
}
