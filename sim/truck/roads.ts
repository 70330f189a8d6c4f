import { metersBetween } from '../../src/platform/tracker/metersBetween.ts'

/** A place on the road, by the town that it passes. */
type Waypoint = [town: string, lat: number, lon: number]

/** Each road leads past the doors of the carrier's stops. Between two waypoints it is straight. */
export const ROADS = {
  'Joplin to Saint Louis': [
    ['Joplin, MO', 37.0655, -94.542],
    ['Joplin, MO', 37.0405, -94.478],
    ['Duenweg, MO', 37.0455, -94.4],
    ['Sarcoxie, MO', 37.0765, -94.123],
    ['Mount Vernon, MO', 37.099, -93.815],
    ['Halltown, MO', 37.193, -93.628],
    ['Springfield, MO', 37.252, -93.311],
    ['Springfield, MO', 37.2366, -93.2217],
    ['Strafford, MO', 37.272, -93.118],
    ['Marshfield, MO', 37.345, -92.918],
    ['Conway, MO', 37.507, -92.821],
    ['Phillipsburg, MO', 37.554, -92.783],
    ['Lebanon, MO', 37.682, -92.653],
    ['Richland, MO', 37.811, -92.411],
    ['Waynesville, MO', 37.827, -92.228],
    ['Jerome, MO', 37.919, -91.98],
    ['Doolittle, MO', 37.942, -91.882],
    ['Rolla, MO', 37.964, -91.764],
    ['Rolla, MO', 37.943, -91.761],
    ['Saint James, MO', 38.006, -91.613],
    ['Cuba, MO', 38.074, -91.403],
    ['Bourbon, MO', 38.157, -91.244],
    ['Sullivan, MO', 38.214, -91.163],
    ['Saint Clair, MO', 38.352, -90.983],
    ['Gray Summit, MO', 38.493, -90.82],
    ['Pacific, MO', 38.486, -90.742],
    ['Eureka, MO', 38.502, -90.626],
    ['Fenton, MO', 38.548, -90.445],
    ['Saint Louis, MO', 38.617, -90.2],
    ['Saint Louis, MO', 38.696, -90.226],
    ['Saint Louis, MO', 38.709, -90.215],
  ],
  'Toledo to London, over the border': [
    ['Toledo, OH', 41.66, -83.543],
    ['Erie, MI', 41.768, -83.49],
    ['Monroe, MI', 41.93, -83.37],
    ['Newport, MI', 42.003, -83.306],
    ['Rockwood, MI', 42.076, -83.24],
    ['Woodhaven, MI', 42.138, -83.236],
    ['Southgate, MI', 42.206, -83.22],
    ['Detroit, MI', 42.321, -83.078],
    ['Windsor, ON', 42.306, -83.07],
    ['Windsor, ON', 42.24, -82.993],
    ['Tilbury, ON', 42.26, -82.433],
    ['Chatham, ON', 42.376, -82.15],
    ['Ridgetown, ON', 42.48, -81.9],
    ['West Lorne, ON', 42.606, -81.608],
    ['Dutton, ON', 42.664, -81.502],
    ['London, ON', 42.887, -81.298],
    ['London, ON', 42.9385, -81.229],
    ['London, ON', 42.927, -81.215],
  ],
} satisfies Record<string, Waypoint[]>

export type RoadName = keyof typeof ROADS
export const ROAD_NAMES = Object.keys(ROADS) as RoadName[]

export type Spot = { town: string; lat: number; lon: number; headingDegrees: number }
export type Road = {
  lengthKm: number
  at(km: number): Spot
  /** Where the road passes this waypoint. */
  kmOf(lat: number, lon: number): number
}

export const road = (name: RoadName) => roadThrough(ROADS[name])

export function roadThrough(waypoints: Waypoint[]): Road {
  const legs: { from: Waypoint; to: Waypoint; startKm: number; km: number }[] = []
  let lengthKm = 0
  for (const [index, to] of waypoints.slice(1).entries()) {
    const from = waypoints[index]
    const km = metersBetween(point(from), point(to)) / 1000
    legs.push({ from, to, startKm: lengthKm, km })
    lengthKm += km
  }
  return {
    lengthKm,
    kmOf: (lat, lon) => legs.find(({ from }) => from[1] === lat && from[2] === lon)?.startKm ?? lengthKm,
    at(km) {
      const { from, to, startKm, km: length } = legs.findLast((leg) => leg.startKm <= km) ?? legs[0]
      const share = (km - startKm) / length
      const [a, b] = [point(from), point(to)]
      return {
        town: share < 0.5 ? from[0] : to[0],
        lat: a.lat + (b.lat - a.lat) * share,
        lon: a.lon + (b.lon - a.lon) * share,
        headingDegrees: heading(a, b),
      }
    },
  }
}

const point = ([, lat, lon]: Waypoint) => ({ lat, lon })

function heading(from: { lat: number; lon: number }, to: { lat: number; lon: number }): number {
  const east = (to.lon - from.lon) * Math.cos((from.lat * Math.PI) / 180)
  return ((Math.atan2(east, to.lat - from.lat) * 180) / Math.PI + 360) % 360
}
