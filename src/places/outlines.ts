import { configNumber } from '../config/settings.ts'
import { inside, type Point } from '../core/geometry.ts'
import countries from './countries.generated.json'

const continent = countries.continent as unknown as Point[]
const canada = countries.canada as unknown as Point[]

/** How far south Canada may reach in each degree of longitude: most trucks are seen south of that, and need no closer look. */
const southOfCanada = new Map<number, number>()
for (const [index, [lat, lon]] of canada.entries()) {
  const [latBefore, lonBefore] = canada.at(index - 1)!
  const last = Math.max(lon, lonBefore)
  for (let degree = Math.floor(Math.min(lon, lonBefore)); degree <= last; degree++)
    southOfCanada.set(degree, Math.min(southOfCanada.get(degree) ?? 90, lat, latBefore))
}
const mayBeInCanada = (lat: number, lon: number) => lat >= (southOfCanada.get(Math.floor(lon)) ?? 90)

export type Country = 'US' | 'CA' | 'None'

/** Off the land on which the app is used a position is a bad fix, unless the carrier wants it. */
export const getContinent = (lat: number, lon: number): 'NA' | 'None' =>
  configNumber('DISABLE_BAD_LOCATION_CHECK') === 1 || inside([lat, lon], continent) ? 'NA' : 'None'

export function getCountry(lat: number, lon: number): Country {
  if (getContinent(lat, lon) === 'None') return 'None'
  return mayBeInCanada(lat, lon) && inside([lat, lon], canada) ? 'CA' : 'US'
}
