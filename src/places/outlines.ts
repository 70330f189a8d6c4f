import { configNumber } from '../config/settings.ts'
import { inside, type Point } from '../core/geometry.ts'
import countries from './countries.generated.json'

const continent = countries.continent as unknown as Point[]
const canada = countries.canada as unknown as Point[]

/**
 * The southernmost latitude of Canada in each degree of longitude. Most trucks are south of it: for them the exact outline needn't be
 * tested.
 */
const southOfCanada = new Map<number, number>()
for (const [index, [lat, lon]] of canada.entries()) {
  const [latBefore, lonBefore] = canada.at(index - 1)!
  const last = Math.max(lon, lonBefore)
  for (let degree = Math.floor(Math.min(lon, lonBefore)); degree <= last; degree++)
    southOfCanada.set(degree, Math.min(southOfCanada.get(degree) ?? 90, lat, latBefore))
}
const mayBeInCanada = (lat: number, lon: number) => lat >= (southOfCanada.get(Math.floor(lon)) ?? 90)

export type Country = 'US' | 'CA' | 'None'

/** 'None' for a position outside North America. It counts as an error of the phone, unless the carrier's settings allow any position. */
export const getContinent = (lat: number, lon: number): 'NA' | 'None' =>
  configNumber('DISABLE_BAD_LOCATION_CHECK') === 1 || inside([lat, lon], continent) ? 'NA' : 'None'

export function getCountry(lat: number, lon: number): Country {
  if (getContinent(lat, lon) === 'None') return 'None'
  return mayBeInCanada(lat, lon) && inside([lat, lon], canada) ? 'CA' : 'US'
}
