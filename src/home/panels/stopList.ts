import { stopDistances } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { elapsedText } from '../../core/screen/elapsed.ts'
import { beginText, timeOfDay } from '../../core/time/dateTexts.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { routeIsToday } from '../../jobs/route/stepRouteDay.ts'
import { setArrival, setDepart, setTravel, undo } from '../../jobs/times/stopReports.ts'
import { milesTo } from '../../location/stops/geofences.ts'
import { knownVisits } from '../../location/stops/routeDay.ts'
import { isArrived, stopActive, stopReady } from '../../location/stops/stopTimes.ts'
import { takeBack } from '../../location/stops/visits.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

/** `openItem`: `idOf` the unfolded stop, which stays the same when the server sends a new list; -1 if all are folded. */
const list = record(() => ({ openItem: -1 }))

/** A stop that the driver has added himself has no `ScheduleID`. */
const idOf = ({ RouteDetailID, ScheduleID }: RouteItem) => RouteDetailID || ScheduleID

export const isExpanded = (item: RouteItem) => idOf(item) === list.openItem

/** Unfolds the stop and folds the others, or folds it if it was open. */
export function expandItemClick(item: RouteItem): void {
  if (!mustWait()) list.openItem = isExpanded(item) ? -1 : idOf(item)
}

/** The truck stands near enough to have arrived there. */
const isNear = (stop: RouteItem) => milesTo(stop, lastPosition) < stopDistances().MAXIMUM_ARRIVAL_DISTANCE

/**
 * The buttons by which the driver reports on a stop, the likeliest first. Where he is near, he can correct what the app believes. The last
 * one takes back what he has said himself, or else what the app has noticed.
 */
export function reportsOf(stop: RouteItem): { name: string; act: () => unknown }[] {
  const { RouteDetailID: id } = stop
  const known = knownVisits().length
  const left = takeBack(knownVisits(), stop, Date.now()).length
  const isHere = isNear(stop)
  const arrive = { name: 'Arrive', act: () => setArrival(id) }
  const depart = { name: 'Depart', act: () => setDepart(id) }
  return [
    !isArrived(stop) && (isHere || stopReady(stop)) && arrive,
    (isHere || isArrived(stop)) && depart,
    stopActive(stop) && { name: 'On my way', act: () => setTravel(id) },
    left !== known && { name: left < known ? 'Tapped by mistake' : 'I was not here', act: () => undo(id) },
  ].filter((report) => report !== false)
}

/** With the date if it isn't today's: a stop that the driver reached yesterday and hasn't left is listed today, too. */
const timeIn = (time: number) => (routeIsToday() ? beginText(time, Date.now()) : timeOfDay(time))

export function timesOf({ ItemArrive, ItemDepart, ScheduleDate }: RouteItem): string {
  if (!ItemArrive) return timeIn(ScheduleDate)
  const stayed = ItemDepart ? elapsedText(ItemArrive, ItemDepart) : ''
  return [timeIn(ItemArrive), stayed].filter(Boolean).join(' · ')
}
