import { deviceLog } from '../../core/deviceLog.ts'
import { getDistFromZip } from '../../core/geometry.ts'
import { wait } from '../../core/time/timers.ts'

/** A US ZIP code or a Canadian postal area. */
export type Place = {
  zip: string
  city: string
  state: string
  lat: number
  lon: number
  /** Hours from UTC in winter; 0 in Canada, where it isn't known. */
  tx: number
  /** 1 where summer has its own time. */
  dst: number
  /** 1 Canada, 0 US. */
  country: number
}

export type FoundPlace = { place: Place /** Miles. */; distance: number }

/** The places by bands of latitude, each with its number in the table. */
type Gazetteer = { places: Place[]; bands: Map<number, number[]> }

const BANDS_PER_DEGREE = 10
/** A little less than a band is high, so that rounding shuts none out. */
const BAND_MILES = 6.9
const FARTHEST = 99_999

let gazetteer: Promise<Gazetteer> | undefined

/** The nearest place; of several at the same distance the first in the table. Undefined for no position at all. */
export async function nearestPlace(lat: number, lon: number): Promise<FoundPlace | undefined> {
  gazetteer ??= readPlaces()
  try {
    return search(await gazetteer, lat, lon)
  } catch (fault) {
    // A browser that updated the app may have lost the file: the next call asks again.
    gazetteer = undefined
    deviceLog(`The table of places could not be read: ${fault}`)
    return undefined
  }
}

function search({ places, bands }: Gazetteer, lat: number, lon: number): FoundPlace | undefined {
  const home = bandOf(lat)
  let nearest = { number: -1, distance: FARTHEST }
  // Band after band to the north and the south, until none can hold a nearer place.
  for (let step = 0; (step - 1) * BAND_MILES <= nearest.distance; step++) {
    for (const band of new Set([home + step, home - step])) {
      for (const number of bands.get(band) ?? []) {
        const distance = getDistFromZip(lat, lon, places[number].lat, places[number].lon)
        const isFirst = distance === nearest.distance && number < nearest.number
        if (distance < nearest.distance || isFirst) nearest = { number, distance }
      }
    }
  }
  return nearest.number < 0 ? undefined : { place: places[nearest.number], distance: nearest.distance }
}

const bandOf = (lat: number) => Math.floor(lat * BANDS_PER_DEGREE)

/** In slices: the driver's taps come first. */
async function readPlaces(): Promise<Gazetteer> {
  const { default: text } = await import('./places.generated.txt?raw')
  const lines = text.split('\n')
  const places: Place[] = []
  const bands = new Map<number, number[]>()
  let fields: string[] = lines[0].split('|')
  for (const [number, line] of lines.entries()) {
    if (number % 1000 === 999) await wait(0)
    // An empty field repeats the one above.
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
