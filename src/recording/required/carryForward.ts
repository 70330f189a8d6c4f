// The lite edition has no asset list: the driver typed his truck once, and it stays his until he types another.
import { takePapers } from '../../config/lookups/routePapers.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { type DaySummary, storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isBlank } from './issues.ts'

/** The names of each field: in the route, in a manifest, in a day's summary. */
const FIELDS = [
  ['truckNumber', 'TruckNumber', 'RouteTruckNumber'],
  ['lteTrailerNumber', 'LteTrailerNumber', 'LteTrailerNumber'],
  ['truckLicense', 'LicensePlate', 'RouteTractorLicense'],
] as const

/** Fills today's empty fields from the days before. Answers whether it found anything. */
export function carryForward(summary: DaySummary): boolean {
  let isCarried = false
  for (const [inRoute, inManifest, inSummary] of FIELDS) {
    const value = routeData[inRoute] ? undefined : lastEntered(inManifest)
    if (!value) continue
    takePapers({ [inRoute]: value })
    storeELDSummary(summary.RouteDay, { [inSummary]: value })
    isCarried = true
  }
  if (!summary.LteTrailerNumber) {
    storeELDSummary(summary.RouteDay, { LteTrailerNumber: routeData.lteTrailerNumber })
  }
  return isCarried
}

/** Looks back day by day, up to the first day without a manifest. */
function lastEntered(field: (typeof FIELDS)[number][1]): string | undefined {
  for (let day = dayDelta(todayMidnight(), -1); routeData.manifest[day]; day = dayDelta(day, -1)) {
    const value = routeData.manifest[day][field]
    if (!isBlank(value)) return value
  }
  return undefined
}
