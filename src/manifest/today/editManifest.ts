/*
 * Carries the driver's changes of truck, trailer and papers into today's records. `editManifest`
 * compares the route before and after the change, and saves an event for each difference that
 * `editEvents` words. `changeTruck` is one such change, made through it. `routeData` is the shared
 * state: the change is made there, and the summary and the events are drawn from it.
 */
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
  // Has to come before `edit`, or there would be nothing to compare with.
  const before = entriesOfRoute()
  // Must be done when it returns: nothing waits for a promise here, so a later change would be
  // missing from the summary and the events.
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

/**
 * Pass this to `changeTruck` for a truck without a trailer. Leaving the argument out means
 * something else: the present trailer and its papers stay.
 */
export const NO_TRAILER = { routeTrailerID: 0, lteTrailerNumber: '', trailerLicense: '', trailerVin: '' }

/** The driver is in this truck now, with this trailer. If none is given, he has taken his trailer along. */
export function changeTruck(truck: number, trailer?: typeof NO_TRAILER): void {
  // Truck and trailer change in one edit, so they are compared and stored together.
  editManifest(() => {
    takeTruck(truck)
    if (!trailer) return
    const { lteTrailerNumber, trailerLicense, trailerVin } = trailer
    takeTrailer(trailer.routeTrailerID)
    takePapers({ lteTrailerNumber, trailerLicense, trailerVin })
  })
}

function entriesOfRoute(): Entries {
  const { startOdometerAOBRD, endOdometerAOBRD } = routeData
  // A new object each time, so the entries taken before a change do not move along with
  // `routeData`.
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
