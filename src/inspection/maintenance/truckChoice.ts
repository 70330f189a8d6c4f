import { computed, reactive } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pickTruck } from '../../manifest/fields/pickers.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'

/** The truck that a record is about: the route's, until the driver picks another. */
export function openTruckChoice() {
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  if (referenceLists.assetList.length === 0) void getAssetList()
  const truck = reactive({ id: routeData.routeTractorID, pickedName: '' })

  /** Whether the driver has picked one. */
  async function selectTruck(): Promise<boolean> {
    const id = await pickTruck(truck.id)
    if (id === undefined) return false
    Object.assign(truck, { id, pickedName: getAssetNameFromID(id) })
    return true
  }

  return {
    truck,
    /** A new truck goes by another id as soon as the carrier has given its own. */
    truckAssetName: computed(() => getAssetNameFromID(truck.id) || truck.pickedName),
    selectTruck,
  }
}
