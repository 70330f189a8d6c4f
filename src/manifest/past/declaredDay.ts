// A past day's vehicle and load, in the words and units that the driver reads.
import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getAssetLPFromID, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { build } from '../../core/build.ts'
import { onLines } from '../../core/text/texts.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { papersOf } from '../../papers/declared.ts'
import type { Papers } from '../../records/route/papers.ts'
import type { Entries } from '../fields/editEvents.ts'

export const shownOf = (papers: Papers) => ({
  ...papers,
  truckLicense: papers.truckLicense || getAssetLPFromID(papers.truck),
  trailers: onLines(trailersOf(papers)),
  coDriverName: getDriverNameFromID(papers.coDriver) || papers.coDriverName,
  startOdometer: convertOdometerToCountry(papers.startOdometer ?? 0),
  endOdometer: convertOdometerToCountry(papers.endOdometer ?? 0),
})

export type Shown = ReturnType<typeof shownOf>

function trailersOf({ trailers, trailerNames }: Papers): string {
  if (build.liteVer) return trailerNames
  const listed = trailers.map(getAssetNameFromID).filter(Boolean)
  return listed.join(',') || trailerNames
}

/** The day's fields, as a note on an edit names them to the office. */
export function entriesOf(day: number): Entries {
  const shown = shownOf(papersOf(day))
  return {
    truck: getAssetNameFromID(shown.truck),
    document: shown.document,
    truckLicense: shown.truckLicense,
    coDriver: shown.coDriverName,
    truckNumber: shown.truckNumber,
    trailer: trailersOf(papersOf(day)),
    ...(entersOdometers(day) && { startOdometer: shown.startOdometer, endOdometer: shown.endOdometer }),
  }
}
