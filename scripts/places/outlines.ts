// Writes the outlines by which the app tells countries apart: node --import ./scripts/typescript.mjs scripts/places/outlines.ts
import { writeFileSync } from 'node:fs'
import { borders } from '@rapideditor/country-coder'
import type { MultiPolygon } from 'geojson'

/** Latitude and longitude, as everywhere in the app. */
type Point = [lat: number, lon: number]

const points = (text: string) =>
  text.split(',').map((point) => point.trim().split(/\s+/).map(Number) as Point)

/** All land on which the app is used: the lower 48 states, Alaska without its far islands, and Canada. */
const CONTINENT = points(`
  24.9 -80.1, 27 -79.6, 31 -80.5, 33.5 -77.4, 35 -75, 37.5 -74.8, 39.5 -73.4, 40.9 -69.4, 42.5 -69.3, 43 -66,
  44 -62.5, 45.5 -59, 46.2 -55.8, 46.2 -52.5, 47.8 -52, 50 -53, 52.3 -55, 55.2 -58, 57.5 -60.7, 60.6 -63.8,
  62 -63.6, 67 -61, 70.7 -67.5, 70.3 -100, 70.5 -120, 71 -145, 72.06 -156.5, 71 -163.5, 68.6 -167.6,
  65.6 -168.54, 62.5 -167, 60 -167.5, 57 -163.5, 54.6 -164.3, 54.1 -162, 56 -154.5, 57 -151, 59.2 -147,
  59 -141, 56.5 -136.8, 54.3 -134.4, 51.6 -132, 50.3 -129.2, 48.1 -125.6, 46 -124.9, 42.8 -125.1, 40.2 -124.8,
  37.7 -123.2, 34.2 -121, 32.6 -119.2, 32.2 -117.4, 32.2 -114.8, 31 -111, 31 -108, 31 -106, 29.1 -104.7,
  28.6 -102.9, 27.8 -100.5, 25.9 -99.3, 25.6 -97, 27.5 -96.8, 28.9 -94.3, 28.6 -89.2, 29.8 -87, 29.3 -85.5,
  28.6 -83.2, 27 -82.9, 25.8 -82.2, 24.4 -82.2, 24.4 -81`)

/** On the border where the map of the world is a street or more off at a crossing. */
const CROSSINGS = points(`
  49.002 -123.09, 49.002 -122.757, 49.002 -122.26, 49 -119.5, 48.999 -112, 48.999 -103, 46.512 -84.379,
  43.01 -82.413, 42.271 -83.108, 42.131 -83.124, 45.015 -73.09, 47.183 -67.951, 47.157 -67.929, 46.8 -67.79,
  45.574 -67.424, 45.564 -67.428, 45.552 -67.422, 45.165 -67.301, 45.171 -67.291, 45.182 -67.291, 45.191 -67.279`)

/** The map's outline runs far out at sea, where the continent's outline counts. */
function canada(): Point[] {
  const { geometry } = borders.features.find(({ properties }) => properties.iso1A2 === 'CA')!
  const outline = (geometry as MultiPolygon).coordinates[0][0].map(([lon, lat]): Point => [lat, lon])
  return CROSSINGS.reduce(withPoint, outline)
}

function withPoint(outline: Point[], point: Point): Point[] {
  const away = outline.map((corner, index) => distanceToEdge(point, outline.at(index - 1)!, corner))
  return outline.toSpliced(away.indexOf(Math.min(...away)), 0, point)
}

function distanceToEdge([lat, lon]: Point, [lat1, lon1]: Point, [lat2, lon2]: Point): number {
  const narrowing = Math.cos((lat * Math.PI) / 180)
  const [x, y, dx, dy] = [(lon - lon1) * narrowing, lat - lat1, (lon2 - lon1) * narrowing, lat2 - lat1]
  const share = Math.min(1, Math.max(0, (x * dx + y * dy) / (dx * dx + dy * dy || 1)))
  return Math.hypot(x - share * dx, y - share * dy)
}

const short = (_: string, value: unknown) => (typeof value === 'number' ? Number(value.toFixed(3)) : value)
const outlines = { continent: CONTINENT, canada: canada() }
writeFileSync('src/places/countries.generated.json', `${JSON.stringify(outlines, short)}\n`)
