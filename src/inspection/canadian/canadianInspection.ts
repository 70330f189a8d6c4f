import { reactive } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { isEntryOf, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { CANADIAN_POST_TRIP, CANADIAN_PRE_TRIP, type ElogRow } from '../../records/log/elogRow.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { dayOf, emptyForm, type InspectionForm, type InspectionOptions } from '../record/form.ts'
import { openInspectionPage } from '../record/inspectionPage.ts'
import { openVehicles, trailerOfRoute } from '../record/vehicles.ts'
import { canadianCheckList } from './schedule.ts'

export const PRE_TRIP = 1
export const POST_TRIP = 2

export type CanadianInspectionOptions = InspectionOptions & {
  /** Set by the start of the day, which asks for a pre-trip inspection. */
  preTripOnly?: boolean
  /** Set when the driver tells how the defects of this earlier inspection were mended. */
  mended?: ElogRow
}

/** A truck and its trailer are inspected together. */
export function openCanadianInspection(options: CanadianInspectionOptions) {
  const { mended, known = {} } = options
  const empty = emptyForm(options)
  const found = mended && summaryOf(dayOf(empty))?.Inspections.find(isEntryOf(mended))
  const truck = mended?.inspectionassetid ?? known.inspectionassetid
  const trailer = found?.AssetID2 ?? known.assetID2
  const form = reactive<InspectionForm>({
    ...empty,
    assetType: 3,
    trip: options.preTripOnly ? PRE_TRIP : TRIPS[known.status ?? 0],
    checkList: canadianCheckList(found?.DefectList),
    trailerAssetName: truck ? getAssetNameFromID(trailer ?? 0) : trailerOfRoute(),
    resolutionPage: mended !== undefined,
  })
  const vehicles = openVehicles(form, { truck, odometer: known.odometer })

  void getAssetList()

  return {
    ...openInspectionPage(options, form, vehicles.filled),
    ...vehicles,
    form,
    goToInspectionItemList: () => pushPage('ica_items', { form }),
  }
}

const TRIPS: Record<number, 1 | 2> = { [CANADIAN_PRE_TRIP]: PRE_TRIP, [CANADIAN_POST_TRIP]: POST_TRIP }
