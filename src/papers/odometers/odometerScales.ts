// A truck's dashboard may count otherwise than its engine. The app stores the engine's odometer, and the driver reads
// and types the dashboard's.
import { convertOdometerToCountry, getMetricMultiplier } from '../../config/facts/measures.ts'
import { getOdometerOffsetsFromAssetID } from '../../config/lookups/assets.ts'

/** What the dashboard of this truck shows when its engine tells `odometer`, in the driver's unit. */
export const shownOnDash = (odometer: number, assetID: number): number =>
  convertOdometerToCountry(Math.max(0, Math.trunc(odometer) + aheadOfEngine(assetID)))

/** The reverse. Rounded, not cut: a typed odometer in km is a fraction of a mile off, and would lose a mile each time it is saved. */
export const typedFromDash = (typed: number, assetID: number): number =>
  Math.max(0, Math.round(typed / getMetricMultiplier()) - aheadOfEngine(assetID))

function aheadOfEngine(assetID: number): number {
  const read = getOdometerOffsetsFromAssetID(assetID)
  return read ? Math.trunc(read.dash) - Math.trunc(read.engine) : 0
}
