// The four times of a stop tell how the driver stands to it: not begun, in travel, arrived or complete.
import type { RouteItem } from '../../records/route/jobList.ts'

/** The items of one route day, in order. Whoever changes a stop gets a new list; the others stay the same objects. */
export type Route = readonly RouteItem[]

export const stopActive = ({ ItemStart, ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  !ItemStart && !ItemArrive && !ItemDepart && !ItemEnd

/** The driver can still arrive there. */
export const stopReady = ({ ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  !ItemArrive && !ItemDepart && !ItemEnd

/** The driver is there. */
export const isArrived = ({ ItemStart, ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  ItemStart > 0 && ItemArrive > 0 && !ItemDepart && !ItemEnd

/** A place where the driver is, or can still arrive. */
export const isOpen = ({ JobID, ItemDepart, ItemEnd }: RouteItem) => JobID !== 0 && !ItemDepart && !ItemEnd

/** He was there at midnight, and may have left since. */
export const stoodAt = (midnight: number, { JobID, ItemArrive, ItemDepart }: RouteItem) =>
  JobID !== 0 && ItemArrive > 0 && (!ItemDepart || ItemDepart >= midnight)

export const stopComplete = ({ ItemStart, ItemArrive, ItemDepart, ItemEnd }: RouteItem) =>
  ItemStart > 0 && ItemArrive > 0 && ItemDepart > 0 && ItemEnd > 0

export const isInTravel = (stop: RouteItem) => stop.ItemStart > 0 && stopReady(stop)
/** -1 where there is none. */
export const findTravel = (route: Route) => route.findIndex(isInTravel)

/** But for the last item. */
export const areAllStopsComplete = (route: Route) => route.slice(0, -1).every(stopComplete)
/** But for the first and the last one. */
export const areAnyStopsComplete = (route: Route) => route.slice(1, -1).some(stopComplete)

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
