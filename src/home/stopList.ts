import { configNumber } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { vehicleInMotion } from '../engine/motionGate.ts'
import type { RouteItem } from '../records/jobList.ts'

/** The stop of today's list that is unfolded, by an id that outlives a new list from the server; -1 without one. */
const list = record(() => ({ openItem: -1 }))

/** The app modes in which a day is a route: the routing mode itself, and the ELD mode. */
const WITH_ROUTES = [1, 3]

const idOf = ({ RouteDetailID, ScheduleID }: RouteItem) =>
  WITH_ROUTES.includes(configNumber('APP_MODE')) ? RouteDetailID : ScheduleID

export const isExpanded = (item: RouteItem) => idOf(item) === list.openItem

/** Unfolds the stop and folds the others; one that is open closes. */
export function expandItemClick(item: RouteItem): void {
  if (!vehicleInMotion()) list.openItem = isExpanded(item) ? -1 : idOf(item)
}
