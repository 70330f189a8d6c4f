import { phone } from '../../../platform/phone.ts'
import { type Asset, LAST_SERVER_ID, referenceLists, TRUCK } from '../../../records/carrier/referenceLists.ts'

/** Without trucks that were made on this phone: the carrier gives them another id, and a pairing would name no truck. */
export const listedTrucks = () =>
  referenceLists.assetList.filter(({ AT, ID }) => AT === TRUCK && ID > 0 && ID <= LAST_SERVER_ID)

export async function pickListedTruck(title: string, preset?: number): Promise<Asset | undefined> {
  const trucks = listedTrucks()
  const picked = await phone.dialogs.pick({
    title,
    items: trucks.map(({ ID, AN }) => ({ text: AN, value: String(ID) })),
    preset: preset === undefined ? undefined : String(preset),
  }).answer
  return trucks.find(({ ID }) => String(ID) === picked)
}
