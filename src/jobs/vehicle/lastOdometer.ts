import { todayMidnight } from '../../core/time/clock.ts'
import { storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'

/** How far the truck had come when this day ended: while nothing else of the vehicle changes, nobody saves it. */
export async function saveLastOdometer(day: number): Promise<void> {
  const ended = summaryOf(day)
  const { routeTractorID, routeODEnd } = routeData
  // The office may have put him into another truck while his phone slept.
  if (!ended || !routeODEnd || ended.RouteTractorID !== routeTractorID) return
  const { LogID: routeID, RouteTrackingID: routeTrackingID } = ended
  storeELDSummary(day, { RouteODEnd: routeODEnd })
  storeELDSummary(todayMidnight(), { RouteODEnd: routeODEnd })
  await saveRouteDetails({
    pastRoute: { date: day, routeID, routeODEnd, routeTractorID, routeTrackingID },
  })
}
