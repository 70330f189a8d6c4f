import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { cleanKeepCRLF } from '../../core/text/texts.ts'
import { isCanadianForm } from './comment.ts'
import { countNeedsAttention } from './defects.ts'
import type { InspectionForm } from './form.ts'
import { POWER_UNIT, TRAILER_ALONE } from './usCheckList.ts'

const SHORTEST_COMMENT = 4

/** What the driver still has to fill in, as he is told it. */
export function missingItems(form: InspectionForm): string[] {
  const { assetType, trip, inspectOD, postInspection } = form
  const needsOdometer = assetType === POWER_UNIT || isCanadianForm(form)
  const missing: [boolean, string][] = [
    [assetType === undefined, 'Missing Asset Type selection'],
    [
      !build.liteVer && !isVehicleNamed(form),
      assetType === POWER_UNIT || isCanadianForm(form)
        ? `Missing ${getVehicleType()} ID`
        : 'Missing Trailer ID',
    ],
    [namesTrailers(form), 'One Trailer ID: each trailer has an inspection of its own'],
    [trip === undefined, 'Missing Trip Type selection'],
    [needsOdometer && !inspectOD, 'Missing Odometer value'],
    [
      isCommentMissing(form),
      'Missing or invalid Comment size - If an item needs attention you must provide a comment (minimum of 4 characters)',
    ],
    [postInspection === undefined, 'Missing Vehicle Condition Post Inspection'],
  ]
  return missing.flatMap(([isMissing, text]) => (isMissing ? [text] : []))
}

const isVehicleNamed = ({ assetType, inspectionID, trailerAssetName }: InspectionForm) =>
  assetType === TRAILER_ALONE ? trailerAssetName.trim() !== '' : Boolean(inspectionID)

/** The record tells of one. */
const namesTrailers = ({ assetType, trailerAssetName }: InspectionForm) =>
  assetType === TRAILER_ALONE && trailerAssetName.split(',').filter((name) => name.trim()).length > 1

function isCommentMissing(form: InspectionForm): boolean {
  const { length } = cleanKeepCRLF(form.comments)
  return length < SHORTEST_COMMENT && (length > 0 || countNeedsAttention(form) > 0)
}
