import { markRaw } from 'vue'
import { db } from '../config/db.ts'
import { distanceInMiles } from '../core/geometry.ts'
import { record } from '../core/record.ts'
import { getCountry } from './outlines.ts'

/** A place as the carrier's server names it. */
export type City = { city: string; state: string; lat: number; lon: number; country: string }

/** In miles. If a known city is as near as this, no nearer one is searched for. */
export const NEAR_CITY = 3

/** The rows of the table `citylocation`, once they are read. */
const cache = record<{ cityLoc?: City[] }>(() => ({}))

export async function knownCities(): Promise<City[]> {
  if (cache.cityLoc) return cache.cityLoc
  const stored = await db.tryRead<City>('SELECT city, state, lat, lon, country FROM citylocation')
  if (!stored.ok) return []
  // `??=`: another look-up may have read the table meanwhile, and added a city to its list. The columns hold text.
  cache.cityLoc ??= markRaw(
    stored.value.map((row) => ({ ...row, lat: Number(row.lat), lon: Number(row.lon) })),
  )
  return cache.cityLoc
}

export async function getCityFromCache(
  lat: number,
  lon: number,
): Promise<(City & { dist: number }) | undefined> {
  const country = getCountry(lat, lon)
  const isAbroad = (city: City) => ![city.country, country].includes('None') && city.country !== country
  let nearest: (City & { dist: number }) | undefined
  for (const city of await knownCities()) {
    if (isAbroad(city)) continue
    const dist = distanceInMiles(lat, lon, city.lat, city.lon)
    if (!nearest || dist < nearest.dist) nearest = { ...city, dist }
    if (nearest.dist < NEAR_CITY) break
  }
  return nearest
}

export async function addCity(added: City): Promise<void> {
  const { city, state, lat, lon, country } = added
  const cities = await knownCities()
  const isSame = (known: City) =>
    known.city === city && known.state === state && known.lat === lat && known.lon === lon
  if (cities.some(isSame)) return
  cities.push(added)
  await db.write(
    'INSERT INTO citylocation (city, state, lat, lon, country, datetime) VALUES (?, ?, ?, ?, ?, ?)',
    [city, state, lat, lon, country, Date.now()],
  )
}

/** Called when the carrier wants all cities to be asked for anew. */
export async function clearCities(): Promise<void> {
  await db.write('DELETE FROM citylocation')
  cache.cityLoc = undefined
}
