import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { roundNextXMin } from '../../core/time/clock.ts'
import { type DayRow, outsideOf, overlap, type Span } from '../../elog/rows/dayRows.ts'
import { getCountry } from '../../places/outlines.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { isDriving } from '../duties.ts'
import { nearestPoint, pointsBetween } from '../track.ts'
import type { Rules } from './rules.ts'

export type Countries = {
  us: boolean
  canadian: boolean
  /** Canada north of latitude 60. */
  north: boolean
  /** Which country's rules held when, from the first day on. */
  held: Held[]
  /** When the driver was exempt from the rules of both countries. */
  exemptions: Span[]
}

type Held = Span & { country: RuleCountry }

export type Place = Pick<GpsPoint, 'ts' | 'lat' | 'lon' | 'country'>

const isInCanada = ({ country }: Pick<Place, 'country'>) => country === 'CA'
const rulesOf = (isCanadian: boolean): RuleCountry => (isCanadian ? CANADIAN_RULES : US_RULES)

/** The countries that judge a log day: the one whose rules are in force, and any whose rules held during a part of it. */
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
    exemptions: rules.exemptions,
  }
}

/** A row of the log tells a place only if the track has no position within this time. */
const NEAR = HOUR

/**
 * The positions of the track, and the places of the log's rows where the track has none. The phone keeps its track for
 * a week, and may have had no satellites.
 */
export function placesOf(rows: DayRow[], track: GpsPoint[], { ruleCountrySince }: Rules): Place[] {
  const isTracked = (time: number) => Math.abs((nearestPoint(track, time)?.ts ?? 0) - time) < NEAR
  const placed = rows.filter(({ starttime, lat }) => Number(lat) !== 0 && !isTracked(starttime))
  // Without satellites each new row repeats the last known place. Example: Detroit was the last one, and the driver
  // crosses the border and says that he is in Canada. The rows behind that still name Detroit, and are left out.
  const isNamed = rows[0]?.starttime < ruleCountrySince
  const last = isNamed && placed.find(({ starttime }) => starttime >= ruleCountrySince)
  const fromLog = placed
    .filter(
      ({ starttime, lat, lon }) =>
        !last || starttime < last.starttime || lat !== last.lat || lon !== last.lon,
    )
    .map(({ starttime, lat, lon }) => ({
      ts: starttime,
      lat: Number(lat),
      lon: Number(lon),
      country: getCountry(Number(lat), Number(lon)),
    }))
  return fromLog.length > 0 ? [...fromLog, ...track].sort((a, b) => a.ts - b.ts) : track
}

const regionOf = (place?: Place) => place && `${place.country} ${place.lat > 60}`

/**
 * The places of a way that show a change of rules: the last one before each border, and the first one behind it. The
 * moment at which the driver named his country counts as a border, too.
 */
export function bordersOf(way: Place[], { ruleCountrySince }: Pick<Rules, 'ruleCountrySince'>): Place[] {
  const sideOf = (place?: Place) => `${regionOf(place)} ${place && place.ts <= ruleCountrySince}`
  return way.filter((place, index) =>
    [way[index - 1], way[index + 1]].some((other) => sideOf(other) !== sideOf(place)),
  )
}

/** In degrees, some seven miles. */
const FAR = 0.1

const isInland = ({ lat, lon, country }: Place) =>
  [-FAR, FAR].every((far) => getCountry(lat + far, lon) === country && getCountry(lat, lon + far) === country)

/**
 * Until a place is known, the rules that the driver has chosen hold. Then it is those of the country where the truck
 * was last seen, or of the one that the driver has named since. A position may be a mile wrong. Near a border, the
 * truck has crossed it once two positions in a row lie behind it.
 */
function heldBy(places: Place[], chosen: RuleCountry, chosenAt: number): Held[] {
  const named: Place = { ts: chosenAt, lat: 0, lon: 0, country: chosen === CANADIAN_RULES ? 'CA' : 'US' }
  const seen = places.filter((point) => point.country !== 'None')
  const since = seen.findIndex(({ ts }) => ts > chosenAt)
  const known = since < 0 ? [...seen, named] : seen.toSpliced(since, 0, named)
  const held: Held[] = [{ starttime: 0, endtime: Number.POSITIVE_INFINITY, country: chosen }]
  for (const [index, point] of known.entries()) {
    const country = rulesOf(isInCanada(point))
    const last = held.at(-1)!
    if (last.country === country) continue
    const isSure = point === named || known[index + 1]?.country === point.country || isInland(point)
    if (!isSure) continue
    last.endtime = roundNextXMin(point.ts, 1)
    held.push({ starttime: last.endtime, endtime: Number.POSITIVE_INFINITY, country })
  }
  return held
}

export const countryAt = (time: number, { held }: Countries) =>
  held.find(({ endtime }) => time < endtime)!.country

/** A country's own driving, without exempt time. Driving in the other country counts towards the limits, but can't break them. */
export const drivingUnder = (own: RuleCountry, duties: DayRow[], { held, exemptions }: Countries): DayRow[] =>
  duties
    .filter(isDriving)
    .flatMap((duty) => outsideOf(duty, exemptions))
    .flatMap((duty) =>
      held
        .filter((stretch) => stretch.country === own && overlap(stretch, duty))
        .map(({ starttime, endtime }) => ({
          ...duty,
          starttime: Math.max(starttime, duty.starttime),
          endtime: Math.min(endtime, duty.endtime),
        })),
    )
