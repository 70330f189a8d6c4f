import { distance } from '../../core/geometry.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'

/** The text without the notes of this pattern; other notes stay. */
export function withoutNotes(text: string, notes: RegExp): string {
  const rest = text.replace(notes, '')
  return rest === text ? text : rest.trim()
}

const MILES_PER_AIR_MILE = 1.15078

/** From a place to where a duty began, in whole air miles. */
export function airMilesTo(lat: number, lon: number, row: DayRow): number {
  const miles = distance(lat, lon, Number(row.lat), Number(row.lon), 'M').toFixed(2)
  return Math.round(Number(miles) / MILES_PER_AIR_MILE)
}
