import { getDistText, getMetricMultiplier } from '../config/facts/measures.ts'
import { configNumber } from '../config/settings.ts'
import { distanceInMiles, distanceInWholeMiles, getBearing, getCompassDirection } from '../core/geometry.ts'
import { record } from '../core/record.ts'
import { nearestPlace } from '../data/gazetteer/gazetteer.ts'
import { getCityFromCache, NEAR_CITY } from './cityCache.ts'
import { getCityStateServer } from './cityServer.ts'
import { getCountry } from './outlines.ts'

export type LocationRecord = {
  /** The location text, as "Tulsa, OK -- 5 Miles S". */
  direction: string
  city: string
  state: string
}

type NamedPlace = { city: string; state: string; lat: number; lon: number }
type NearPlace = NamedPlace & { dist: number }

export const UNIDENTIFIED_LOCATION = '* Unidentified Location'
const UNIDENTIFIED: LocationRecord = { direction: UNIDENTIFIED_LOCATION, city: '', state: '' }

/** Stands in a location text until the server has named the place. Log rows with this text are looked up again. */
export const PENDING_LOCATION = 'Pending location from cloud'

/** Miles that a truck may move before its place is looked up again. */
const SAME_PLACE = 0.1

type LastAnswer = { lat: number; lon: number; unit: string; found: LocationRecord }
const last = record<{ dist?: LastAnswer }>(() => ({}))

/** Names a position. Tries the last answer, then the cities that the server has named before, then the server, then the built-in table. */
export async function nameLocation(lat: number, lon: number): Promise<LocationRecord> {
  if (lat === 0 && lon === 0) return UNIDENTIFIED
  // The last answer may be in miles although the driver uses kilometres: his settings are loaded after the first position.
  const before = last.dist?.unit === getDistText('capital') ? last.dist : undefined
  if (before && distanceInMiles(lat, lon, before.lat, before.lon) < SAME_PLACE) return before.found

  const cached = configNumber('USE_CITY_CACHE') === 0 ? undefined : await getCityFromCache(lat, lon)
  const city = cached && cached.dist <= NEAR_CITY ? cached : await getCityStateServer(lat, lon)
  const found = city ? named(lat, lon, city) : await namedWithoutServer(lat, lon, cached)
  const isSure = found !== UNIDENTIFIED && !found.direction.includes(PENDING_LOCATION)
  last.dist = isSure ? { lat, lon, unit: getDistText('capital'), found } : undefined
  return found
}

async function namedWithoutServer(lat: number, lon: number, cached?: NearPlace): Promise<LocationRecord> {
  const nearest = await nearestPlace(lat, lon)
  const inTable = nearest && { ...nearest.place, dist: nearest.distance }
  const places = [inTable, cached].filter((place) => place !== undefined)
  const [place] = places.sort((one, other) => one.dist - other.dist)
  if (!place) return UNIDENTIFIED

  const found = named(lat, lon, place)
  if (place.dist <= configNumber('PENDING_CLOUD_DISTANCE')) return found
  return {
    direction: `${PENDING_LOCATION} (${found.direction})`,
    city: `${PENDING_LOCATION} (${found.city})`,
    state: found.state,
  }
}

/** "Tulsa, OK -- 5 Miles S": from the position, Tulsa lies 5 miles to the south. */
function named(lat: number, lon: number, place: NamedPlace): LocationRecord {
  const { city, state } = place
  const distance = Math.round(distanceInWholeMiles(lat, lon, place.lat, place.lon) * getMetricMultiplier())
  const compass = getCompassDirection(getBearing(lat, lon, place.lat, place.lon))
  return { direction: `${city}, ${state} -- ${distance} ${getDistText('capital')} ${compass}`, city, state }
}

/** The nearest place of the built-in table. `country` is 1 for Canada, 0 for the US. */
export async function nearestInTable(lat: number, lon: number) {
  const nearest = await nearestPlace(lat, lon)
  if (!nearest) return undefined
  const { city, state, lat: placeLat, lon: placeLon } = nearest.place
  return { country: getCountry(placeLat, placeLon) === 'CA' ? 1 : 0, city, state }
}
