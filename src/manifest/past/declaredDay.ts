// What stands on the phone about a past day's vehicle and load, as the driver reads it.
import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getAssetLPFromID, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { build } from '../../core/build.ts'
import { noneStr, onLines } from '../../core/text/texts.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { type Declared, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { Entries } from '../fields/editEvents.ts'
import { declaredIn, emptyManifest, inManifest } from './dayManifest.ts'

export const declaredFor = (day: number): Declared =>
  summaryOf(day) ?? declaredIn(routeData.manifest[day] ?? emptyManifest(day))

/** Both places learn it. Whatever isn't named stays as it is. */
export function declare(day: number, changes: Partial<Declared>): void {
  const summary = summaryOf(day)
  const declared = { ...declaredFor(day), ...changes }
  if (summary) Object.assign(summary, changes)
  routeData.manifest[day] ??= emptyManifest(day)
  const manifest = routeData.manifest[day]
  Object.assign(manifest, inManifest(declared), { RouteID: summary?.LogID || manifest.RouteID })
}

export const shownOf = (declared: Declared) => ({
  truck: declared.RouteTractorID,
  truckLicense: declared.RouteTractorLicense || getAssetLPFromID(declared.RouteTractorID),
  truckNumber: declared.RouteTruckNumber,
  trailers: onLines(trailersOf(declared)),
  coDriver: declared.CoDriverID,
  coDriverName: getDriverNameFromID(declared.CoDriverID) || declared.CoDriverName,
  document: declared.RouteTrackingID,
  startOdometer: convertOdometerToCountry(declared.StartOdometerAOBRD ?? 0),
  endOdometer: convertOdometerToCountry(declared.EndOdometerAOBRD ?? 0),
})

export type Shown = ReturnType<typeof shownOf>

function trailersOf({ RouteTrailerID, LteTrailerNumber }: Declared): string {
  if (build.liteVer) return LteTrailerNumber
  const listed = RouteTrailerID.map(getAssetNameFromID).filter(Boolean)
  return listed.join(',') || LteTrailerNumber
}

/** As the office reads of an edit. */
export function entriesOf(day: number): Entries {
  const shown = shownOf(declaredFor(day))
  return {
    truck: noneStr(getAssetNameFromID(shown.truck)),
    document: shown.document,
    truckLicense: shown.truckLicense,
    coDriver: shown.coDriverName,
    truckNumber: shown.truckNumber,
    trailer: trailersOf(declaredFor(day)),
    ...(entersOdometers(day) && { startOdometer: shown.startOdometer, endOdometer: shown.endOdometer }),
  }
}
