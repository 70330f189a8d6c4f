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
  /** The source's letter in the stored track; "O" for a point that was added live. */
  src: string
  country: 'US' | 'CA' | 'None'
  /** Never the name of a state: "All" on the continent, "None" off it. */
  state: string
}

/** Thousands of points, so the list itself isn't reactive: replace it with `setGpsPoints`. */
export const gpsList = record<{ points: GpsPoint[] }>(() => ({ points: markRaw([]) }))

export function setGpsPoints(points: GpsPoint[]): void {
  gpsList.points = markRaw(points)
}
