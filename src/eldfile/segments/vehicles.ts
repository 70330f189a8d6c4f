import { cleanText, withoutCommas } from '../lines/plainText.ts'
import { truckOfDay } from '../load/engineHistory.ts'
import type { EldFileData } from '../load/load.ts'

export const assetOf = ({ assets }: EldFileData, id: number) => assets.get(id) ?? { name: '', vin: '' }

/** The "-" tells a VIN that a driver typed from one that the engine has told. */
export const asTyped = (vin: string) => (vin && !vin.includes('-') ? `-${vin}` : vin)

type Truck = { assetId: number; name: string; vin: string; driverEnteredVin: string }

/** Of the newest day that has one. */
export function newestTruck(data: EldFileData): Truck | undefined {
  const { summaries, engineVins, history } = data
  for (const { RouteDay, RouteTractorID, DriverEnteredVIN } of summaries) {
    const driverEnteredVin = cleanText(DriverEnteredVIN ?? '')
    const told = RouteTractorID || driverEnteredVin ? undefined : truckOfDay(history, RouteDay)
    const assetId = told?.truck ?? RouteTractorID
    const vin = told ? cleanText(told.vin) : (engineVins.get(assetId) ?? '')
    if (assetId) return { assetId, name: assetOf(data, assetId).name, vin, driverEnteredVin }
  }
  return undefined
}

type Cmv = { assetId: number; name: string; vin: string }

/** From the oldest day on: a truck that comes back after another one is listed again. */
export function cmvsOf(data: EldFileData): Cmv[] {
  const { summaries, engineVins, history, route } = data
  const cmvs: Cmv[] = []
  for (const { RouteDay, RouteTractorID } of summaries.toReversed()) {
    const told = RouteTractorID || route.driverEnteredVin ? undefined : truckOfDay(history, RouteDay)
    const assetId = told?.truck ?? RouteTractorID
    if (!assetId || assetId === cmvs.at(-1)?.assetId) continue
    const { name, vin } = assetOf(data, assetId)
    const known = told ? cleanText(told.vin) : vin || asTyped(route.driverEnteredVin)
    cmvs.push({
      assetId,
      name: name.slice(0, 10),
      vin: engineVins.get(assetId) || known || vin || route.driverEnteredVin,
    })
  }
  return cmvs
}

export type CmvNumbers = ReturnType<typeof cmvNumbers>

/** What the file's records call the trucks of its CMV list. */
export function cmvNumbers(cmvs: Cmv[]) {
  const noCmv = cmvs.length + 1
  const hasNamed = cmvs.some(({ name }) => name !== '')
  let isNoCmvUsed = false

  const unlisted = () => {
    if (hasNamed) return 1
    isNoCmvUsed = true
    return noCmv
  }
  const first = (assetId: number) => cmvs.findIndex((cmv) => cmv.assetId === assetId) + 1
  const last = (assetId: number) => cmvs.findLastIndex((cmv) => cmv.assetId === assetId) + 1
  return {
    noCmv,
    /** Whether a record so far belongs to no truck of the list. */
    isNoCmvUsed: () => isNoCmvUsed,
    /** By the truck's last line. */
    cmvOrderNumber: (assetId: number) => last(assetId) || unlisted(),
    /** Malfunctions go by the first. */
    ofMalfunction: (assetId: number) => first(assetId) || unlisted(),
    ofShutDown: (assetId: number) => last(assetId) || 1,
    /** The line of no truck stays in a list that has no other. */
    ofUnidentified: (assetId: number) => first(assetId) || (cmvs.length > 0 ? 1 : unlisted()),
  }
}

/** All days' trailers, each name once. */
export function trailerNumbers(data: EldFileData): string {
  const names = data.summaries
    .flatMap(({ RouteTrailerID }) => RouteTrailerID)
    .map((id) => assetOf(data, id).name)
    .filter((name) => name.toUpperCase() !== 'NULL')
  return withoutCommas([...new Set(names)].join(' '))
    .slice(0, 32)
    .trim()
}

/** A day's shipping document; the server may say "null". */
export function shippingDocument(text: string | null | undefined): string {
  const document = cleanText(text ?? '')
  return document === 'null' ? '' : document
}
