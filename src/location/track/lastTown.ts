import { hasDriver } from '../../config/signIn.ts'
import { distanceInMiles } from '../../core/geometry.ts'
import { record } from '../../core/record.ts'
import { withoutQuotes } from '../../core/text/texts.ts'
import { NEAR_CITY } from '../../places/cityCache.ts'
import { type LocationRecord, nameLocation } from '../../places/locationText.ts'
import { lastPosition, setLastPosition } from '../../records/route/lastPosition.ts'

const town = record(() => ({ lat: 0, lon: 0, isAsked: false }))
const questions = record(() => ({ asked: 0, kept: 0 }))

/** Looks up in which town the phone is. Undefined if it has no position. */
export async function findTown(): Promise<LocationRecord | undefined> {
  const { lat, lon } = lastPosition
  if (lat === 0 && lon === 0) return undefined
  const question = ++questions.asked
  const found = await nameLocation(lat, lon)
  // An answer may be slow, and come after the one about a later position: then the later position's town stays.
  if (question < questions.kept) return found
  questions.kept = question
  keepTown(found)
  return found
}

export const keepTown = ({ city, state }: { city: string; state: string }) =>
  setLastPosition({ city: withoutQuotes(city).trim(), state: withoutQuotes(state).trim() })

/** Looks up the town every few miles on the way, so that it is known when the driver stops. */
export async function followTown(): Promise<void> {
  const { lat, lon } = lastPosition
  if (!hasDriver() || town.isAsked || distanceInMiles(lat, lon, town.lat, town.lon) < NEAR_CITY) return
  town.isAsked = true
  try {
    await findTown()
    Object.assign(town, { lat, lon })
  } finally {
    town.isAsked = false
  }
}
