import { configNumber } from '../config/settings.ts'
import { inside, type Point } from '../core/geometry.ts'
import countries from './countries.generated.json'

const continent = countries.continent as unknown as Point[]
const canada = countries.canada as unknown as Point[]

export type Country = 'US' | 'CA' | 'None'

/** 'None' for a position outside North America. It counts as an error of the phone, unless the carrier's settings allow any position. */
export const getContinent = (lat: number, lon: number): 'NA' | 'None' =>
  configNumber('DISABLE_BAD_LOCATION_CHECK') === 1 || inside([lat, lon], continent) ? 'NA' : 'None'

export function getCountry(lat: number, lon: number): Country {
  if (getContinent(lat, lon) === 'None') return 'None'
  return inside([lat, lon], canada) ? 'CA' : 'US'
}
