import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { roundNextXMin, setToMidnightTz } from '../../core/time/clock.ts'
import { type DayRow, overlap, type Span } from '../../elog/rows/dayRows.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { isDriving } from '../duties.ts'
import { pointsBetween } from '../track.ts'
import type { Rules } from './rules.ts'

export type Countries = {
  us: boolean
  canadian: boolean
  /** Canada north of latitude 60. */
  north: boolean
  /** Whose rules held when, from the first day on. */
  held: Held[]
}

type Held = Span & { country: RuleCountry }

const isInCanada = ({ country }: GpsPoint) => country === 'CA'
const rulesOf = (isCanadian: boolean): RuleCountry => (isCanadian ? CANADIAN_RULES : US_RULES)

/** Under whose rules a log day is judged: those in force, and those of the country that its track touches. */
export function countriesOf(day: number, nextDay: number, track: GpsPoint[], rules: Rules): Countries {
  const points = pointsBetween(track, day, nextDay - 1)
  const canadian = rules.isCanadianRuleSet ? points : points.filter(isInCanada)
  const held = heldBy(track, rulesOf(rules.isCanadianRuleSet))
  const hasHeld = (own: RuleCountry) =>
    held.some((stretch) => stretch.country === own && overlap(stretch, { starttime: day, endtime: nextDay }))
  return {
    us: !rules.isCanadianRuleSet || hasHeld(US_RULES),
    canadian: rules.isCanadianRuleSet || hasHeld(CANADIAN_RULES),
    north: canadian.some(({ lat }) => lat > 60),
    held,
  }
}

/**
 * Those of the country where the truck was, and the chosen ones where its track tells nothing for a day. A position may be
 * a mile wrong: a border has been crossed once the next one lies behind it, too.
 */
function heldBy(track: GpsPoint[], chosen: RuleCountry): Held[] {
  const changes = [{ at: 0, country: chosen }]
  let knownUntil = 0
  const known = track.filter((point) => point.country !== 'None')
  for (const [index, point] of known.entries()) {
    const country = rulesOf(isInCanada(point))
    if (point.ts > knownUntil) {
      const at = Math.max(knownUntil, setToMidnightTz(point.ts))
      changes.push({ at: knownUntil, country: chosen }, { at, country })
    } else if (changes.at(-1)!.country !== country && known[index + 1]?.country === point.country) {
      changes.push({ at: roundNextXMin(point.ts, 1), country })
    }
    knownUntil = point.ts + DAY_UNIX
  }
  changes.push({ at: knownUntil, country: chosen })
  const ends = [...changes.slice(1).map(({ at }) => at), Number.POSITIVE_INFINITY]
  return changes
    .map(({ at, country }, index) => ({ starttime: at, endtime: ends[index], country }))
    .filter(({ starttime, endtime }) => starttime < endtime)
}

/** Whose rules held at that time. */
export const countryAt = (time: number, { held }: Countries) =>
  held.find(({ endtime }) => time < endtime)!.country

/** The driving under a country's rules. The rest counts towards their limits, too, but can't break them. */
export const drivingUnder = (own: RuleCountry, duties: DayRow[], { held }: Countries): DayRow[] =>
  duties.filter(isDriving).flatMap((duty) =>
    held
      .filter((stretch) => stretch.country === own && overlap(stretch, duty))
      .map(({ starttime, endtime }) => ({
        ...duty,
        starttime: Math.max(starttime, duty.starttime),
        endtime: Math.min(endtime, duty.endtime),
      })),
  )
