// A past day's vehicle and load, in the words and units that the driver reads.
import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getAssetLPFromID, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { build } from '../../core/build.ts'
import { onLines } from '../../core/text/texts.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { papersOf } from '../../papers/declared.ts'
import { allTrailers, summaryOf } from '../../records/log/eldSummaryObj.ts'
import type { Papers } from '../../records/route/papers.ts'
import type { Entries } from '../fields/editEvents.ts'

/**
 * The day's papers come first, and the lookups fill the gaps: an empty plate is taken from the
 * asset list, while the kept co-driver name counts only where his ID gives none. Odometers are
 * converted to the country's unit, and a missing one goes in as 0.
 */
export function shownOf(day: number) {
  const papers = papersOf(day)
  return {
    ...papers,
    truckLicense: papers.truckLicense || getAssetLPFromID(papers.truck),
    trailers: onLines(trailersOn(day, papers)),
    coDriverName: getDriverNameFromID(papers.coDriver) || papers.coDriverName,
    startOdometer: convertOdometerToCountry(papers.startOdometer ?? 0),
    endOdometer: convertOdometerToCountry(papers.endOdometer ?? 0),
  }
}

export type Shown = ReturnType<typeof shownOf>

/**
 * The lite edition has only the kept text. Otherwise the summary's trailers win over those of the
 * papers, and IDs without a name drop out. Two named trailers give "Trailer 5311,Trailer 4807"; if
 * no name is left, the kept text steps in.
 */
function trailersOn(day: number, { trailers, trailerNames }: Papers): string {
  if (build.liteVer) return trailerNames
  const summary = summaryOf(day)
  const listed = (summary ? allTrailers(summary) : trailers).map(getAssetNameFromID).filter(Boolean)
  return listed.join(',') || trailerNames
}

/** The day's fields, as a note on an edit names them to the office. */
export function entriesOf(day: number): Entries {
  // The trailers are read anew below, since `shown.trailers` has already been through `onLines`
  // for the page.
  const shown = shownOf(day)
  return {
    truck: getAssetNameFromID(shown.truck),
    document: shown.document,
    truckLicense: shown.truckLicense,
    coDriver: shown.coDriverName,
    truckNumber: shown.truckNumber,
    trailer: trailersOn(day, papersOf(day)),
    ...(entersOdometers(day) && { startOdometer: shown.startOdometer, endOdometer: shown.endOdometer }),
  }
}
