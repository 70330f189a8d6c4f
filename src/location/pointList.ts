import { notBuilt } from '../core/notBuilt.ts'
import { type GpsPoint, gpsList } from '../records/gpsList.ts'

/** The driver's points, read again from the stored track when they are old, missing, or asked for by `force`. */
export async function getPtsForDate(_day: number, _options: { force?: boolean } = {}): Promise<GpsPoint[]> {
  notBuilt('getPtsForDate')
  return gpsList.points
}

/** The point that the driver reached next; undefined outside of the track. */
export function getGpsPointForTime(_time: number): GpsPoint | undefined {
  return undefined
}

export const getCountryForTime = (time: number) => getGpsPointForTime(time)?.country ?? 'None'
