import { ROADS } from '../../truck/roads.ts'
import { type Spot, spotOf } from './shapes.ts'
import { allTowns, type Town } from './towns.ts'

export type Label = { name: string; spot: Spot }

/** Px between two names, across and down. */
const ROOM: Spot = [110, 44]
/** From this zoom on, a town needs so many postal areas to be named. */
const SIZES = [
  [0, 10],
  [6, 4],
  [8, 2],
  [10, 1],
]

const byZoom = new Map<number, Label[]>()

/** The towns that are named at this zoom: as many as there is room for. */
export function labelsAt(zoom: number): Label[] {
  const known = byZoom.get(zoom)
  if (known) return known

  const [, smallest] = SIZES.findLast(([from]) => from <= zoom)!
  const taken = new Map<string, Spot>()
  const labels = byImportance().flatMap(({ name, lat, lon, size }) => {
    const spot = spotOf(lat, lon)
    const at = spot.map((part) => part * 256 * 2 ** zoom) as Spot
    if (size < smallest || !isFree(taken, at)) return []
    taken.set(cellOf(at), at)
    // Without its state: "Joplin, MO".
    return [{ name: name.slice(0, -4), spot }]
  })
  byZoom.set(zoom, labels)
  return labels
}

const cellOf = (at: Spot, right = 0, below = 0) =>
  `${Math.floor(at[0] / ROOM[0]) + right},${Math.floor(at[1] / ROOM[1]) + below}`

const isFree = (taken: Map<string, Spot>, at: Spot) =>
  [-1, 0, 1].every((right) =>
    [-1, 0, 1].every((below) => {
      const other = taken.get(cellOf(at, right, below))
      return !other || at.some((part, axis) => Math.abs(part - other[axis]) >= ROOM[axis])
    }),
  )

/** All towns. Those along the truck's roads come first, then the larger ones. */
function byImportance(): Town[] {
  const ends = Object.values(ROADS).map((road) => road.at(-1)!)
  const passed = [...ends, ...Object.values(ROADS).flat()].map(([name, lat, lon]) => ({ name, lat, lon }))
  const names = new Set(passed.map(({ name }) => name))
  const onRoad = [...names].map((name) => ({ ...passed.find((one) => one.name === name)!, size: Infinity }))
  // Canadian postal areas are districts: "London East (SW Argyle / Hamilton Road)".
  const others = [...allTowns().values()].filter(({ name }) => !names.has(name) && !name.includes('('))
  return [...onRoad, ...others.sort((one, other) => other.size - one.size)]
}
