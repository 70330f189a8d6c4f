// How far the driver is with a stop: the four times of a stop tell it, and nothing else does.
import { END_OF_ROUTE, type RouteItem, START_OF_ROUTE } from './jobList.ts'
import { routeData } from './routeData.ts'

export const isStartItem = ({ JobName }: RouteItem) => JobName === START_OF_ROUTE
export const isEndItem = ({ JobName }: RouteItem) => JobName === END_OF_ROUTE

const isLeft = ({ ItemDepart, ItemEnd }: RouteItem) => ItemDepart > 0 || ItemEnd > 0

/** Waits for the driver, who may be on his way to it. */
export const stopReady = (item: RouteItem) => item.ItemArrive === 0 && !isLeft(item)
export const stopActive = (item: RouteItem) => item.ItemStart === 0 && stopReady(item)
/** The driver is on his way to it. */
export const stopStarted = (item: RouteItem) => item.ItemStart > 0 && stopReady(item) && !isStartItem(item)
/** The driver is at it. */
export const stopArrived = (item: RouteItem) =>
  item.ItemStart > 0 && item.ItemArrive > 0 && !isLeft(item) && !isStartItem(item)
export const stopDeparted = ({ ItemDepart }: RouteItem) => ItemDepart > 0

/** Of one route day. */
export const RouteStarted = ([start]: RouteItem[]) =>
  routeData.RouteID !== 0 && start !== undefined && start.ItemStart > 0 && start.ItemArrive > 0
export const isRouteDone = (route: RouteItem[]) => routeData.RouteID !== 0 && (route.at(-1)?.ItemEnd ?? 0) > 0
