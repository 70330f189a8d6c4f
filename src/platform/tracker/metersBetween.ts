/**
 * Gives the distance in metres between two points in degrees, along a sphere's surface, by the
 * haversine formula.
 */
type Point = { lat: number; lon: number }

const EARTH_RADIUS = 6_371_000
const RADIANS = Math.PI / 180

export function metersBetween(from: Point, to: Point): number {
  const [north, east] = [(to.lat - from.lat) * RADIANS, (to.lon - from.lon) * RADIANS]
  const chord =
    Math.sin(north / 2) ** 2 +
    Math.cos(from.lat * RADIANS) * Math.cos(to.lat * RADIANS) * Math.sin(east / 2) ** 2
  return 2 * EARTH_RADIUS * Math.asin(Math.sqrt(chord))
}
