import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { shownOnDash } from '../../papers/odometers/odometerScales.ts'
import type { LogItem } from '../../records/log/eLogData.ts'

type Reading = Pick<LogItem, 'odometer'>
type TruckReading = Reading & Pick<LogItem, 'assetid'>

/** Answers with a function that names a reading's truck; empty texts if all readings are of one truck. */
export function truckNames(items: TruckReading[]): (item: TruckReading) => string {
  const trucks = new Set(items.map(({ assetid }) => assetid).filter(Boolean))
  return ({ assetid }) => (trucks.size > 1 ? getAssetNameFromID(assetid ?? 0) : '')
}

/** A row's odometer in the driver's unit, or an empty text. */
export const getOdometerItem = ({ odometer }: Reading): string =>
  odometer === null ? '' : String(convertOdometerToCountry(odometer) || '')

/** What the dashboard of the row's truck showed at that time. */
export const getDashOdometerItem = ({ odometer, assetid }: TruckReading): string =>
  odometer === null ? '' : String(shownOnDash(odometer, assetid ?? 0) || '')
