import { record } from '../../core/record.ts'
import { elapsedText } from '../../core/screen/elapsed.ts'
import { beginText, timeOfDay } from '../../core/time/dateTexts.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { routeIsToday } from '../../jobs/route/stepRouteDay.ts'
import { setArrival, setDepart, setTravel, undo } from '../../jobs/times/stopReports.ts'
import { knownVisits } from '../../location/stops/routeDay.ts'
import { isArrived, stopActive, stopReady } from '../../location/stops/stopTimes.ts'
import { takeBack } from '../../location/stops/visits.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

/** The stop of today's list that is unfolded, by an id that outlives a new list from the server; -1 without one. */
const list = record(() => ({ openItem: -1 }))

/** What the driver has added himself has no schedule. */
const idOf = ({ RouteDetailID, ScheduleID }: RouteItem) => RouteDetailID || ScheduleID

export const isExpanded = (item: RouteItem) => idOf(item) === list.openItem

/** Unfolds the stop and folds the others; one that is open closes. */
export function expandItemClick(item: RouteItem): void {
  if (!mustWait()) list.openItem = isExpanded(item) ? -1 : idOf(item)
}

/** What the driver can say of a stop, the likeliest first, and that he has said the last wrongly. */
export function reportsOf(stop: RouteItem): { name: string; act: () => unknown }[] {
  const { RouteDetailID: id } = stop
  const isSaid = takeBack(knownVisits(), stop) !== knownVisits()
  return [
    isArrived(stop) && { name: 'home.depart', act: () => setDepart(id) },
    stopReady(stop) && { name: 'home.arrive', act: () => setArrival(id) },
    stopActive(stop) && { name: 'home.travel', act: () => setTravel(id) },
    isSaid && { name: 'home.undo', act: () => undo(id) },
  ].filter((report) => report !== false)
}

/** Under today's stops may stand one of yesterday's that he hasn't left. */
const timeIn = (time: number) => (routeIsToday() ? beginText(time, Date.now()) : timeOfDay(time))

export function timesOf({ ItemArrive, ItemDepart, ScheduleDate }: RouteItem): string {
  if (!ItemArrive) return timeIn(ScheduleDate)
  const arrival = timeIn(ItemArrive)
  return ItemDepart ? `${arrival} · ${elapsedText(ItemArrive, ItemDepart)}` : arrival
}
