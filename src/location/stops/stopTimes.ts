// The four times of a stop tell how the driver stands to it: not begun, in travel, arrived or complete.
import type { RouteItem } from '../../records/route/jobList.ts'

/** The items of one route day, in order. Whoever changes a stop gets a new list; the others stay the same objects. */
export type Route = readonly RouteItem[]

export const stopActive = ({ ItemStart, ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  !ItemStart && !ItemArrive && !ItemDepart && !ItemEnd

/** The driver can still arrive there. */
export const stopReady = ({ ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  !ItemArrive && !ItemDepart && !ItemEnd

const isInTravel = (stop: RouteItem) => stop.ItemStart > 0 && stopReady(stop)

/** The driver is there. */
export const isArrived = ({ ItemStart, ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  ItemStart > 0 && ItemArrive > 0 && !ItemDepart && !ItemEnd

/** A place where the driver is, or can still arrive. */
export const isOpen = ({ JobID, ItemDepart, ItemEnd }: RouteItem) => JobID !== 0 && !ItemDepart && !ItemEnd

/** At a place: the first and the last item of a day are none. */
export const isAtStop = (route: Route) => route.some((stop) => stop.JobID !== 0 && isArrived(stop))

/** He was there at midnight, and may have left since. */
export const stoodAt = (midnight: number, { JobID, ItemArrive, ItemDepart }: RouteItem) =>
  JobID !== 0 && ItemArrive > 0 && (!ItemDepart || ItemDepart >= midnight)

export const stopComplete = ({ ItemStart, ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  ItemStart > 0 && ItemArrive > 0 && ItemDepart > 0 && ItemEnd > 0

// -1 where there is none.
export const findArrival = (route: Route) => route.findIndex(isArrived)
export const findTravel = (route: Route) => route.findIndex(isInTravel)

/** All of them: there should be one at most. */
export const countTravel = (route: Route) => [...route.keys()].filter((index) => isInTravel(route[index]))

const isBetween = (route: Route, index: number) => index > 0 && index < route.length - 1

/** But for the last item. */
export const areAllStopsComplete = (route: Route) => route.slice(0, -1).every(stopComplete)
/** But for the first and the last one. */
export const areAnyStopsComplete = (route: Route) =>
  route.some((stop, index) => isBetween(route, index) && stopComplete(stop))

export const withStop = (route: Route, index: number, changes: Partial<RouteItem>): Route =>
  route.with(index, { ...route[index], ...changes })

/** The times of a stop to which nobody has set out. */
export const NOT_BEGUN = {
  ItemStart: 0,
  ItemArrive: 0,
  ItemDepart: 0,
  ItemEnd: 0,
  ArriveLAT: null,
  ArriveLONG: null,
}

export const clearTravel = (route: Route, index: number) => withStop(route, index, NOT_BEGUN)

type Position = { lat: number; lon: number }

/** The driver is on his way there. He was on his way since before, if it was to another stop until now. */
export function setItemStart(route: Route, index: number, time: number): Route {
  const travelled = findTravel(route)
  if (travelled < 0) return withStop(route, index, { ItemStart: time })
  const { ItemStart } = route[travelled]
  return withStop(clearTravel(route, travelled), index, { ItemStart })
}

export const setItemArrive = (route: Route, index: number, time: number, place?: Position) =>
  withStop(route, index, {
    ItemArrive: time,
    ArriveLAT: place?.lat ?? null,
    ArriveLONG: place?.lon ?? null,
  })

export const setItemDepart = (route: Route, index: number, time: number) =>
  withStop(route, index, { ItemDepart: time, ItemEnd: time })

/** The next stop that nobody has begun. The same list when there is none. */
export function startNextActiveStop(route: Route, time: number, after = 0): Route {
  const next = route.findIndex((stop, index) => index > after && stopActive(stop))
  return next < 0 ? route : setItemStart(route, next, time)
}

/**
 * He says himself that he is there. That counts, wherever the truck is, and he has left the stop before. Without a `place`,
 * it is where the truck is seen next.
 */
export function sayArrival(route: Route, index: number, at: number, place?: Position): Route {
  const here = findArrival(route)
  const left = here >= 0 && here !== index ? setItemDepart(route, here, at) : route
  const started = left[index].ItemStart ? left : setItemStart(left, index, at)
  return withStop(setItemArrive(started, index, at, place), index, { ItemDepart: 0, ItemEnd: 0 })
}

/** He says himself that he is gone. */
export const sayDeparture = (route: Route, index: number, at: number): Route =>
  startNextActiveStop(setItemDepart(route, index, at), at, index)
