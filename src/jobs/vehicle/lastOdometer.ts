import { db } from '../../config/db.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { agreedSummaries, storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { agreeFirst } from '../../server/lists/ownWords.ts'
import { knownVehicle } from './knownVehicle.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'

/** How far the truck had come when this day ended: while nothing else of the vehicle changes, nobody saves it. */
export async function saveLastOdometer(day: number): Promise<void> {
  const ended = summaryOf(day)
  const { routeTractorID, routeODEnd } = routeData
  if (ended) await agreeByVehicle(day)
  // The office may have put him into another truck while his phone slept.
  if (!ended || !routeODEnd || ended.RouteTractorID !== routeTractorID) return
  const { LogID: routeID, RouteTrackingID: routeTrackingID } = ended
  storeELDSummary(day, { RouteODEnd: routeODEnd })
  storeELDSummary(todayMidnight(), { RouteODEnd: routeODEnd })
  const pastRoute = { date: day, routeID, routeODEnd, routeTractorID, routeTrackingID }
  await saveRouteDetails({ pastRoute })
}

/**
 * Of a day that the phone has spent without a network, both had what they had agreed on before. A full phone doesn't store that now, but
 * knows it: with the next snapshot, or whatever he says of that day, it lasts.
 */
async function agreeByVehicle(day: number): Promise<void> {
  const { agreed } = await knownVehicle()
  const { agreedDays } = agreedSummaries
  if (!agreed || agreedDays.some(({ RouteDay }) => RouteDay === day)) return
  agreedDays.unshift({
    RouteDay: day,
    RouteTractorID: agreed.routeTractorID ?? 0,
    RouteTrailerID: [agreed.routeTrailerID ?? 0],
    CoDriverID: agreed.routeCoDriverID,
    RouteTrackingID: agreed.routeTrackingID,
    Inspections: [],
  })
  await db.transact(agreeFirst(day))
}
