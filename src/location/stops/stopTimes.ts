// A stop's times tell whether the driver hasn't begun it, is on his way, has arrived, or has left.
import type { RouteItem } from '../../records/route/jobList.ts'

/** The items of one route day, in order. Whoever changes a stop gets a new list; the others stay the same objects. */
export type Route = readonly RouteItem[]

/** The driver can still arrive there. Nobody leaves before. */
export const stopReady = ({ ItemArrive }: RouteItem) => !ItemArrive
/** The driver hasn't set out to the stop yet. Nobody arrives before. */
export const stopActive = ({ ItemStart }: RouteItem) => !ItemStart
export const isArrived = ({ ItemArrive, ItemDepart }: RouteItem) => ItemArrive > 0 && !ItemDepart
export const stopComplete = ({ ItemDepart }: RouteItem) => ItemDepart > 0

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
