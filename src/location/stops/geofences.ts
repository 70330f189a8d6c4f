// How far places lie from each other, and from the stops of a route.
import { distance, isInPolygon } from '../../core/geometry.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

export type Place = { lat: number; lon: number }

/** Statute miles. */
export const milesApart = (one: Place, other: Place) => distance(one.lat, one.lon, other.lat, other.lon, 'M')

/** Statute miles; 0 anywhere in the stop's geofence. */
export const milesTo = ({ JobLat, JobLon, Polygon }: RouteItem, place: Place) =>
  isInPolygon(place.lat, place.lon, Polygon) ? 0 : milesApart({ lat: JobLat, lon: JobLon }, place)

export const milesBetween = (one: RouteItem, { JobLat, JobLon }: RouteItem) =>
  milesApart({ lat: one.JobLat, lon: one.JobLon }, { lat: JobLat, lon: JobLon })

/** The stop with the nearest door, if that is less than so many miles away. */
export const nearestStop = (stops: readonly RouteItem[], place: Place, miles: number) =>
  stops
    .filter((stop) => milesTo(stop, place) < miles)
    .toSorted((one, other) => milesTo(one, place) - milesTo(other, place))
    .at(0)

/** In a statute mile. */
export const METERS = 1609

/** Statute miles. */
const DOOR = 0.15

export const isAtDoor = (stop: RouteItem, place: Place) => milesTo(stop, place) < DOOR

/** Miles, 105 m. Who stands again so near hasn't moved on. */
export const HERE = 0.065

/** Metres. Who stands farther off has moved to another dock. */
export const DOCK = 25
