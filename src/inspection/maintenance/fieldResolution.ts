import { reactive } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { text } from '../../i18n/text.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { assetRecordStored } from '../record/saveInspection.ts'
import { openRecordPage } from './recordPage.ts'
import { currentID, storeVehicleRecord } from './storeVehicleRecord.ts'
import './texts.ts'

/** Among the records about a vehicle. */
const RESOLUTION = 6
const SHORTEST_RESOLUTION = 10

export type FieldResolutionOptions = {
  inspectionTime: number
  inspectionAssetId: number
  /** Of the inspection's row in the log. */
  startTime: number
  status: number
  /** Hears when the driver leaves the page, unless he is asked first. */
  saveFieldResolution?: () => void
}

/** How the defects of an inspection were mended. */
export function openFieldResolution(options: FieldResolutionOptions) {
  const { inspectionTime, inspectionAssetId, startTime, status, saveFieldResolution } = options
  const form = reactive({
    resolution: '',
    /** The mechanic. */
    resolvedBy: '',
  })

  async function exitFieldResolution(): Promise<boolean> {
    const isComplete = form.resolvedBy.trim() && form.resolution.trim().length >= SHORTEST_RESOLUTION
    if (isComplete) return saveResolution()
    const question = 'You must enter a resolution and name for the mechanic. Do you want to Cancel?'
    if ((await confirmMessage(question, 'MISSING FIELDS', ['Cancel', 'Back'])) !== 1) return false
    showToast('Resolution was NOT logged.', 'long', 'center')
    return true
  }

  async function saveResolution(): Promise<boolean> {
    const assetid = await currentID(inspectionAssetId)
    const resolved = {
      resolution: form.resolution.replaceAll("'", ''),
      resolvedby: form.resolvedBy.replaceAll("'", ''),
    }
    /** One duty may hold the inspections of two trailers. */
    const isInspection = (row: ElogRow) =>
      row.starttime === startTime &&
      row.status === status &&
      Number(row.inspectiontime) === inspectionTime &&
      (row.inspectionassetid === assetid || row.inspectionassetid === inspectionAssetId)
    const record = {
      ...resolved,
      assetid,
      type: RESOLUTION,
      logtime: inspectionTime,
      routeid: routeData.RouteID,
      dvirsigtime: routeData.sigPicTime,
      pictureid: routeData.PictureID || 0,
    }
    const outcome = await storeVehicleRecord(record, {
      time: startTime,
      plan: (rows) => ({
        ...NO_CHANGE,
        updates: rows.filter(isInspection).map((row) => ({ ...row, ...resolved })),
      }),
    })
    if (outcome === 'failed') await showMessage(text('record.notStored'))
    if (outcome !== 'stored') return false

    assetRecordStored.emit()
    showToast('Your resolution was saved.', 'long', 'center')
    saveFieldResolution?.()
    return true
  }

  return {
    ...openRecordPage({
      name: 'fieldmaint',
      time: inspectionTime,
      signer: () => form.resolvedBy,
      save: exitFieldResolution,
      cancelled: saveFieldResolution,
    }),
    form,
    assetName: getAssetNameFromID(inspectionAssetId),
  }
}
