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

/** `bands` lists the places of each tenth of a degree of latitude, by their numbers in `places`. */
type Gazetteer = { places: Place[]; bands: Map<number, number[]> }

const BANDS_PER_DEGREE = 10
/** The height of a band, taken a little too small: so rounding never ends a search too early. */
const BAND_MILES = 6.9
/** In miles. With `Infinity`, the search would never end for a position that is no number. */
const FARTHEST = 99_999

let gazetteer: Promise<Gazetteer> | undefined

/** Of several at the same distance, the first in the table. Undefined if `lat` or `lon` is no number, or the table can't be read. */
export async function nearestPlace(lat: number, lon: number): Promise<FoundPlace | undefined> {
  gazetteer ??= readPlaces()
  try {
    return search(await gazetteer, lat, lon)
  } catch (fault) {
    // After an update of the app the old file may be gone. The next call tries again.
    gazetteer = undefined
    deviceLog(`The table of places could not be read: ${fault}`)
    return undefined
  }
}

function search({ places, bands }: Gazetteer, lat: number, lon: number): FoundPlace | undefined {
  const home = bandOf(lat)
  let nearest = { number: -1, distance: FARTHEST }
  // Searches band after band to the north and the south, until the next ones can't hold a nearer place.
  for (let step = 0; (step - 1) * BAND_MILES <= nearest.distance; step++) {
    for (const band of new Set([home + step, home - step])) {
      for (const number of bands.get(band) ?? []) {
        const distance = distanceInMiles(lat, lon, places[number].lat, places[number].lon)
        const isFirst = distance === nearest.distance && number < nearest.number
        if (distance < nearest.distance || isFirst) nearest = { number, distance }
      }
    }
  }
  return nearest.number < 0 ? undefined : { place: places[nearest.number], distance: nearest.distance }
}

const bandOf = (lat: number) => Math.floor(lat * BANDS_PER_DEGREE)

/** Pauses after each thousand places, so that the driver's taps are answered meanwhile. */
async function readPlaces(): Promise<Gazetteer> {
  const { default: text } = await import('./places.generated.txt?raw')
  const lines = text.split('\n')
  const places: Place[] = []
  const bands = new Map<number, number[]>()
  let fields: string[] = lines[0].split('|')
  for (const [number, line] of lines.entries()) {
    if (number % 1000 === 999) await wait(0)
    // An empty field stands for the same value as in the line above.
    const given = line.split('|')
    fields = fields.map((above, column) => given[column] || above)
    places.push(placeOf(fields))
    const band = bandOf(places[number].lat)
    if (!bands.get(band)?.push(number)) bands.set(band, [number])
  }
  return { places, bands }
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
