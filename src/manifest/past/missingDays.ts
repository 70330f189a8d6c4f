import { todayMidnight } from '../../core/time/clock.ts'
import { eldSummaryObj, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { inManifest, manifestOf } from './dayManifest.ts'

/** Gives each summarised day that lacks one its manifest. */
export function updateManifestFromSummary(): void {
  for (const summary of eldSummaryObj.days) routeData.manifest[summary.RouteDay] ??= manifestOf(summary)
}

/** The log takes the day's truck from the manifest, so today's follows the route. */
export function keepTodaysManifest(): void {
  const [summary, manifest] = [summaryOf(todayMidnight()), routeData.manifest[todayMidnight()]]
  if (summary && manifest) Object.assign(manifest, inManifest(summary))
}
