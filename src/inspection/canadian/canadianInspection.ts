import { reactive } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { getLastLAT, getLastLON } from '../../config/signIn.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { getCityStateFromService } from '../../places/locationText.ts'
import { type DayInspection, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { CANADIAN_PRE_TRIP } from '../../records/log/elogRow.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { getPreviousAssetInspections, type PreviousInspection } from '../../server/lists/onDemand.ts'
import { dayOf, emptyForm, type InspectionForm, type InspectionOptions } from '../record/form.ts'
import { openInspectionPage } from '../record/inspectionPage.ts'
import { openVehicles, trailerOfRoute } from '../record/vehicles.ts'
import { canadianCheckList } from './schedule.ts'

export const PRE_TRIP = 1
export const POST_TRIP = 2

export type CanadianInspectionOptions = InspectionOptions & {
  /** The start of the day asks for this one. */
  preTripOnly?: boolean
  /** The driver tells how the defects were mended that he found at `inspectionTime`. */
  resolutionPage?: boolean
  inspectionTime?: number
}

/** A truck and its trailer are inspected together. */
export function openCanadianInspection(options: CanadianInspectionOptions) {
  const { replaceOdometer: odometer, resolutionPage } = options
  const empty = emptyForm(options)
  const found = options.inspectionTime && foundThen(dayOf(empty), options.inspectionTime)
  const truck = found ? found.AssetID : options.replaceassetid
  const trailer = found ? found.AssetID2 : options.replaceassetid2
  const form = reactive<InspectionForm>({
    ...empty,
    assetType: 3,
    trip: tripOf(options),
    checkList: canadianCheckList(found ? found.DefectList : []),
    trailerAssetName: truck ? getAssetNameFromID(trailer ?? 0) : trailerOfRoute(),
    resolutionPage,
  })
  const vehicles = openVehicles(form, { truck, odometer })
  const own = reactive({ prevInspections: [] as PreviousInspection[] })

  void getAssetList()
  if (!form.place) void getCityStateFromService(getLastLAT(), getLastLON())
  void getPreviousAssetInspections(form.inspectionID ?? 0, Date.now() - 2 * DAY_UNIX).then((before) => {
    own.prevInspections = before
  })

  return {
    ...openInspectionPage(options, vehicles.filled),
    ...vehicles,
    form,
    own,
    goToInspectionItemList: () => pushPage('ica_items', { form }),
  }
}

const foundThen = (day: number, time: number): DayInspection | undefined =>
  summaryOf(day)?.Inspections.findLast(({ InspTime }) => InspTime === time)

function tripOf({ preTripOnly, replaceType }: CanadianInspectionOptions): 1 | 2 | undefined {
  if (preTripOnly) return PRE_TRIP
  if (replaceType === undefined) return undefined
  return replaceType === CANADIAN_PRE_TRIP ? PRE_TRIP : POST_TRIP
}
