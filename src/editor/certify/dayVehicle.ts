import { getAssetLPFromID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takePapers } from '../../config/lookups/routePapers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { saveRouteDetails } from '../../jobs/vehicle/saveRouteDetails.ts'
import { declare, declaredFor } from '../../manifest/past/declaredDay.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'

/** What a log day is certified with. The odometer is the engine's last one in miles; 0 and '' are none. */
export type DayVehicle = { odometer: number; truck: number; document: string }

export function vehicleOf(day: number): DayVehicle {
  const { RouteTractorID, RouteTrackingID } = declaredFor(day)
  // The summary of today tells what the route's odometer was when it was last saved.
  const present = day === todayMidnight() ? routeData.routeODEnd : 0
  const odometer = present || (summaryOf(day) ?? routeData.manifest[day])?.RouteODEnd
  return { odometer: Math.trunc(odometer ?? 0), truck: RouteTractorID, document: RouteTrackingID }
}

/** The driver has completed it. The carrier hears of it, too. */
export async function completeVehicle(day: number, entered: Partial<DayVehicle>): Promise<void> {
  const before = vehicleOf(day)
  const { odometer, truck, document } = { ...before, ...entered }
  const RouteTrackingID = cleanReason(document)
  const license = truck === before.truck ? {} : { RouteTractorLicense: getAssetLPFromID(truck) }
  declare(day, { RouteTractorID: truck, RouteTrackingID, RouteODEnd: odometer, ...license })
  // The next save of today's route would take it back.
  if (day === todayMidnight()) {
    if (entered.truck !== undefined) takeTruck(truck)
    if (entered.odometer !== undefined) setOdometers({ routeODEnd: odometer })
    takePapers({ routeTrackingID: entered.document })
  }
  void storeJobState()
  await saveRouteDetails({
    pastRoute: {
      date: day,
      routeID: summaryOf(day)?.LogID ?? 0,
      routeODEnd: odometer,
      routeTractorID: truck,
      routeTrackingID: RouteTrackingID,
    },
  })
}
