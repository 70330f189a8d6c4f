import { readFileSync } from 'node:fs'

export type Town = {
  /** "Joplin, MO" */
  name: string
  lat: number
  lon: number
  /** How many postal areas it has. */
  size: number
}

const TABLE = new URL('../../../src/data/gazetteer/places.generated.txt', import.meta.url)

let towns: Map<string, Town> | undefined

export function allTowns(): Map<string, Town> {
  if (towns) return towns
  towns = new Map()
  // Postal code, town, state, latitude, longitude. An empty field repeats the one above.
  let fields = ['', '', '', '', '']
  for (const line of readFileSync(TABLE, 'utf8').split('\n')) {
    const given = line.split('|')
    fields = fields.map((above, column) => given[column] || above)
    const [, city, state, lat, lon] = fields
    const name = `${city}, ${state}`
    const known = towns.get(name)
    if (known) known.size++
    else towns.set(name, { name, lat: Number(lat), lon: Number(lon), size: 1 })
  }
  return towns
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
