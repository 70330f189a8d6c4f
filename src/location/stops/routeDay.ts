import { toRaw } from 'vue'
import { build } from '../../core/build.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { jobList, type RouteItem } from '../../records/route/jobList.ts'
import { isOpen, type Route, stoodAt } from './stopTimes.ts'

// Every list of the app holds the same items: a stop that changes here has changed everywhere.

const itemsOf = (day: number): RouteItem[] => jobList.joblistAll.filter(({ routeDay }) => routeDay === day)

/** The stops of a log day as they are now. Nothing watches who reads them: a replay asks thousands of times. */
export const routeOf = (day: number): Route => itemsOf(day).map(toRaw)

/** Yesterday's stop where the driver was when this day began. */
export const nightStop = (day: number): RouteItem | undefined =>
  routeOf(dayDelta(day, -1)).findLast((stop) => stoodAt(day, stop))

/** Of the stops of the day before, those that he still has to leave, or to reach. */
export function lateStops(day: number): RouteItem[] {
  // A farm that is on this day's route, too, is reached there: its exemption counts from it.
  const farms = build.agriculture ? itemsOf(day) : []
  const isAhead = ({ routeDay, JobID }: RouteItem) =>
    routeDay === jobList.unfinishedDay && !farms.some((farm) => farm.JobID === JobID)
  return itemsOf(dayDelta(day, -1)).filter((stop) => isOpen(stop) && (stop.ItemArrive > 0 || isAhead(stop)))
}

/** A copy of the day's stops, for who takes longer over them. */
export const copyOfRoute = (day: number): Route => routeOf(day).map((stop) => ({ ...stop }))

export function isStillSo(day: number, copy: Route): boolean {
  const route = routeOf(day)
  return route.length === copy.length && !route.some((stop, index) => isOther(stop, copy[index]))
}

/** Gives the day's stops what was worked out for them. False when that is what they had. */
export function changeRoute(day: number, route: Route): boolean {
  let isNews = false
  for (const [index, item] of itemsOf(day).entries()) {
    if (!isOther(toRaw(item), route[index])) continue
    Object.assign(item, route[index])
    isNews = true
  }
  return isNews
}

const isOther = (known: RouteItem, found: RouteItem) =>
  known !== found && Object.entries(found).some(([name, value]) => known[name as keyof RouteItem] !== value)
