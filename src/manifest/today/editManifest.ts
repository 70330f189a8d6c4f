import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takePapers } from '../../config/lookups/routePapers.ts'
import { takeTrailer, takeTruck } from '../../config/lookups/routeVehicle.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { MANIFEST_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { type Entries, editEvents } from '../fields/editEvents.ts'

/**
 * Makes a change of the driver's to today's vehicle and load, in `edit`. It is noted for the office and stored at once:
 * else the carrier's next answer would undo it.
 */
export function editManifest(edit: () => void): void {
  const today = todayMidnight()
  const before = entriesOfRoute()
  edit()
  storeELDSummary(today, {
    RouteTruckNumber: cleanReason(routeData.truckNumber),
    LteTrailerNumber: cleanReason(routeData.lteTrailerNumber),
    RouteTractorLicense: cleanReason(routeData.truckLicense),
  })
  for (const text of editEvents(before, entriesOfRoute(), today, getVehicleType()))
    void saveEldEdits(text, { type: MANIFEST_EDIT, logDate: today })
  void saveRouteDetails()
}

/** The driver is in this truck now. With `andTrailer` he has left the trailer behind, too. */
export function changeTruck(truck: number, { andTrailer = false } = {}): void {
  editManifest(() => {
    takeTruck(truck)
    if (!andTrailer) return
    takeTrailer(0)
    takePapers({ lteTrailerNumber: '' })
  })
}

function entriesOfRoute(): Entries {
  const { startOdometerAOBRD, endOdometerAOBRD } = routeData
  return {
    truck: getAssetNameFromID(routeData.routeTractorID),
    document: routeData.routeTrackingID,
    truckLicense: routeData.truckLicense,
    trailerLicense: routeData.trailerLicense,
    driverEnteredVin: routeData.driverEnteredVin,
    trailerVin: routeData.trailerVin,
    coDriver: routeData.CoDriverName,
    truckNumber: routeData.truckNumber,
    trailerNumber: routeData.lteTrailerNumber,
    trailer: getAssetNameFromID(routeData.routeTrailerID),
    ...(entersOdometers(todayMidnight()) && {
      startOdometer: convertOdometerToCountry(startOdometerAOBRD ?? 0),
      endOdometer: convertOdometerToCountry(endOdometerAOBRD ?? 0),
    }),
  }
}
