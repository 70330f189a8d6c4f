import type { GpsPoint } from '../../records/route/gpsList.ts'
import { pointsBetween } from '../track.ts'
import type { Rules } from './rules.ts'

export type Countries = {
  us: boolean
  canadian: boolean
  /** Canada north of latitude 60. */
  north: boolean
}

/** Under whose rules a log day is judged: those in force, and those of the country that its track touches. */
export function countriesOf(day: number, nextDay: number, track: GpsPoint[], rules: Rules): Countries {
  const points = pointsBetween(track, day, nextDay - 1)
  if (points.length === 0) return { us: true, canadian: true, north: false }
  const canadian = rules.isCanadianRuleSet ? points : points.filter(({ country }) => country === 'CA')
  return {
    us: !rules.isCanadianRuleSet || points.some(({ country }) => country !== 'CA'),
    canadian: canadian.length > 0,
    north: canadian.some(({ lat }) => lat > 60),
  }
}
