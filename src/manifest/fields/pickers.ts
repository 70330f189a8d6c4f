import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { isPageOpen, pushPage } from '../../core/screen/pages/pageStack.ts'
import { getLanguageStr } from '../../i18n/language.ts'
import type { Choice } from '../../platform/handset/dialogs.ts'
import { pending } from '../../platform/pending.ts'
import { phone } from '../../platform/phone.ts'
import { ADD_NEW, type Asset, referenceLists, TRAILER, TRUCK } from '../../records/carrier/referenceLists.ts'
import { NO_CO_DRIVER } from '../../records/route/routeData.ts'

const NEW_ASSET_PAGE = 'newasset'

/** The value of the picked item; undefined when the driver cancels. */
async function pick(title: string, items: Choice[], preset?: number): Promise<number | undefined> {
  const picked = await phone.dialogs.pick({ title, items, preset: String(preset ?? '') }).answer
  return picked === 'cancelled' ? undefined : Number(picked)
}

const choiceOf = ({ ID, AN }: Asset): Choice => ({ text: AN, value: String(ID) })

const truckAssetFilter = ({ AT }: Asset) =>
  AT === TRUCK || (AT === ADD_NEW && configNumber('HIDE_NEW_TRACTOR') === 0)

/** The id of a truck; undefined when the driver cancels. For a truck that the carrier doesn't list yet, a page opens. */
export async function pickTruck(present: number): Promise<number | undefined> {
  const trucks = referenceLists.assetList.filter(truckAssetFilter)
  const picked = await pick(`Choose a ${getVehicleType()}`, trucks.map(choiceOf), present)
  // The item "< Add New >" has the id 0.
  return picked === 0 ? askForNewAsset(TRUCK) : picked
}

/** The id of a truck or trailer that the driver enters on a page of its own; undefined when he enters none. */
async function askForNewAsset(newAssetType: typeof TRUCK | typeof TRAILER): Promise<number | undefined> {
  const { promise, settle } = pending<number | undefined>()
  await pushPage(NEW_ASSET_PAGE, { newAssetType, saveAssetName: settle })
  if (!isPageOpen(NEW_ASSET_PAGE)) settle(undefined)
  return promise
}

export async function pickTrailer(present: number): Promise<Asset | undefined> {
  const trailers = referenceLists.assetList.filter(({ AT }) => AT === TRAILER)
  const picked = await pick('Choose a Trailer', trailers.map(choiceOf), present)
  return trailers.find(({ ID }) => ID === picked)
}

/** The translated label ends in a colon, which no label of a row or a field has. */
export const coDriverLabel = () => getLanguageStr('Co-Driver:').replace(':', '')

/** The co-driver's id; 0 for none, and undefined when the driver cancels. */
export async function pickCoDriver(): Promise<number | undefined> {
  const others = referenceLists.driverList.filter(({ ID }) => ID !== getPeopleID())
  const items = others.map(({ ID, DR }) => ({ text: DR, value: String(ID) }))
  return pick('Choose a Co-Driver', [{ text: getLanguageStr(NO_CO_DRIVER), value: '0' }, ...items])
}
