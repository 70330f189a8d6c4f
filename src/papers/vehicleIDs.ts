import { replaceIDsInRoute } from '../config/lookups/routeVehicle.ts'
import { pairingReport } from '../records/engine/pairingReport.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import type { Papers } from '../records/route/papers.ts'
import { routeData } from '../records/route/routeData.ts'
import { carriersIDIn, carriersIDs } from '../server/lists/localIDs.ts'
import { hearPresent, notePresent } from './present.ts'
import { replaceIDsInWords } from './words.ts'

/**
 * Returns a function that puts the carrier's ids in place of the phone's. The carrier may tell a trailer by the phone's id if it first
 * heard of it so.
 */
export async function byCarriersIDs(): Promise<<Some extends Partial<Papers>>(papers: Some) => Some> {
  const carriersID = carriersIDIn(await carriersIDs())
  return (papers) => {
    const { truck, trailers } = papers
    return {
      ...papers,
      ...(truck && { truck: carriersID(truck) }),
      ...(trailers && { trailers: trailers.map(carriersID) }),
    }
  }
}

/**
 * Puts the carrier's ids in place of the phone's, for trucks and trailers that were made on the phone. Call again before each upload: an
 * open page may just have used one of the phone's. Returns which `days` had one, and whether today's route did.
 */
export async function takeCarriersIDs(): Promise<{ days: number[]; isInRoute: boolean }> {
  const ids = await carriersIDs()
  if (ids.size === 0) return { days: [], isInRoute: false }
  const carriersID = carriersIDIn(ids)
  const days = Object.values(routeData.manifest).filter(({ RouteTracktorID, RouteTrailerID }) =>
    [RouteTracktorID, ...RouteTrailerID].some((id) => ids.has(id)),
  )
  for (const day of days) {
    day.RouteTracktorID = carriersID(day.RouteTracktorID)
    day.RouteTrailerID = day.RouteTrailerID.map(carriersID)
  }
  for (const day of eldSummaryObj.days) {
    day.RouteTractorID = carriersID(day.RouteTractorID)
    day.RouteTrailerID = day.RouteTrailerID.map(carriersID)
    day.PulledTrailers = day.PulledTrailers?.map(carriersID)
    for (const inspection of day.Inspections) {
      inspection.AssetID = carriersID(inspection.AssetID)
      if (inspection.AssetID2) inspection.AssetID2 = carriersID(inspection.AssetID2)
    }
  }
  hearPresent()
  replaceIDsInWords(carriersID)
  const { routeTractorID, routeTrailerID } = routeData
  replaceIDsInRoute(carriersID)
  notePresent()
  pairingReport.fobIDTruck = carriersID(pairingReport.fobIDTruck)
  const isInRoute = [routeTractorID, routeTrailerID].some((id) => ids.has(id))
  return { days: days.map(({ RouteDay }) => RouteDay), isInRoute }
}
