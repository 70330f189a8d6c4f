/*
 * Opens the page for telling how an inspection's defects were mended, and saves the answer. One
 * reactive `form` is shared by the fields, the check for missing items and the saving.
 * `saveResolution` hands over two things together: a record about the vehicle, and a plan that
 * writes the same two texts into the log row of the inspection. Listeners and the driver hear of
 * it only once the outcome is 'stored'.
 */
import { reactive } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { isSameEvent, timeOf } from '../../elog/rows/heard.ts'
import { refusalTexts } from '../../engine/motion/formPage.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { isEntryOf, summaryOf } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { openRecordPage, type RecordToStore } from '../record/recordPage.ts'
import { assetRecordStored } from '../record/saveInspection.ts'
import { currentID, NOT_STORED, storeVehicleRecord } from '../record/storeVehicleRecord.ts'

/** The type of a resolution among the records about vehicles. */
const RESOLUTION = 6
const SHORTEST_RESOLUTION = 10

export type FieldResolutionOptions = {
  /** The inspection in the log whose defects were mended. */
  mended: ElogRow
}

/** The page on which the driver tells how the defects of an inspection were mended. */
export function openFieldResolution({ mended }: FieldResolutionOptions) {
  // The inspection's own time identifies it throughout: the page works with it, and the record
  // gets it as `logtime` instead of the moment of mending.
  const inspectionTime = timeOf(mended)
  const vehicle = mended.inspectionassetid ?? 0
  const form = reactive({
    resolution: '',
    /** The mechanic's name. */
    resolvedBy: '',
  })

  // Each entry is its message if the check fails and false if it passes. Spaces at the ends don't
  // count, so a name of spaces is missing.
  const missingItems = () =>
    refusalTexts({
      resolution:
        form.resolution.trim().length < SHORTEST_RESOLUTION && 'Please write at least 10 characters.',
      mechanic: !form.resolvedBy.trim() && 'Missing Mechanic Name',
    })

  // Gives true only when the record was stored; on every other way out the form keeps its
  // contents.
  async function saveResolution(record: RecordToStore): Promise<boolean> {
    if (mustWait()) return false
    // Asked when saving, as the id may have changed since the page opened. If it opened with 7 and
    // the carrier now says 812, the record is for 812, while a log row under either number is
    // still found.
    const assetid = await currentID(vehicle)
    // Apostrophes are dropped from both texts, so "driver's door" is stored as "drivers door". The
    // form itself is left as typed.
    const resolved = {
      resolution: form.resolution.replaceAll("'", ''),
      resolvedby: form.resolvedBy.replaceAll("'", ''),
    }
    /** Whether a row is the mended inspection. Its vehicle may have got the carrier's id while the page was open. */
    const isInspection = (row: ElogRow) =>
      [assetid, vehicle].some((inspectionassetid) => isSameEvent(row, { ...mended, inspectionassetid }))
    const repair = {
      ...resolved,
      assetid,
      type: RESOLUTION,
      logtime: inspectionTime,
      routeid: routeData.RouteID,
      dvirsigtime: record.signedAt,
      pictureid: 0,
    }
    const outcome = await storeVehicleRecord(repair, {
      ...record,
      inLog: {
        time: mended.starttime,
        evenCertified: true,
        // Changes nothing but the two texts of the matching rows; other inspections of that day
        // stay as they are.
        plan: (rows) => ({
          ...NO_CHANGE,
          updates: rows.filter(isInspection).map((row) => ({ ...row, ...resolved })),
        }),
      },
    })
    if (outcome === 'failed') await showMessage(NOT_STORED, 'NOT STORED', 'Ok')
    // An outcome other than 'failed' and 'stored' ends here without a message.
    if (outcome !== 'stored') return false

    assetRecordStored.emit()
    showToast('Your resolution was saved.', 'long', 'center')
    return true
  }

  // Looked up once, at opening. Without a summary or a matching entry the comment is empty.
  const found = summaryOf(mended.logdate)?.Inspections.find(isEntryOf(mended))

  return {
    ...openRecordPage({
      name: 'fieldmaint',
      time: inspectionTime,
      // A function, so that the name is read when it is needed; at opening it is still empty.
      signer: () => form.resolvedBy,
      form,
      entries: ['resolution', 'resolvedBy'],
      about: () => [inspectionTime, vehicle],
      missing: missingItems,
      save: saveResolution,
    }),
    form,
    assetName: getAssetNameFromID(vehicle),
    comment: found?.Comment ?? '',
  }
}
