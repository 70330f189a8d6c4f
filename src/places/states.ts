import { inside, type Point } from '../core/geometry.ts'
import { type Country, getCanada } from './outlines.ts'
import states from './states.generated.json'

export type Jurisdiction = { country: Country; state: string }

const statePts = states as unknown as (Jurisdiction & { outline: Point[] })[]

/**
 * The state or province, as "New_Mexico" or "BritishColumbia". The outlines are coarse: of two that overlap the first
 * answers, and between two nobody does. Yukon counts as "Northwest", the Maritimes as "Quebec".
 */
export function getCountryFromLatLon(lat: number, lon: number): Jurisdiction {
  const country = getCanada(lat, lon) === 'CA' ? 'CA' : 'US'
  const found = statePts.find((other) => other.country === country && inside([lat, lon], other.outline))
  return found ? { country, state: found.state } : { country: 'None', state: 'None' }
}
