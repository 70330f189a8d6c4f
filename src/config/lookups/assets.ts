import { cleanReason } from '../../core/text/texts.ts'
import { validateVin } from '../../core/text/validation.ts'
import { wholeNumber } from '../../core/values.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { configNumber } from '../settings.ts'
import { sameText } from './names.ts'

// The list may have two assets with one id or name: one made on the phone, and one that the server has sent. A text is taken from the
// first of them, an id or a switch from the last.

/** No asset has the id 0: that is the list's entry "add a new one". */
const listed = (id: number) => referenceLists.assetList.filter(({ ID }) => ID !== 0 && ID === id)
const assetOf = (id: number): Partial<Asset> => listed(id)[0] ?? {}
const latestOf = (id: number): Partial<Asset> => listed(id).at(-1) ?? {}

export const plainVin = (text = '') =>
  cleanReason(text)
    .toUpperCase()
    .replace(/[^0-9A-Z]/g, '')

export const getAssetNameFromID = (id: number): string => cleanReason(assetOf(id).AN ?? '')
export const getAssetLPFromID = (id: number): string => cleanReason(assetOf(id).LP ?? '')
export const getAssetVinFromID = (id: number): string => plainVin(assetOf(id).VIN)

/** A "-" in front marks a VIN that comes from the list, and not from the engine. */
export const getAssetOVinDVinFromID = (id: number): string =>
  `-${plainVin(assetOf(id).OVIN) || plainVin(assetOf(id).VIN)}`

export const getBobFromID = (id: number): number => wholeNumber(latestOf(id).BOB) ?? 0
export const getCA_AGFromID = (id: number): number => wholeNumber(latestOf(id).CAG) ?? 0
export const getFobFromAssetID = (id: number): string => listed(id).findLast(({ FI }) => FI)?.FI ?? ''

const companyHasBobTails = (): boolean => referenceLists.assetList.some(({ BOB }) => BOB)
export const companyHasFobs = (): boolean => referenceLists.assetList.some(({ FI }) => FI)

const withFob = (matches: (asset: Asset) => boolean) =>
  referenceLists.assetList.findLast((asset) => asset.FI && matches(asset))

/** Whether the driver must name a trailer for this truck. */
export const hasATrailer = (id: number): boolean =>
  companyHasBobTails() ? getBobFromID(id) === 0 : configNumber('TRUCK_HAS_TRAILER') !== 0

/** This and the next two return -1 if no asset matches. */
export const getAssetIDFromName = (name: string): number =>
  referenceLists.assetList.findLast(({ AN }) => sameText(AN, name))?.ID ?? -1
export const getAssetIDFromFob = (fob: string): number => withFob(({ FI }) => sameText(FI, fob))?.ID ?? -1
export const getAssetIDFromOVin = (vin: string): number =>
  (validateVin(vin.toUpperCase()) &&
    referenceLists.assetList.findLast(({ OVIN }) => sameText(OVIN, vin))?.ID) ||
  -1

/** What the dashboard and the engine showed as odometer at the same moment. Undefined unless both are known. */
export function getOdometerOffsetsFromAssetID(id: number): { dash: number; engine: number } | undefined {
  const isKnown = ({ DOD, EOD }: Asset) => [DOD, EOD].every((odometer) => typeof odometer === 'number')
  return listed(id)
    .filter(isKnown)
    .map(({ DOD, EOD }) => ({ dash: DOD!, engine: EOD! }))[0]
}

/** This and the next one change the list in memory only. False if no asset has this id. */
export const setFobIDForAssetID = (id: number, fob: string): boolean => changeAssets(id, { FI: fob })
export const setDODAndEODForAssetID = (id: number, offsets: Partial<Pick<Asset, 'DOD' | 'EOD'>>): boolean =>
  changeAssets(id, offsets)

function changeAssets(id: number, news: Partial<Asset>): boolean {
  const assets = listed(id)
  for (const asset of assets) Object.assign(asset, news)
  return assets.length > 0
}
