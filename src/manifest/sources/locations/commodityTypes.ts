/*
 * Looks up commodities by `agID` in the carrier's reference list, and lets the driver choose one
 * from it. An unknown `agID` gives an empty name.
 */
import { phone } from '../../../platform/phone.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'

export const commodityName = (agID: string) =>
  referenceLists.commodities.find((commodity) => commodity.agID === agID)?.name ?? ''

/** An `agID`; undefined when the driver cancels. */
export async function pickCommodityType(preset: string): Promise<string | undefined> {
  const picked = await phone.dialogs.pick({
    title: 'Choose a Commodity Type',
    items: referenceLists.commodities.map(({ agID, name }) => ({ text: name, value: agID })),
    preset,
  }).answer
  // Callers can write `?? former` to keep the choice that was there.
  return picked === 'cancelled' ? undefined : picked
}
