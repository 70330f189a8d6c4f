// Where a position lies among the stops of a route day.
import { distance, isInPolygon, isRadiusInPolygon } from '../../core/geometry.ts'
import { RADIUS_STOP, type RouteItem } from '../../records/route/jobList.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { type Route, stopReady } from './stopTimes.ts'

export type Place = { lat: number; lon: number }

/** Metres beyond the accuracy of a position that must lie outside of a geofence, too, when the truck has left it. */
const CLEARANCE = 25

/** Statute miles. */
export const milesApart = (one: Place, other: Place) => distance(one.lat, one.lon, other.lat, other.lon, 'M')
const milesTo = ({ JobLat: lat, JobLon: lon }: RouteItem, place: Place) => milesApart({ lat, lon }, place)
export const milesBetween = (one: RouteItem, other: RouteItem) =>
  milesTo(one, { lat: other.JobLat, lon: other.JobLon })

const liesWithin = ({ Polygon }: RouteItem, { lat, lon }: Place) =>
  Polygon.length > 0 && isInPolygon(lat, lon, Polygon)

/** The first stop whose geofence holds the position and where the driver can still arrive. */
export const FindLocationInPolygon = (route: Route, place: Place, jobFilter = -1) =>
  route.find((stop) => stopReady(stop) && stop.JobID !== jobFilter && liesWithin(stop, place))

/** Within its geofence, or so near that no other stop is meant. */
export function isInRange(route: Route, stop: RouteItem, place: Place, rules: StopRules): boolean {
  if (liesWithin(stop, place)) return true
  const miles = milesTo(stop, place)
  if (miles >= rules.MAXIMUM_ARRIVAL_DISTANCE) return false
  return miles < arrivalRadius(route, stop, rules) && !FindLocationInPolygon(route, place)
}

/** Statute miles. */
export const DOOR = 0.15

/** A source counts from a mile off when it is the next one. Whoever stands at another one's door has passed that one over. */
export const isAtDoor = (stop: RouteItem, place: Place) => milesTo(stop, place) < DOOR

/** Two customers next door share the ground between them. */
function arrivalRadius(
  route: Route,
  stop: RouteItem,
  { MAXIMUM_ARRIVAL_DISTANCE: usual }: StopRules,
): number {
  if (stop.JobLocationBased !== RADIUS_STOP || stop.Polygon.length > 0) return usual
  const neighbours = route.filter((other) => stopReady(other) && other.JobID !== stop.JobID)
  const nearest = Math.min(...neighbours.map((other) => milesBetween(stop, other)))
  return nearest < 2 * usual ? nearest / 2 : usual
}

/** Whether the truck is on its way out of the place where it stood, at this stop or at none. */
export function isDeparting(
  stood: Place,
  stop: RouteItem | undefined,
  sample: Sample,
  rules: StopRules,
): boolean {
  if (stop && stop.Polygon.length > 0) {
    if (isRadiusInPolygon(sample.lat, sample.lon, sample.accuracy + CLEARANCE, stop.Polygon)) return false
    // Who waits at the gate is outside all the time, and hasn't left yet.
    if (liesWithin(stop, stood)) return true
  }
  const miles = milesApart(stood, sample)
  return (
    miles > rules.DISTANCE_FOR_DEPARTING2 ||
    (miles > rules.DISTANCE_FOR_DEPARTING && sample.speed > DRIVING_AWAY)
  )
}

/** Metres a second. */
export const DRIVING_AWAY = 6.7
