import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { byTruck } from '../../eldfile/load/byTruck.ts'
import { shownOnDash } from '../../jobs/vehicle/odometerScales.ts'
import type { LogItem } from '../../records/log/eLogData.ts'

type Reading = Pick<LogItem, 'odometer'>
type TruckReading = Reading & Pick<LogItem, 'assetid'>

/** In miles. A reading farther from the middle one of its truck's day was misread. */
const FARTHEST = 1500

export const withoutMisread = (items: LogItem[]): LogItem[] =>
  byTruck(items)
    .flatMap((own) => {
      const read = readingsOf(own)
      const middle = read[Math.floor(read.length / 2)]
      const isMisread = ({ odometer }: Reading) => Math.abs((odometer ?? 0) - middle) > FARTHEST
      return own.map((item) => (isMisread(item) ? { ...item, odometer: null } : item))
    })
    .toSorted((one, other) => one.startTime - other.startTime)

/** From the first engine odometer of each truck to its last, in miles. */
export const odometerRanges = (items: TruckReading[]) =>
  byTruck(items).flatMap((own) => {
    const read = readingsOf(own)
    return read.length === 0
      ? []
      : [{ assetid: own[0].assetid, lowest: read[0], highest: read[read.length - 1] }]
  })

const readingsOf = (items: Reading[]) =>
  items.flatMap(({ odometer }) => odometer || []).sort((one, other) => one - other)

/** Of the trucks to which the odometers of a day belong; none where all are of one. */
export function truckNames(items: TruckReading[]): (item: TruckReading) => string {
  const trucks = new Set(items.map(({ assetid }) => assetid).filter(Boolean))
  return ({ assetid }) => (trucks.size > 1 ? getAssetNameFromID(assetid ?? 0) : '')
}

/** A row's odometer as the driver's unit has it; an empty text without one. */
export const getOdometerItem = ({ odometer }: Reading): string =>
  odometer === null ? '' : String(convertOdometerToCountry(odometer) || '')

/** What the dashboard of the row's truck showed then. */
export const getDashOdometerItem = ({ odometer, assetid }: TruckReading): string =>
  odometer === null ? '' : String(shownOnDash(odometer, assetid ?? 0) || '')
