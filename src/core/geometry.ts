import { KM_CONV } from './text/units.ts'

/** Degrees, as [latitude, longitude]. The last point of an outline joins the first. */
export type Point = readonly [number, number]

const EARTH_RADIUS_MILES = 3959
/** 60 nautical miles of 1.1515 miles: 69.09. The radius above would give 69.10, but a driver's air-mile limits go by this one. */
const MILES_PER_DEGREE = 60 * 1.1515
const METRES_PER_DEGREE = 111_111

const toRadians = (degrees: number) => (degrees * Math.PI) / 180
const toDegrees = (radians: number) => (radians * 180) / Math.PI

export function distanceInWholeMiles(lat: number, lon: number, lat2: number, lon2: number): number {
  const northward = Math.sin(toRadians(lat2 - lat) / 2) ** 2
  const eastward = Math.sin(toRadians(lon2 - lon) / 2) ** 2
  const across = northward + Math.cos(toRadians(lat)) * Math.cos(toRadians(lat2)) * eastward
  return Math.round(2 * Math.asin(Math.sqrt(across)) * EARTH_RADIUS_MILES)
}

const UNITS = { M: 1, K: KM_CONV, N: 0.8684 }

/** In statute miles (M), kilometres (K) or nautical miles (N). */
export const distance = (lat: number, lon: number, lat2: number, lon2: number, unit: keyof typeof UNITS) =>
  toDegrees(arcBetween(lat, lon, lat2, lon2)) * MILES_PER_DEGREE * UNITS[unit]

export const distanceInMiles = (lat: number, lon: number, lat2: number, lon2: number) =>
  arcBetween(lat, lon, lat2, lon2) * EARTH_RADIUS_MILES

/** In radians. */
function arcBetween(lat: number, lon: number, lat2: number, lon2: number): number {
  if (lat === lat2 && lon === lon2) return 0
  const [north, north2] = [toRadians(lat), toRadians(lat2)]
  const cosine =
    Math.sin(north) * Math.sin(north2) + Math.cos(north) * Math.cos(north2) * Math.cos(toRadians(lon - lon2))
  // For two points a few centimetres apart rounding may give more than 1, whose arc is no number.
  return Math.acos(Math.min(1, cosine))
}

/** The direction in which the second place lies, in degrees clockwise from north. */
export function getBearing(lat: number, lon: number, lat2: number, lon2: number): number {
  const [north, north2, across] = [lat, lat2, lon2 - lon].map(toRadians)
  const east = Math.sin(across) * Math.cos(north2)
  const ahead = Math.cos(north) * Math.sin(north2) - Math.sin(north) * Math.cos(north2) * Math.cos(across)
  return (toDegrees(Math.atan2(east, ahead)) + 360) % 360
}

const COMPASS = 'N NNE NE ENE E ESE SE SSE S SSW SW WSW W WNW NW NNW'.split(' ')

export const getCompassDirection = (bearing: number) => COMPASS[Math.round(bearing / 22.5)] ?? 'N'

/** Whether the point lies in the outline. A plain loop, for speed: every position is tested against outlines of hundreds of points. */
export function inside([lat, lon]: Point, outline: readonly Point[]): boolean {
  let isInside = false
  let before = outline.at(-1)!
  for (const point of outline) {
    if (point[1] > lon !== before[1] > lon) {
      const crossing = point[0] + ((before[0] - point[0]) * (lon - point[1])) / (before[1] - point[1])
      if (lat < crossing) isInside = !isInside
    }
    before = point
  }
  return isInside
}

const outlines = new WeakMap<string[], Point[]>()

/** Reads a stop's geofence, whose corners are texts like "45.1, -90.2". Each is read once, as every position is tested against it. */
function outlineOf(geofence: string[]): Point[] {
  const known = outlines.get(geofence)
  if (known) return known
  const outline = geofence.map((corner): Point => {
    const [lat, lon] = corner.split(',').map(Number.parseFloat)
    return [lat, lon]
  })
  outlines.set(geofence, outline)
  return outline
}

export const isInPolygon = (lat: number, lon: number, geofence: string[]) =>
  inside([lat, lon], outlineOf(geofence))

/** Whether the geofence lies within `radius` metres of the position, or around it. */
export function isRadiusInPolygon(lat: number, lon: number, radius: number, geofence: string[]): boolean {
  const outline = outlineOf(geofence)
  if (inside([lat, lon], outline)) return true

  const eastward = METRES_PER_DEGREE * Math.cos(toRadians(lat))
  const metres = outline.map(
    (corner): Point => [(corner[0] - lat) * METRES_PER_DEGREE, (corner[1] - lon) * eastward],
  )
  return metres.some((corner, index) => distanceToEdge(corner, metres.at(index - 1)!) <= radius)
}

/** From the origin to the nearest point of the line between two corners. */
function distanceToEdge([x, y]: Point, [x2, y2]: Point): number {
  const [dx, dy] = [x2 - x, y2 - y]
  const along = -(x * dx + y * dy) / (dx * dx + dy * dy || 1)
  const share = Math.min(1, Math.max(0, along))
  return Math.hypot(x + share * dx, y + share * dy)
}
