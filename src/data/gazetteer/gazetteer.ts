import { deviceLog } from '../../core/deviceLog.ts'
import { distanceInMiles } from '../../core/geometry.ts'
import { wait } from '../../core/time/timers.ts'

/** A US ZIP code or a Canadian postal area. */
export type Place = {
  zip: string
  city: string
  state: string
  lat: number
  lon: number
  /** The offset from UTC in winter, in hours. 0 for places in Canada, whose offset isn't known. */
  tx: number
  /** 1 where daylight saving time is kept. */
  dst: number
  /** 1 for Canada, 0 for the US. */
  country: number
}

/** `distance` is in miles. */
export type FoundPlace = { place: Place; distance: number }

/** A degree of latitude is nowhere shorter. */
const MILES_A_DEGREE = 68
const FARTHEST = 99_999

let places: Promise<Place[]> | undefined

/** Of several at the same distance, the first in the table. Undefined if `lat` or `lon` is no number, or the table can't be read. */
export async function nearestPlace(lat: number, lon: number): Promise<FoundPlace | undefined> {
  places ??= readPlaces()
  try {
    return nearestOf(await places, lat, lon)
  } catch (fault) {
    // After an update of the app the old file may be gone. The next call tries again.
    places = undefined
    deviceLog(`The table of places could not be read: ${fault}`)
    return undefined
  }
}

function nearestOf(places: Place[], lat: number, lon: number): FoundPlace | undefined {
  let nearest: Partial<FoundPlace> & { distance: number } = { distance: FARTHEST }
  for (const place of places) {
    // The distance takes much longer to reckon than this.
    if (Math.abs(place.lat - lat) * MILES_A_DEGREE > nearest.distance) continue
    const distance = distanceInMiles(lat, lon, place.lat, place.lon)
    if (distance < nearest.distance) nearest = { place, distance }
  }
  return nearest.place && { place: nearest.place, distance: nearest.distance }
}

/** Pauses after each thousand places, so that the driver's taps are answered meanwhile. */
async function readPlaces(): Promise<Place[]> {
  const { default: text } = await import('./places.generated.txt?raw')
  const lines = text.split('\n')
  const places: Place[] = []
  let fields: string[] = lines[0].split('|')
  for (const line of lines) {
    if (places.length % 1000 === 999) await wait(0)
    // An empty field stands for the same value as in the line above.
    const given = line.split('|')
    fields = fields.map((above, column) => given[column] || above)
    places.push(placeOf(fields))
  }
  return places
}

const placeOf = ([zip, city, state, lat, lon, tx, dst, country]: string[]): Place => ({
  zip,
  city,
  state,
  lat: Number(lat),
  lon: Number(lon),
  tx: Number(tx),
  dst: Number(dst),
  country: Number(country),
})
