import { renameVehicles } from '../config/lookups/routeVehicle.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { pairingReport } from '../records/engine/pairingReport.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { routeData } from '../records/route/routeData.ts'
import { hearPresent, notePresent } from './present.ts'
import { saveRouteDetails } from './saveRouteDetails.ts'
import { tellAgain } from './upload/manifestRow.ts'
import { nameInWords } from './words.ts'

/** Trucks and trailers that were made on the phone go by the carrier's ids. It may have heard of them under the phone's. */
export function nameInPapers(own: (id: number) => number): void {
  const isMade = (id: number) => own(id) !== id
  const { manifest, routeTractorID, routeTrailerID } = routeData
  const days = Object.values(manifest).filter(({ RouteTracktorID, RouteTrailerID }) =>
    [RouteTracktorID, ...RouteTrailerID].some(isMade),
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
  renameVehicles(own)
  notePresent()
  pairingReport.fobIDTruck = own(pairingReport.fobIDTruck)
  if ([routeTractorID, routeTrailerID].some(isMade)) void saveRouteDetails()
  void tellAgain(days.map(({ RouteDay }) => RouteDay).filter((day) => day < todayMidnight()))
}
