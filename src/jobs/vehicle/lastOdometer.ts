import { agreeIfNew } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import {
  agreedSummaries,
  type Declared,
  storeELDSummary,
  summaryOf,
} from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { knownVehicle } from './knownVehicle.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'

/** How far the truck had come when this day ended: while nothing else of the vehicle changes, nobody saves it. */
export async function saveLastOdometer(day: number): Promise<void> {
  const ended = summaryOf(day)
  const { routeTractorID, routeODEnd } = routeData
  if (ended && !agreedSummaries.agreedDays.some(({ RouteDay }) => RouteDay === day)) await agreeByVehicle(day)
  // The office may have put him into another truck while his phone slept.
  if (!ended || !routeODEnd || ended.RouteTractorID !== routeTractorID) return
  const { LogID: routeID, RouteTrackingID: routeTrackingID } = ended
  storeELDSummary(day, { RouteODEnd: routeODEnd })
  storeELDSummary(todayMidnight(), { RouteODEnd: routeODEnd })
  const pastRoute = { date: day, routeID, routeODEnd, routeTractorID, routeTrackingID }
  await saveRouteDetails({ pastRoute })
}

/** Of a day that the phone has spent without a network, both had what they had agreed on before. */
async function agreeByVehicle(day: number): Promise<void> {
  const { agreed } = await knownVehicle()
  if (!agreed) return
  const copy: Partial<Declared> = {
    RouteTractorID: agreed.routeTractorID,
    RouteTrailerID: [agreed.routeTrailerID ?? 0],
    CoDriverID: agreed.routeCoDriverID,
    RouteTrackingID: agreed.routeTrackingID,
  }
  await db.transact([agreeIfNew('day', day, copy, getPeopleID())])
}
