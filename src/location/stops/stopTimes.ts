// A stop's times tell whether the driver hasn't begun it, is on his way, has arrived, or has left.
import type { RouteItem } from '../../records/route/jobList.ts'

/** The items of one route day, in order. Whoever changes a stop gets a new list; the others stay the same objects. */
export type Route = readonly RouteItem[]

/** The driver can still arrive there. */
export const stopReady = ({ ItemArrive, ItemDepart }: RouteItem) => !ItemArrive && !ItemDepart
/** The driver hasn't set out to the stop yet. */
export const stopActive = (stop: RouteItem) => !stop.ItemStart && stopReady(stop)
export const isInTravel = (stop: RouteItem) => stop.ItemStart > 0 && stopReady(stop)

export const isArrived = ({ ItemArrive, ItemDepart }: RouteItem) => ItemArrive > 0 && !ItemDepart

/** A place where the driver is, or can still arrive. */
export const isOpen = ({ JobID, ItemDepart }: RouteItem) => JobID !== 0 && !ItemDepart
export const stopComplete = ({ ItemArrive, ItemDepart }: RouteItem) => ItemArrive > 0 && ItemDepart > 0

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
