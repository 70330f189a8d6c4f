/*
 * Opens the page for a US inspection of a truck or a trailer. The options become one reactive
 * form, which the vehicle part and the common inspection page both work on. A search for the truck
 * runs beside them in some cases, and what it finds goes into the inspection through the vehicle
 * part. The caller gets the members of both parts in one object, and closing it ends the search
 * too.
 */
import { reactive } from 'vue'
import { isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { companyHasFobs } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { build } from '../../core/build.ts'
import { openTruckFinder } from '../../manifest/today/truckFinder.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { referenceLists, TRAILER } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import {
  OFF_DUTY,
  TRAILER_POST_TRIP,
  TRAILER_PRE_TRIP,
  TRUCK_POST_TRIP,
  TRUCK_PRE_TRIP,
} from '../../records/log/elogRow.ts'
import type { Inspection, UsCheckItem } from '../../records/route/inspection.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { emptyForm, type InspectionForm, type InspectionOptions } from '../record/form.ts'
import { openInspectionPage } from '../record/inspectionPage.ts'
import { POWER_UNIT, TRAILER_ALONE, usCheckList } from '../record/usCheckList.ts'
import { openVehicles, trailerOfRoute } from '../record/vehicles.ts'

// The values of `trip` in the US. Canada has others.
export const PRE_TRIP = 2
export const POST_TRIP = 3

export type UsInspectionOptions = InspectionOptions & {
  /** The start of the day asks for just this one. */
  truckOnlyPreTrip?: boolean
  trailerOnlyPreTrip?: boolean
}

/** An inspection of a truck, or of a trailer. */
export function openUsInspection(options: UsInspectionOptions) {
  const { inspectionassetid = 0, odometer } = options.known ?? {}
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)

  // The id defaults to 0, so without the test for ID > 0 an entry with ID 0 would match an
  // inspection that names no vehicle.
  const inspected = referenceLists.assetList.find(({ ID }) => ID > 0 && ID === inspectionassetid)
  const isTrailer = inspected?.AT === TRAILER
  const form = reactive<InspectionForm>({
    ...emptyForm(options),
    ...firstChoices(options),
    checkList: usCheckList(),
    trailerAssetName: isTrailer ? inspected.AN : trailerOfRoute(),
  })
  // A trailer's id must not pass for a truck's, so the truck is 0 then. An id that isn't in the
  // asset list counts as a truck's.
  const vehicles = openVehicles(form, { truck: isTrailer ? 0 : inspectionassetid, odometer })
  const { isPresent, takeInspected } = vehicles

  const finder = openTruckFinder((truck) => {
    // A post-trip inspection may be that of the truck which the driver has just left.
    if (isPresent && form.trip !== POST_TRIP) {
      takeTruck(truck)
      void saveRouteDetails()
    }
    // Runs for a post-trip inspection too: it gets the truck that was found, while the route keeps
    // its own.
    takeInspected(truck)
  })

  async function selectTruck(): Promise<void> {
    // A search that went on could put another truck over the one just selected.
    if (await vehicles.selectTruck()) finder.stop()
  }

  const common = openInspectionPage(options, form, vehicles.filled)
  void getAssetList()
  if (isPresent && companyHasFobs() && !build.liteVer) finder.findTrucks({ inBackground: true })

  // The order matters: selectTruck and close come after the spreads, so they replace the members
  // of the same name.
  return {
    ...common,
    ...vehicles,
    form,
    finder,
    selectTruck,
    close() {
      finder.stop()
      common.close()
    },
  }
}

type FirstChoices = Pick<Inspection, 'assetType' | 'trip'>

function firstChoices({ known, ...only }: UsInspectionOptions): FirstChoices {
  // The two requests of the start of the day go before the status of a known inspection.
  if (only.trailerOnlyPreTrip) return { assetType: TRAILER_ALONE, trip: PRE_TRIP }
  if (only.truckOnlyPreTrip) return { assetType: POWER_UNIT, trip: PRE_TRIP }
  // An empty result leaves the form with the values of emptyForm, since these choices are spread
  // over it.
  return KINDS[known?.status ?? OFF_DUTY] ?? (isPassengerCarrying() ? { assetType: POWER_UNIT } : {})
}

const KINDS: Record<number, FirstChoices> = {
  [TRUCK_PRE_TRIP]: { assetType: POWER_UNIT, trip: PRE_TRIP },
  [TRUCK_POST_TRIP]: { assetType: POWER_UNIT, trip: POST_TRIP },
  [TRAILER_PRE_TRIP]: { assetType: TRAILER_ALONE, trip: PRE_TRIP },
  [TRAILER_POST_TRIP]: { assetType: TRAILER_ALONE, trip: POST_TRIP },
}

export const filterInspItems = ({ checkList, assetType }: InspectionForm): UsCheckItem[] =>
  checkList.filter(
    (item): item is UsCheckItem => item.country === 1 && !item.hideItem && item.assetType === assetType,
  )
