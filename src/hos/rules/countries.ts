import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { roundNextXMin, setToMidnightTz } from '../../core/time/clock.ts'
import { type DayRow, overlap, type Span } from '../../elog/rows/dayRows.ts'
import { getCountry } from '../../places/outlines.ts'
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

type Place = Pick<GpsPoint, 'ts' | 'lat' | 'country'>

const isInCanada = ({ country }: Pick<Place, 'country'>) => country === 'CA'
const rulesOf = (isCanadian: boolean): RuleCountry => (isCanadian ? CANADIAN_RULES : US_RULES)

/** Under whose rules a log day is judged: those in force, and those of the country that its track touches. */
export function countriesOf(day: number, nextDay: number, places: Place[], rules: Rules): Countries {
  const points = pointsBetween(places, day, nextDay - 1)
  const canadian = rules.isCanadianRuleSet ? points : points.filter(isInCanada)
  const held = heldBy(places, rulesOf(rules.isCanadianRuleSet), rules.ruleCountrySince)
  const hasHeld = (own: RuleCountry) =>
    held.some((stretch) => stretch.country === own && overlap(stretch, { starttime: day, endtime: nextDay }))
  return {
    us: !rules.isCanadianRuleSet || hasHeld(US_RULES),
    canadian: rules.isCanadianRuleSet || hasHeld(CANADIAN_RULES),
    north: canadian.some(({ lat }) => lat > 60),
    held,
  }
}

/** The phone keeps a week of the track. What the log holds from before tells its own places. */
export function placesOf(rows: DayRow[], track: GpsPoint[]): Place[] {
  const told = rows.filter(({ starttime, lat }) => starttime < track[0]?.ts && Number(lat) !== 0)
  return [
    ...told.map(({ starttime, lat, lon }) => ({
      ts: starttime,
      lat: Number(lat),
      country: getCountry(Number(lat), Number(lon)),
    })),
    ...track,
  ]
}

const regionOf = (place?: Place) => place && `${place.country} ${place.lat > 60}`

/** Of a day's way, all that tells whose rules held when: the last place before each border, and the first behind it. */
export const bordersOf = <P extends Place>(way: P[]): P[] =>
  way.filter((place, index) =>
    [way[index - 1], way[index + 1]].some((other) => regionOf(other) !== regionOf(place)),
  )

/**
 * Those of the country where the truck was, and the chosen ones where nothing tells that for a day, or since they were
 * chosen. A position may be a mile wrong: a border has been crossed once the next one lies behind it, too.
 */
function heldBy(places: Place[], chosen: RuleCountry, chosenAt: number): Held[] {
  const changes = [{ at: 0, country: chosen }]
  let knownUntil = 0
  const told: Pick<Place, 'ts' | 'country'> = {
    ts: chosenAt,
    country: chosen === CANADIAN_RULES ? 'CA' : 'US',
  }
  const known = [...places.filter((point) => point.country !== 'None'), told].sort((a, b) => a.ts - b.ts)
  for (const [index, point] of known.entries()) {
    const country = rulesOf(isInCanada(point))
    if (point.ts > knownUntil) {
      const at = Math.max(knownUntil, setToMidnightTz(point.ts))
      changes.push({ at: knownUntil, country: chosen }, { at, country })
    } else if (
      changes.at(-1)!.country !== country &&
      (point === told || known[index + 1]?.country === point.country)
    ) {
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
