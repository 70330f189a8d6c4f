import { createRequire } from 'node:module'
import { feature, mesh } from 'topojson-client'
import type { GeometryCollection, Topology } from 'topojson-specification'
import { ROADS } from '../../truck/roads.ts'

/** A point on the square map of the world, each part from 0 to 1. */
export type Spot = [across: number, down: number]

/** `from` and `to` are the corners of the box around the line. */
export type Line = { spots: Spot[]; from: Spot; to: Spot }

export function spotOf(lat: number, lon: number): Spot {
  const sine = Math.sin((lat * Math.PI) / 180)
  return [(lon + 180) / 360, 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)]
}

type Position = number[]

function lineOf(positions: Position[]): Line {
  const spots = positions.map(([lon, lat]) => spotOf(lat, lon))
  const [across, down] = [spots.map(([x]) => x), spots.map(([, y]) => y)]
  return {
    spots,
    from: [Math.min(...across), Math.min(...down)],
    to: [Math.max(...across), Math.max(...down)],
  }
}

type States = Topology<{ states: GeometryCollection }>

function drawOnce() {
  const atlas: States = createRequire(import.meta.url)('us-atlas/states-10m.json')
  const { states } = atlas.objects
  const land = feature(atlas, states).features.flatMap(({ geometry }) => {
    if (geometry.type === 'Polygon') return geometry.coordinates
    return geometry.type === 'MultiPolygon' ? geometry.coordinates.flat() : []
  })
  return {
    land: land.map(lineOf),
    borders: mesh(atlas, states, (one, other) => one !== other).coordinates.map(lineOf),
    roads: Object.values(ROADS).map((road) => lineOf(road.map(([, lat, lon]) => [lon, lat]))),
  }
}

let shapes: ReturnType<typeof drawOnce> | undefined

/** The land of the states, the borders between them, and the roads that the simulated truck knows. */
export function allShapes() {
  shapes ??= drawOnce()
  return shapes
}
