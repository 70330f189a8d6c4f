// A day's truck and load, as this phone holds them. They stand in two places: for the last two weeks in the day's summary, and for half a
// year in its manifest.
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

/**
 * Whether these papers still stand as they were sent. Odometers don't count, as the engine goes on meanwhile. Nor do further trailers: only
 * the first one is sent.
 */
export function isSaidStill({ day, sent }: PapersOfDay): boolean {
  const now = (day === routeData.RouteDate ? presentPapers() : declaredOn(day)) ?? sent
  const facts = FACT_NAMES.filter((fact) => !OF_DAY.includes(fact) && fact in sent && fact in now)
  return isAlike(papersAs('route', pick(now, facts)), papersAs('route', pick(sent, facts)))
}

/** Writes the changes into the day's summary and its manifest. What isn't in `changes` stays. */
export function declare(day: number, changes: Partial<Papers>): void {
  const [summary, papers] = [summaryOf(day), { ...papersOf(day), ...changes }]
  if (summary) Object.assign(summary, papersAs('summary', changes))
  routeData.manifest[day] ??= emptyManifest(day)
  const manifest = routeData.manifest[day]
  Object.assign(manifest, papersAs('manifest', papers), { RouteID: summary?.LogID || manifest.RouteID })
}

/** Puts what the driver has said of these days over what the phone holds of them, which may be an older copy. */
export function layWordsOver(days: number[]): void {
  for (const day of days.filter((day) => day < Date.now() && declaredOn(day))) {
    const [known, words] = [papersOf(day), wordsOn(day)]
    declare(day, layOver({ ...known, ...saidIn(words) }, known, words).papers)
  }
}

/**
 * The driver has changed a past day's truck or load. Store the day's manifest or what completes it afterwards: until then, the change
 * doesn't wait for the carrier.
 */
export function correct(day: number, changes: Partial<Papers>): void {
  if (day === routeData.RouteDate) beginToday()
  say(day, changes, papersOf(day))
  declare(day, changes)
  const summary = summaryOf(day)
  // The driver was shown all trailers of the day, and has written down the right ones.
  if (summary && changes.trailers) summary.PulledTrailers = []
}

/** For a day that nobody has told anything about. -1: the carrier's present rule says whether the driver may edit its driving. */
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

/** Gives a manifest to each summarised day that has none. */
export function updateManifestFromSummary(): void {
  for (const summary of eldSummaryObj.days) routeData.manifest[summary.RouteDay] ??= manifestOf(summary)
}

/** Today's manifest takes over what today's summary says: the log reads the day's truck from the manifest. */
export function keepTodaysManifest(): void {
  const [summary, manifest] = [summaryOf(todayMidnight()), routeData.manifest[todayMidnight()]]
  if (summary && manifest) Object.assign(manifest, papersAs('manifest', papersIn('summary', summary)))
}
