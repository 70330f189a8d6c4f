import { cleanReason } from '../../core/text/texts.ts'
import { withoutCommas } from '../lines/plainText.ts'
import { truckOfDay } from '../load/engineHistory.ts'
import { daysOf, type EldFileData } from '../load/load.ts'

/** A line of the file's list of trucks. Other records name a truck by the number of its line. */
export type Cmv = { assetid: number; name: string; vin: string }

const NO_CMV: Cmv = { assetid: 0, name: 'NOCMV', vin: '' }

/** Each truck of the days once, in the order in which the driver took them. */
export function cmvsOf(data: EldFileData): Cmv[] {
  const trucks = trucksOf(data)
  if (trucks.length === 0) return [NO_CMV]
  return trucks.map((assetid) => ({
    assetid,
    name: assetOf(data, assetid).name.slice(0, 10),
    vin: vinOf(data, assetid),
  }))
}

/** The trucks that the log or the driver names. If there are none, those whose engines sent records. */
function trucksOf(data: EldFileData): number[] {
  const { entries, summaries, history } = data
  const declared = summaries.toReversed().map(({ RouteTractorID }) => RouteTractorID)
  const named = [...entries.map(({ assetid }) => assetid), ...declared].filter(Boolean)
  const trucks = named.length > 0 ? named : daysOf(data).map((day) => truckOfDay(history, day))
  return [...new Set(trucks)].filter(Boolean)
}

/** The truck's line in the list, counted from 1. A truck that isn't listed counts as the first. */
export const cmvNumber = (cmvs: Cmv[], assetid: number) =>
  cmvs.findIndex((cmv) => cmv.assetid === assetid) + 1 || 1

/** The truck that the driver has now, or had last. */
export function presentCmv(data: EldFileData): Cmv {
  const cmvs = cmvsOf(data)
  const declared = data.summaries.find(({ RouteTractorID }) => RouteTractorID)?.RouteTractorID
  return cmvs.find(({ assetid }) => assetid === declared) ?? cmvs[cmvs.length - 1]
}

const assetOf = ({ assets }: EldFileData, id: number) => assets.get(id) ?? { name: '', vin: '' }

/** False for what a device tells if it knows no VIN: it makes one up, with "KVD" in it. */
const isVin = (vin: string) => vin !== '' && vin !== 'NULL' && !vin.includes('KVD')

/** The VIN that the engine has told. Without one, the driver's, marked by "-" as typed. Then that of the carrier's list. */
function vinOf(data: EldFileData, assetid: number): string {
  const { summaries, engineVins, route } = data
  const engineVin = engineVins.get(assetid) ?? ''
  if (isVin(engineVin)) return engineVin
  const listed = assetOf(data, assetid).vin
  const declared = summaries.find((day) => day.RouteTractorID === assetid && day.DriverEnteredVIN)
  const typed =
    cleanReason(declared?.DriverEnteredVIN ?? '') || (assetid === route.tractorId && route.driverEnteredVin)
  if (typed && typed !== listed) return typed.includes('-') ? typed : `-${typed}`
  return isVin(listed) ? listed : ''
}

/** The names of all trailers of these days. */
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
  const document = cleanReason(text ?? '')
  return document === 'null' ? '' : document
}
