import { computed } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pickTruck } from '../../manifest/fields/pickers.ts'
import { shownOnDash } from '../../papers/odometers/odometerScales.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'

/** The truck in the form of a vehicle record. */
type TruckEntry = {
  truckID: number
  pickedName: string
  /** The reading of its dashboard, in the driver's unit; undefined while he leaves the field alone. */
  typedOdometer: number | '' | undefined
}

export function truckOfRoute(): TruckEntry {
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  const { routeTractorID: truckID } = routeData
  return { truckID, pickedName: getAssetNameFromID(truckID), typedOdometer: undefined }
}

/**
 * Lets the driver pick another truck for the record's form. `knownMiles`: the odometer of the truck that stands there, as the record's moment has
 * it; 0 if the phone doesn't know it.
 */
export function openTruckChoice(form: TruckEntry, knownMiles: () => number) {
  if (referenceLists.assetList.length === 0) void getAssetList()

  async function selectTruck(): Promise<boolean> {
    const truckID = await pickTruck(form.truckID)
    if (truckID === undefined) return false
    Object.assign(form, { truckID, pickedName: getAssetNameFromID(truckID) })
    return true
  }

  return {
    /** A new truck changes its id when the carrier gives it one, and can't be found by the old one any more. */
    truckAssetName: computed(() => getAssetNameFromID(form.truckID) || form.pickedName),
    selectTruck,
    odometer: computed<number | ''>({
      get: () => form.typedOdometer ?? (knownMiles() ? shownOnDash(knownMiles(), form.truckID) : ''),
      set(typed) {
        form.typedOdometer = typed
      },
    }),
  }
}
