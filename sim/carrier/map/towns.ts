/*
 * Turns the table of postal areas into towns and answers lookups by name or by position. The file
 * is read at the first request, and both the areas and the towns grouped from them are then kept
 * for the life of the module. Callers share these objects, so changing one changes later answers.
 */
import { readFileSync } from 'node:fs'

type PostalArea = { city: string; state: string; lat: number; lon: number }

export type Town = {
  /** "Joplin, MO" */
  name: string
  lat: number
  lon: number
  /** How many postal areas it has. */
  size: number
}

const TABLE = new URL('../../../src/data/gazetteer/places.generated.txt', import.meta.url)

let areas: PostalArea[] | undefined
let towns: Map<string, Town> | undefined

function postalAreas(): PostalArea[] {
  // Postal code, town, state, latitude, longitude. An empty field repeats the one above.
  let fields = ['', '', '', '', '']
  areas ??= readFileSync(TABLE, 'utf8')
    .split('\n')
    .map((line) => {
      const given = line.split('|')
      // Lines must be read in order: after `64801|Joplin|MO|37.1|-94.5`, the line `64802|||37.2|`
      // is again Joplin, MO at -94.5.
      fields = fields.map((above, column) => given[column] || above)
      const [, city, state, lat, lon] = fields
      return { city, state, lat: Number(lat), lon: Number(lon) }
    })
  return areas
}

export function allTowns(): Map<string, Town> {
  if (towns) return towns
  towns = new Map()
  for (const { city, state, lat, lon } of postalAreas()) {
    const name = `${city}, ${state}`
    const known = towns.get(name)
    // A town keeps the position of its first area; further ones only raise its size.
    if (known) known.size++
    else towns.set(name, { name, lat, lon, size: 1 })
  }
  return towns
}

export function nearestArea(lat: number, lon: number): PostalArea {
  // Degrees of longitude shrink away from the equator: at latitude 60 one counts half.
  const narrower = Math.cos((lat * Math.PI) / 180)
  let [nearest, least] = [postalAreas()[0], Infinity]
  for (const area of postalAreas()) {
    const farness = (area.lat - lat) ** 2 + ((area.lon - lon) * narrower) ** 2
    if (farness < least) [nearest, least] = [area, farness]
  }
  return nearest
}

/** 0, 0 for a town that the table doesn't know. */
export function positionOf(city: string, state: string): [lat: number, lon: number] {
  const capitalised = city
    .trim()
    .toLowerCase()
    .replace(/\b\w/g, (letter) => letter.toUpperCase())
  const town = allTowns().get(`${capitalised}, ${state.trim().toUpperCase()}`)
  return town ? [town.lat, town.lon] : [0, 0]
}
