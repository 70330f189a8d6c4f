import { db } from '../../../config/db.ts'
import { joinOdometers } from '../../../config/lookups/routeOdometers.ts'
import { followCoDriver, followPapers, takePapers } from '../../../config/lookups/routePapers.ts'
import { takeLiteAssets, takeTrailer, takeTruck } from '../../../config/lookups/routeVehicle.ts'
import { build } from '../../../core/build.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { setToMidnightTz } from '../../../core/time/clock.ts'
import { reFormatDateNoTimeToISO } from '../../../core/time/dateTexts.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { eldSummaryObj } from '../../../records/log/eldSummaryObj.ts'
import { beginRoute, routeData } from '../../../records/route/routeData.ts'
import { routeSaves } from '../../../records/route/routeSaves.ts'
import { numberOrNull, textOf, wholeOf } from '../../../server/fields.ts'
import { getELDSummary } from '../../../server/lists/daySummaries.ts'
import { instant } from '../../../server/reader.ts'
import type { Reply } from '../../../server/request.ts'
import { saveRouteDetails } from '../../vehicle/saveRouteDetails.ts'

/**
 * What the driver has said of his vehicle is on its way to the carrier, whose answers still tell of the one before. What he
 * adds to a past day is no news of this one.
 */
export async function isVehicleOnItsWay(): Promise<boolean> {
  if (routeSaves.isOwed) return true
  const rows = await db.tryRead('SELECT 1 FROM routedetails WHERE fld1 IS NULL LIMIT 1')
  return !rows.ok || rows.value.length > 0
}

/** The carrier's word on the present route, and with `isVehicleNews` also on its vehicle. */
export function takeRouteRecord(reply: Reply, { isVehicleNews }: { isVehicleNews: boolean }): void {
  const RouteID = wholeOf(reply.RouteID)
  if (RouteID === 0) return
  const { routeODEnd } = routeData
  beginRoute(RouteID, dayOf(reply.RouteDate) ?? routeData.RouteDate)
  if (isVehicleNews) {
    if (build.liteVer) takeLiteVehicle()
    else takeVehicle(reply)
    // Those of another truck are none of the one that the phone is paired to.
    if ([0, wholeOf(reply.routeTractorID)].includes(tabletPair.assetID)) joinOdometers(odometersOf(reply))
    followCoDriver(wholeOf(reply.CoDriverID), said(reply.CoDriverName))
    followPapers({ truckNumber: textOf(reply.TRUCKNUMBER), lteTrailerNumber: textOf(reply.TRAILERNUMBER) })
    takePapers({ routeTrackingID: said(reply.routeTrackingID) })
  }
  const { routeODEnd: odometer, routeTractorID } = routeData
  deviceLog(`route ${RouteID}: odometer ${routeODEnd} is ${odometer}, truck ${routeTractorID}`)
}

const said = (value: unknown) => (value === undefined || value === null ? undefined : textOf(value))

function dayOf(date: unknown): number | undefined {
  const time = instant(date) ?? reFormatDateNoTimeToISO(textOf(date))
  return time === undefined ? undefined : setToMidnightTz(time)
}

/** A paired phone belongs to its truck. A truck that the carrier doesn't know yet, it learns from the phone. */
function takeVehicle({ routeTractorID, routeTrailerID }: Reply): void {
  const truck = tabletPair.assetID || (said(routeTractorID) && wholeOf(routeTractorID))
  if (typeof truck === 'number') takeTruck(truck)
  else if (routeData.routeTractorID > 0) void saveRouteDetails()
  if (said(routeTrailerID)) takeTrailer(wholeOf(routeTrailerID))
}

function takeLiteVehicle(): void {
  takeLiteAssets(eldSummaryObj.days.slice(0, 1))
  if (eldSummaryObj.days.length === 0) void getELDSummary()
}

const odometersOf = ({ routeODStart, routeODEnd }: Reply) => ({
  routeODStart: wholeMiles(routeODStart),
  routeODEnd: wholeMiles(routeODEnd),
})

function wholeMiles(sent: unknown): number | null {
  const miles = numberOrNull(sent)
  return miles === null ? null : Math.round(miles)
}
