import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { cleanKeepCRLF } from '../../core/text/texts.ts'
import { refusalTexts } from '../../engine/motion/formPage.ts'
import { trailerNamed } from '../../jobs/made/trailers.ts'
import { isCanadianForm } from './comment.ts'
import { countNeedsAttention, needsAttention } from './defects.ts'
import type { InspectionForm } from './form.ts'
import { POWER_UNIT, TRAILER_ALONE } from './usCheckList.ts'

const SHORTEST_COMMENT = 4

export type Field = 'assetType' | 'truck' | 'trailer' | 'trip' | 'odometer' | 'comments' | 'condition'

/** The fields that the driver still has to fill in, each with what he is told there. */
export function missingItems(form: InspectionForm): Partial<Record<Field, string>> {
  const { assetType, trip, inspectOD, postInspection, trailerAssetName } = form
  const isTrailer = assetType === TRAILER_ALONE
  const needsOdometer = assetType === POWER_UNIT || isCanadianForm(form)
  return refusalTexts({
    assetType: assetType === undefined && 'Missing Asset Type selection',
    truck: !build.liteVer && !isTrailer && !form.inspectionID && `Missing ${getVehicleType()} ID`,
    trailer:
      (!build.liteVer && isTrailer && !trailerAssetName.trim() && 'Missing Trailer ID') ||
      ((isTrailer || isCanadianForm(form)) && namesTrailers(trailerAssetName) && ONE_TRAILER),
    trip: trip === undefined && 'Missing Trip Type selection',
    odometer: needsOdometer && !inspectOD && 'Missing Odometer value',
    comments:
      isCommentMissing(form) &&
      'Missing or invalid Comment size - If an item needs attention you must provide a comment (minimum of 4 characters)',
    condition:
      (postInspection === undefined && 'Missing Vehicle Condition Post Inspection') ||
      (Number(postInspection) > 0 &&
        countNeedsAttention(form) === 0 &&
        'Select the items below that need attention.'),
  })
}

export const ONE_TRAILER = 'One Trailer ID: each trailer has an inspection of its own'

/**
 * Whether the text names several trailers, as a record is about one. A single trailer of the carrier's may have a comma
 * in its name.
 */
export const namesTrailers = (names: string): boolean =>
  !trailerNamed(names.trim()) && names.split(',').filter((name) => name.trim()).length > 1

function isCommentMissing(form: InspectionForm): boolean {
  const { length } = cleanKeepCRLF(form.comments)
  return length < SHORTEST_COMMENT && (length > 0 || needsAttention(form))
}
