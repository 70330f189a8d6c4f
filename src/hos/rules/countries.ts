import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { roundNextXMin } from '../../core/time/clock.ts'
import { type DayRow, overlap, type Span } from '../../elog/rows/dayRows.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { isDriving } from '../duties.ts'
import type { LogDay } from '../logDay.ts'
import { pointsBetween } from '../track.ts'
import type { Rules } from './rules.ts'

export type Countries = {
  us: boolean
  canadian: boolean
  /** Canada north of latitude 60. */
  north: boolean
  /** Whose rules held when, from midnight to midnight. */
  held: Held[]
  /** Whose rules the truck's place calls for at the end; undefined while nobody knows that. */
  last: RuleCountry | undefined
}

type Held = Span & { country: RuleCountry }

const isInCanada = ({ country }: GpsPoint) => country === 'CA'
const rulesOf = (isCanadian: boolean): RuleCountry => (isCanadian ? CANADIAN_RULES : US_RULES)

/** Under whose rules a log day is judged: those in force, and those of the country that its track touches. */
export function countriesOf(day: number, nextDay: number, track: GpsPoint[], rules: Rules): Countries {
  const points = pointsBetween(track, day, nextDay - 1)
  const canadian = rules.isCanadianRuleSet ? points : points.filter(isInCanada)
  const entered = enteredOn(day, nextDay, points)
  const held =
    entered.length > 0
      ? entered
      : [{ starttime: day, endtime: nextDay, country: rulesOf(rules.isCanadianRuleSet) }]
  const hasHeld = (own: RuleCountry) => held.some(({ country }) => country === own)
  return {
    us: !rules.isCanadianRuleSet || hasHeld(US_RULES),
    canadian: rules.isCanadianRuleSet || hasHeld(CANADIAN_RULES),
    north: canadian.some(({ lat }) => lat > 60),
    held,
    last: entered.at(-1)?.country,
  }
}

/** The countries where the truck was, one after the other. */
function enteredOn(day: number, nextDay: number, points: GpsPoint[]): Held[] {
  const known = points.filter(({ country }) => country !== 'None')
  const entered = known.filter(({ country }, index) => country !== known[index - 1]?.country)
  const borders = [day, ...entered.slice(1).map(({ ts }) => roundNextXMin(ts, 1)), nextDay]
  return entered.map((point, index) => ({
    starttime: borders[index],
    endtime: borders[index + 1],
    country: rulesOf(isInCanada(point)),
  }))
}

/** The day's driving under a country's rules. The rest counts towards their limits, too, but can't break them. */
export const drivingUnder = (own: RuleCountry, { own: duties, countries }: LogDay): DayRow[] =>
  duties.filter(isDriving).flatMap((duty) =>
    countries.held
      .filter((stretch) => stretch.country === own && overlap(stretch, duty))
      .map(({ starttime, endtime }) => ({
        ...duty,
        starttime: Math.max(starttime, duty.starttime),
        endtime: Math.min(endtime, duty.endtime),
      })),
  )
