import { CANADIAN_RULES, type RuleCountry } from '../../core/cycles.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { Finding } from '../findings.ts'
import type { LogDay } from '../logDay.ts'
import { nearestPoint, pointsBetween } from '../track.ts'
import type { Rules } from './rules.ts'

export type Countries = {
  us: boolean
  canadian: boolean
  /** Canada north of latitude 60. */
  north: boolean
}

const isInCanada = ({ country }: GpsPoint) => country === 'CA'

/** Under whose rules a log day is judged: those in force, and those of the country that its track touches. */
export function countriesOf(day: number, nextDay: number, track: GpsPoint[], rules: Rules): Countries {
  const points = pointsBetween(track, day, nextDay - 1)
  const canadian = rules.isCanadianRuleSet ? points : points.filter(isInCanada)
  return {
    us: !rules.isCanadianRuleSet || !points.every(isInCanada),
    canadian: rules.isCanadianRuleSet || canadian.length > 0,
    north: canadian.some(({ lat }) => lat > 60),
  }
}

/** No country's rules are broken by hours that begin and end behind its border. Without a track, nobody knows where they were. */
export function inTheirCountry(findings: Finding[], { day, nextDay, track }: LogDay): Finding[] {
  const points = pointsBetween(track, day, nextDay - 1)
  const isThere = (time: number, country: RuleCountry) => {
    const point = nearestPoint(points, time)
    return !point || isInCanada(point) === (country === CANADIAN_RULES)
  }
  return findings.filter(
    ({ startViolation, endViolation, country }) =>
      isThere(startViolation, country) || isThere(endViolation, country),
  )
}
