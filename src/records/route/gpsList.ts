// The track of the last 14 days, oldest first. Written by location/ only.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'

export type GpsPoint = {
  ts: number
  lat: number
  lon: number
  /** Whole mph. */
  speed: number
  /** Metres. */
  accuracy: number
  bearing: number
  src: string
  country: 'US' | 'CA' | 'None'
  /** "All" on the continent, "None" off it: never the name of a state. */
  state: string
}

/** Thousands of points: nothing watches the list, only its replacement. */
export const gpsList = record<{ points: GpsPoint[] }>(() => ({ points: markRaw([]) }))

export function setGpsPoints(points: GpsPoint[]): void {
  gpsList.points = markRaw(points)
}
