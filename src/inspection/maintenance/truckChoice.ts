import { computed } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pickTruck } from '../../manifest/fields/pickers.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'

/** The truck in the form of a vehicle record. */
type TruckEntry = { truckID: number; pickedName: string }

/** The form's first truck: that of the route. */
export function truckOfRoute(): TruckEntry {
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  const { routeTractorID: truckID } = routeData
  return { truckID, pickedName: getAssetNameFromID(truckID) }
}

/** Lets the driver pick another truck for the record's form. */
export function openTruckChoice(form: TruckEntry) {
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
  }
}
