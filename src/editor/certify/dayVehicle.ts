import { getAssetLPFromID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takePapers } from '../../config/lookups/routePapers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { papersOf } from '../../papers/declared.ts'
import { completeDay } from '../../papers/saveRouteDetails.ts'
import { routeData } from '../../records/route/routeData.ts'

/** What a log day is certified with. The odometer is the engine's last one in miles; 0 and '' are none. */
export type DayVehicle = { odometer: number; truck: number; document: string }

export function vehicleOf(day: number): DayVehicle {
  const { truck, document, lastMiles } = papersOf(day)
  // The summary of today tells what the route's odometer was when it was last saved.
  const present = day === todayMidnight() ? routeData.routeODEnd : 0
  return { odometer: Math.trunc((present || lastMiles) ?? 0), truck, document }
}

/** The driver has completed it. The carrier hears of it, too. */
export async function completeVehicle(day: number, entered: Partial<DayVehicle>): Promise<void> {
  const { truck, odometer, document } = entered
  // The next save of today's route would take it back.
  if (day === todayMidnight()) {
    if (truck !== undefined) takeTruck(truck)
    if (odometer !== undefined) setOdometers({ routeODEnd: odometer })
    takePapers({ routeTrackingID: document })
  }
  const said = {
    ...(truck !== undefined && { truck, truckLicense: getAssetLPFromID(truck) }),
    ...(odometer !== undefined && { lastMiles: odometer }),
    ...(document !== undefined && { document: cleanReason(document) }),
  }
  void storeJobState()
  await completeDay(day, said)
}
