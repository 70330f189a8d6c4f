// What stands on the phone about a day's truck and load. It stands there twice: in the day's summary, for the last two weeks, and in its
// manifest, for half a year.
import { configNumber } from '../config/settings.ts'
import { isAlike } from '../core/changes.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { type DaySummary, eldSummaryObj, summaryOf } from '../records/log/eldSummaryObj.ts'
import {
  FACT_NAMES,
  type In,
  noPapers,
  OF_DAY,
  type Papers,
  papersAs,
  papersIn,
} from '../records/route/papers.ts'
import { type Manifest, routeData } from '../records/route/routeData.ts'
import { beginToday, presentPapers } from './present.ts'
import { layOver, type PapersOfDay, pick, saidIn, say, wordsOn } from './words.ts'

export function declaredOn(day: number): Partial<Papers> | undefined {
  const [summary, manifest] = [summaryOf(day), routeData.manifest[day]]
  return summary ? papersIn('summary', summary) : manifest && papersIn('manifest', manifest)
}

export const papersOf = (day: number): Papers => ({ ...noPapers(), ...declaredOn(day) })

/** Nobody has changed them since they were sent. The engine counts on meanwhile; of the trailers, only the first one is sent. */
export function isSaidStill({ day, told }: PapersOfDay): boolean {
  const now = (day === routeData.RouteDate ? presentPapers() : declaredOn(day)) ?? told
  const facts = FACT_NAMES.filter((fact) => !OF_DAY.includes(fact) && fact in told && fact in now)
  return isAlike(papersAs('route', pick(now, facts)), papersAs('route', pick(told, facts)))
}

/** Both places learn it. Whatever isn't named stays as it is. */
export function declare(day: number, changes: Partial<Papers>): void {
  const [summary, papers] = [summaryOf(day), { ...papersOf(day), ...changes }]
  if (summary) Object.assign(summary, papersAs('summary', changes))
  routeData.manifest[day] ??= emptyManifest(day)
  const manifest = routeData.manifest[day]
  Object.assign(manifest, papersAs('manifest', papers), { RouteID: summary?.LogID || manifest.RouteID })
}

/** What the driver has said of these days lies over what stands there: an older copy, or the carrier's. */
export function layWordsOver(days: number[]): void {
  for (const day of days.filter((day) => day < Date.now() && declaredOn(day))) {
    const [known, words] = [papersOf(day), wordsOn(day)]
    declare(day, layOver({ ...known, ...saidIn(words) }, known, words).papers)
  }
}

/** The driver says so of a past day. It waits for the carrier once its manifest or its completion is stored. */
export function correct(day: number, changes: Partial<Papers>): void {
  if (day === routeData.RouteDate) beginToday()
  say(day, changes, papersOf(day))
  declare(day, changes)
}

/** Of a day that nobody knows anything about. It is kept under the recorder rule that the carrier says. */
export const emptyManifest = (RouteDay: number): Manifest => ({
  ...(papersAs('manifest', noPapers()) as In<'manifest'>),
  RouteDay,
  RouteID: 0,
  FMCSAAuthentication: '',
  AllowDriveUpdate: -1,
})

const manifestOf = (summary: DaySummary): Manifest => ({
  ...(papersAs('manifest', papersIn('summary', summary)) as In<'manifest'>),
  RouteDay: summary.RouteDay,
  RouteID: summary.LogID,
  FMCSAAuthentication: summary.FMCSAAuth,
  AllowDriveUpdate: configNumber('ALLOW_DRIVE_UPDATE'),
})

/** Gives each summarised day that lacks one its manifest. */
export function updateManifestFromSummary(): void {
  for (const summary of eldSummaryObj.days) routeData.manifest[summary.RouteDay] ??= manifestOf(summary)
}

/** The log takes the day's truck from the manifest, so today's follows the route. */
export function keepTodaysManifest(): void {
  const [summary, manifest] = [summaryOf(todayMidnight()), routeData.manifest[todayMidnight()]]
  if (summary && manifest) Object.assign(manifest, papersAs('manifest', papersIn('summary', summary)))
}
