import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { shownOnDash } from '../../jobs/vehicle/odometerScales.ts'
import type { LogItem } from '../../records/log/eLogData.ts'

type Reading = Pick<LogItem, 'odometer'>
type TruckReading = Reading & Pick<LogItem, 'assetid'>

/** In miles. A reading farther from the day's middle one was taken in another truck. */
const FARTHEST = 1500

const isNear = (odometer: number, midOdometer: number) => Math.abs(odometer - midOdometer) <= FARTHEST

/** From the day's first engine odometer to its last, in miles; 0 each without any. */
export function odometerRange(items: Reading[]) {
  const read = items
    .map(({ odometer }) => odometer ?? 0)
    .filter((odometer) => odometer !== 0)
    .sort((a, b) => a - b)
  const midOdometer = read.length > 2 ? read[Math.floor(read.length / 2)] : 0
  const own = read.filter((odometer) => isNear(odometer, midOdometer))
  return { midOdometer, lowest: own[0] ?? 0, highest: own.at(-1) ?? 0 }
}

/** A row's odometer as the driver's unit has it; an empty text without one. */
export const getOdometerItem = ({ odometer }: Reading): string =>
  odometer === null ? '' : String(convertOdometerToCountry(odometer) || '')

/** What the dashboard of the row's truck showed then. */
export const getDashOdometerItem = ({ odometer, assetid }: TruckReading): string =>
  odometer === null ? '' : String(shownOnDash(odometer, assetid ?? 0) || '')

/** Nothing for a reading of another truck. */
export const getOdometerItemMidOdom = (row: Reading, midOdometer: number): string =>
  isNear(row.odometer ?? 0, midOdometer) ? getOdometerItem(row) : ''
