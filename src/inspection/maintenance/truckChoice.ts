import { computed } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pickTruck } from '../../manifest/fields/pickers.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'

/** What a record's form holds of the truck that it is about. */
type TruckEntry = { truckID: number; pickedName: string }

/** With this one it begins. */
export function truckOfRoute(): TruckEntry {
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  return { truckID: routeData.routeTractorID, pickedName: '' }
}

/** Lets the driver pick another truck for the record's form. */
export function openTruckChoice(form: TruckEntry) {
  if (referenceLists.assetList.length === 0) void getAssetList()

  /** Whether the driver has picked one. */
  async function selectTruck(): Promise<boolean> {
    const truckID = await pickTruck(form.truckID)
    if (truckID === undefined) return false
    Object.assign(form, { truckID, pickedName: getAssetNameFromID(truckID) })
    return true
  }

  return {
    /** A new truck goes by another id as soon as the carrier has given its own. */
    truckAssetName: computed(() => getAssetNameFromID(form.truckID) || form.pickedName),
    selectTruck,
  }
}
