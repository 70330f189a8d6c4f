import type { DaySummary } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetIDFromName } from './assets.ts'

/** A lite app knows one truck and one trailer: the route and these days get them. */
export function takeLiteAssets(days: DaySummary[]): void {
  const [tractor, trailer] = ['Tractor', 'Trailer'].map(getAssetIDFromName)
  Object.assign(routeData, { routeTractorID: tractor, routeTrailerID: trailer })
  for (const day of days) {
    day.RouteTractorID = tractor
    if (!day.RouteTrailerID.includes(trailer)) day.RouteTrailerID.push(trailer)
  }
}
