import { renameVehicles } from '../config/lookups/routeVehicle.ts'
import { pairingReport } from '../records/engine/pairingReport.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import type { Papers } from '../records/route/papers.ts'
import { routeData } from '../records/route/routeData.ts'
import { ownIDs } from '../server/lists/ownIDs.ts'
import { hearPresent, notePresent } from './present.ts'
import { nameInWords } from './words.ts'

/**
 * Returns a function that puts the carrier's ids in place of the phone's. The carrier may tell a trailer by the phone's id if it first
 * heard of it so.
 */
export async function byCarriersIDs(): Promise<<Told extends Partial<Papers>>(told: Told) => Told> {
  const ids = await ownIDs()
  const own = (id: number) => ids.get(id) ?? id
  return (told) => {
    const { truck, trailers } = told
    return { ...told, ...(truck && { truck: own(truck) }), ...(trailers && { trailers: trailers.map(own) }) }
  }
}

/**
 * Puts the carrier's ids in place of the phone's, for trucks and trailers that were made on the phone. Call again before each upload: an
 * open page may just have used one of the phone's. Returns which `days` had one, and whether today's route did.
 */
export async function takeCarriersIDs(): Promise<{ days: number[]; isInRoute: boolean }> {
  const ids = await ownIDs()
  if (ids.size === 0) return { days: [], isInRoute: false }
  const own = (id: number) => ids.get(id) ?? id
  const days = Object.values(routeData.manifest).filter(({ RouteTracktorID, RouteTrailerID }) =>
    [RouteTracktorID, ...RouteTrailerID].some((id) => ids.has(id)),
  )
  for (const day of days) {
    day.RouteTracktorID = own(day.RouteTracktorID)
    day.RouteTrailerID = day.RouteTrailerID.map(own)
  }
  for (const day of eldSummaryObj.days) {
    day.RouteTractorID = own(day.RouteTractorID)
    day.RouteTrailerID = day.RouteTrailerID.map(own)
    for (const inspection of day.Inspections) {
      inspection.AssetID = own(inspection.AssetID)
      if (inspection.AssetID2) inspection.AssetID2 = own(inspection.AssetID2)
    }
  }
  hearPresent()
  nameInWords(own)
  const { routeTractorID, routeTrailerID } = routeData
  renameVehicles(own)
  notePresent()
  pairingReport.fobIDTruck = own(pairingReport.fobIDTruck)
  const isInRoute = [routeTractorID, routeTrailerID].some((id) => ids.has(id))
  return { days: days.map(({ RouteDay }) => RouteDay), isInRoute }
}
