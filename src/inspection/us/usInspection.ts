import { computed, reactive } from 'vue'
import { isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { companyHasFobs, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { configNumber } from '../../config/settings.ts'
import { getLastLAT, getLastLON } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { setToMidnightTz, todayMidnight } from '../../core/clock.ts'
import { DAY_UNIX } from '../../core/units.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { shownOnDash, typedFromDash } from '../../jobs/vehicle/odometerScales.ts'
import { saveRouteDetails } from '../../jobs/vehicle/saveRouteDetails.ts'
import { pickTrailer, pickTruck } from '../../manifest/fields/pickers.ts'
import { openTruckFinder } from '../../manifest/today/truckFinder.ts'
import { getCityStateFromService } from '../../places/locationText.ts'
import { referenceLists, TRAILER } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { TRAILER_PRE_TRIP, TRUCK_POST_TRIP, TRUCK_PRE_TRIP } from '../../records/log/elogRow.ts'
import type { Inspection, UsCheckItem } from '../../records/route/inspection.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/companyLists.ts'
import { getPreviousAssetInspections, type PreviousInspection } from '../../server/onDemand.ts'
import { emptyForm, type InspectionForm, type InspectionOptions } from '../record/form.ts'
import { openInspectionPage } from '../record/inspectionPage.ts'
import { odometerAt } from '../record/odometerAt.ts'
import { POWER_UNIT, TRAILER_ALONE, usCheckList } from '../record/usCheckList.ts'

export const PRE_TRIP = 2
export const POST_TRIP = 3

export type UsInspectionOptions = InspectionOptions & {
  /** The start of the day asks for just this one. */
  truckOnlyPreTrip?: boolean
  trailerOnlyPreTrip?: boolean
}

/** An inspection of a truck, or of a trailer. */
export function openUsInspection(options: UsInspectionOptions) {
  const { inspTime, dutyRow, replaceOdometer, replaceassetid = 0 } = options
  const day = setToMidnightTz(dutyRow?.starttime ?? inspTime)
  const isToday = day === todayMidnight()
  // A past day's inspection may be done anew today.
  const workedAt = isToday ? inspTime : (dutyRow?.starttime ?? inspTime)
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)

  const truckOfDay = () => (!isToday && summaryOf(day)?.RouteTractorID) || routeData.routeTractorID
  const replaced = referenceLists.assetList.find(({ ID }) => ID > 0 && ID === replaceassetid)
  const isTrailer = replaced?.AT === TRAILER
  const form = reactive<InspectionForm>({
    ...emptyForm(options),
    ...firstChoices(options),
    checkList: usCheckList(),
    inspectionID: isTrailer ? truckOfDay() : replaceassetid || truckOfDay(),
    inspectOD: replaceOdometer || odometerAt(workedAt),
    trailerAssetName: isTrailer ? replaced.AN : trailerOfRoute(),
  })
  const page = reactive({
    /** In the driver's unit, from his dashboard; undefined while he leaves it alone. */
    typedOdometer: undefined as number | '' | undefined,
    prevInspections: [] as PreviousInspection[],
  })

  const shownOdometer = computed({
    get(): number | '' {
      if (page.typedOdometer !== undefined) return page.typedOdometer
      if (entersOdometers(day) || !form.inspectOD) return ''
      return shownOnDash(form.inspectOD, form.inspectionID ?? 0)
    },
    set(typed) {
      page.typedOdometer = typed
    },
  })

  function filled(): InspectionForm {
    const { typedOdometer: typed } = page
    if (typed === undefined) return { ...form }
    return { ...form, inspectOD: typed === '' ? 0 : typedFromDash(typed, form.inspectionID ?? 0) }
  }

  /** Of another truck than the day's no odometer is known. */
  function takeInspected(truck: number): void {
    if (truck === form.inspectionID) return
    form.inspectionID = truck
    form.inspectOD = truck === truckOfDay() ? odometerAt(workedAt) : 0
    page.typedOdometer = undefined
  }

  const finder = openTruckFinder((truck) => {
    if (isToday) {
      takeTruck(truck)
      void saveRouteDetails()
    }
    takeInspected(truck)
  })

  async function selectTruck(): Promise<void> {
    const truck = await pickTruck(form.inspectionID ?? 0)
    if (truck === undefined) return
    finder.stop()
    takeInspected(truck)
  }

  async function selectTrailer(): Promise<void> {
    form.trailerAssetName = (await pickTrailer(routeData.routeTrailerID))?.AN ?? form.trailerAssetName
  }

  const common = openInspectionPage(options, filled)
  void getAssetList()
  if (!form.place) void getCityStateFromService(getLastLAT(), getLastLON())
  if (isToday && companyHasFobs() && !build.liteVer) finder.findTrucks({ inBackground: true })
  void getPreviousAssetInspections(truckOfDay(), Date.now() - 2 * DAY_UNIX).then((found) => {
    page.prevInspections = found
  })

  return {
    ...common,
    form,
    own: page,
    shownOdometer,
    finder,
    selectTruck,
    selectTrailer,
    close() {
      finder.stop()
      common.close()
    },
  }
}

const trailerOfRoute = () =>
  configNumber('CLEAR_TRAILER') === 1 ? '' : getAssetNameFromID(routeData.routeTrailerID)

type FirstChoices = Pick<Inspection, 'assetType' | 'trip'>

function firstChoices({ replaceType, ...only }: UsInspectionOptions): FirstChoices {
  if (only.trailerOnlyPreTrip) return { assetType: TRAILER_ALONE, trip: PRE_TRIP }
  if (only.truckOnlyPreTrip) return { assetType: POWER_UNIT, trip: PRE_TRIP }
  if (!replaceType) return isPassengerCarrying() ? { assetType: POWER_UNIT } : {}
  return {
    assetType: [TRUCK_PRE_TRIP, TRUCK_POST_TRIP].includes(replaceType) ? POWER_UNIT : TRAILER_ALONE,
    trip: [TRUCK_PRE_TRIP, TRAILER_PRE_TRIP].includes(replaceType) ? PRE_TRIP : POST_TRIP,
  }
}

export const filterInspItems = ({ checkList, assetType }: InspectionForm): UsCheckItem[] =>
  checkList.filter(
    (item): item is UsCheckItem => item.country === 1 && !item.hideItem && item.assetType === assetType,
  )
