import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { shownOnDash } from '../../papers/odometers/odometerScales.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import type { DayRecord } from './dayRecord.ts'

type OfTruck = Pick<LogItem, 'assetid'>
type Reading = Pick<LogItem, 'odometer'>

/** Answers with a function that names a reading's truck; empty texts if the record is of one truck. */
export function truckNames({ RouteTractorIDToday, log, nameOf }: DayRecord): (reading: OfTruck) => string {
  const trucks = new Set([RouteTractorIDToday, ...log.items.map(({ assetid }) => assetid)].filter(Boolean))
  return ({ assetid }) => (trucks.size > 1 ? nameOf(assetid ?? 0) : '')
}

/** A row's odometer in the driver's unit, or an empty text. */
export const getOdometerItem = ({ odometer }: Reading): string =>
  odometer === null ? '' : String(convertOdometerToCountry(odometer) || '')

/** What the dashboard of the row's truck showed at that time. */
export const getDashOdometerItem = ({ odometer, assetid }: Reading & OfTruck): string =>
  odometer === null ? '' : String(shownOnDash(odometer, assetid ?? 0) || '')

/**
 * First and last odometer of the day: "256389 – 256419". With several trucks, each has a line of its own: "Truck 118: 256389 – 256419".
 * `shown` brings them into the driver's unit.
 */
export function odometersOf(record: DayRecord, shown: typeof shownOnDash): string {
  const nameOf = truckNames(record)
  return record.trucks
    .filter(({ highest }) => highest)
    .map((truck) => {
      const [start, end] = [truck.lowest, truck.highest].map((odometer) =>
        shown(odometer, truck.assetid || record.RouteTractorIDToday),
      )
      return [nameOf(truck), `${start} – ${end}`].filter(Boolean).join(': ')
    })
    .join('\n')
}
