import { getRoutingMode } from '../../config/facts/appFacts.ts'
import { record } from '../../core/record.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

/** The stop of today's list that is unfolded, by an id that outlives a new list from the server; -1 without one. */
const list = record(() => ({ openItem: -1 }))

const idOf = ({ RouteDetailID, ScheduleID }: RouteItem) => (getRoutingMode() ? RouteDetailID : ScheduleID)

export const isExpanded = (item: RouteItem) => idOf(item) === list.openItem

/** Unfolds the stop and folds the others; one that is open closes. */
export function expandItemClick(item: RouteItem): void {
  if (!vehicleInMotion()) list.openItem = isExpanded(item) ? -1 : idOf(item)
}
