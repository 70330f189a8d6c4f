import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { dayDelta, roundNextXMin } from '../../core/time/clock.ts'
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
  /** Whose rules held when: on the day itself, and around it. */
  held: Held[]
  /** The truck's place has told so. */
  isKnown: boolean
}

type Held = Span & { country: RuleCountry }

const isInCanada = ({ country }: GpsPoint) => country === 'CA'
const rulesOf = (isCanadian: boolean): RuleCountry => (isCanadian ? CANADIAN_RULES : US_RULES)

/** Under whose rules a log day is judged: those in force, and those of the country that its track touches. */
export function countriesOf(day: number, nextDay: number, track: GpsPoint[], rules: Rules): Countries {
  const points = pointsBetween(track, day, nextDay - 1)
  const canadian = rules.isCanadianRuleSet ? points : points.filter(isInCanada)
  const entered = countriesIn(pointsBetween(track, dayDelta(day, -1), dayDelta(day, 2) - 1))
  const held = entered.length > 0 ? entered : [{ ...ALWAYS, country: rulesOf(rules.isCanadianRuleSet) }]
  const hasHeld = (own: RuleCountry) =>
    held.some((stretch) => stretch.country === own && overlap(stretch, { starttime: day, endtime: nextDay }))
  return {
    us: !rules.isCanadianRuleSet || hasHeld(US_RULES),
    canadian: rules.isCanadianRuleSet || hasHeld(CANADIAN_RULES),
    north: canadian.some(({ lat }) => lat > 60),
    held,
    isKnown: entered.length > 0,
  }
}

const ALWAYS: Span = { starttime: 0, endtime: Number.POSITIVE_INFINITY }

/** Where the truck was, from one border to the next. */
function countriesIn(points: GpsPoint[]): Held[] {
  const known = points.filter(({ country }) => country !== 'None')
  const entered = known.filter(({ country }, index) => country !== known[index - 1]?.country)
  const borders = entered.slice(1).map(({ ts }) => roundNextXMin(ts, 1))
  return entered.map((point, index) => ({
    starttime: borders[index - 1] ?? ALWAYS.starttime,
    endtime: borders[index] ?? ALWAYS.endtime,
    country: rulesOf(isInCanada(point)),
  }))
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
