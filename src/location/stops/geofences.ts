// Where a position lies among the stops of a route day.
import { distance, isInPolygon, isRadiusInPolygon } from '../../core/geometry.ts'
import { RADIUS_STOP, type RouteItem } from '../../records/route/jobList.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { type Route, stopReady } from './stopTimes.ts'

export type Place = { lat: number; lon: number }

/** Metres. The truck has left a geofence when it is outside by more than this and the position's accuracy. */
const CLEARANCE = 25

/** Statute miles. */
export const milesApart = (one: Place, other: Place) => distance(one.lat, one.lon, other.lat, other.lon, 'M')
const milesTo = ({ JobLat: lat, JobLon: lon }: RouteItem, place: Place) => milesApart({ lat, lon }, place)
export const milesBetween = (one: RouteItem, other: RouteItem) =>
  milesTo(one, { lat: other.JobLat, lon: other.JobLon })

const liesWithin = ({ Polygon }: RouteItem, { lat, lon }: Place) =>
  Polygon.length > 0 && isInPolygon(lat, lon, Polygon)

/** The first stop whose geofence holds the position and where the driver can still arrive, but for the one with id `jobFilter`. */
export const fencedStopAt = (route: Route, place: Place, jobFilter = -1) =>
  route.find((stop) => stopReady(stop) && stop.JobID !== jobFilter && liesWithin(stop, place))

/** Whether a truck at `place` is at the stop: in its geofence, or within its arrival radius and in no other stop's geofence. */
export function isInRange(route: Route, stop: RouteItem, place: Place, rules: StopRules): boolean {
  if (liesWithin(stop, place)) return true
  const miles = milesTo(stop, place)
  if (miles >= rules.MAXIMUM_ARRIVAL_DISTANCE) return false
  return miles < arrivalRadius(route, stop, rules) && !fencedStopAt(route, place)
}

/** Statute miles. */
export const DOOR = 0.15

/**
 * Whether `place` is at the stop's listed door. A farm fleet's driver arrives at his next farm from a mile off, but at a later
 * one only at its door.
 */
export const isAtDoor = (stop: RouteItem, place: Place) => milesTo(stop, place) < DOOR

/** Statute miles. Two customers 0.2 miles apart have a radius of 0.1 each, so that a halt belongs to the nearer one. */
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

/** Whether the truck is leaving the place where it `stood`, at this stop or at none. */
export function isDeparting(
  stood: Place,
  stop: RouteItem | undefined,
  sample: Sample,
  rules: StopRules,
): boolean {
  if (stop && stop.Polygon.length > 0) {
    if (isRadiusInPolygon(sample.lat, sample.lon, sample.accuracy + CLEARANCE, stop.Polygon)) return false
    // A truck that waits at the gate is outside all the time: there, the distance tells whether it has left.
    if (liesWithin(stop, stood)) return true
  }
  const miles = milesApart(stood, sample)
  return (
    miles > rules.DISTANCE_FOR_DEPARTING2 ||
    (miles > rules.DISTANCE_FOR_DEPARTING && sample.speed > DRIVING_AWAY)
  )
}

/** Metres a second, 15 mph: faster than anybody moves about a customer's ground. */
export const DRIVING_AWAY = 6.7
