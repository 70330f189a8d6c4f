import { markRaw, reactive, toRaw } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { jobList, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { stopRules } from './stopRules.ts'
import { isArrived, type Route, stopComplete } from './stopTimes.ts'
import { timesFrom } from './timesFrom.ts'
import { hear, type Visits } from './visits.ts'

// All lists of the app hold the same stop objects. A stop that changes here has changed everywhere.

/** The stops of a log day as they are now. The raw objects: each position reads them, and a reactive proxy would slow that down. */
export const routeOf = (day: number): Route =>
  toRaw(jobList.joblistAll)
    .map(toRaw)
    .filter(({ routeDay }) => routeDay === day)

/** The stops of the day before that the driver still has to leave or, while he works on that day, to reach. */
export const leftOver = (day: number) =>
  routeOf(dayDelta(day, -1)).filter(
    (stop) =>
      stop.JobID !== 0 && !stopComplete(stop) && (isArrived(stop) || stop.routeDay === jobList.unfinishedDay),
  )

export const knownVisits = (): Visits => toRaw(jobList.visits)

/**
 * Stores the new list of visits, and gives the stops their times from it: those of yesterday and later, and of the older `days`
 * that are named. False if no stop's times have changed.
 */
export function setVisits(visits: Visits, ...days: number[]): boolean {
  const yesterday = dayDelta(todayMidnight(), -1)
  const held = toRaw(jobList.joblistAll).map(({ routeDay }) => routeDay)
  // Older days keep their times until they are replayed.
  const asked = [...new Set(held)].filter((day) => day >= yesterday || days.includes(day))
  jobList.visits = markRaw(visits as Visit[])
  const now = Date.now()
  return asked
    .map((day) => changeRoute(day, timesFrom(routeOf(day), visits, now, stopRules(day))))
    .some(Boolean)
}

/** Takes over the times of these stops, of which the carrier knows more than the phone. False if no time has changed. */
export const hearOf = (stops: RouteItem[]): boolean =>
  stops.some(({ ItemArrive }) => ItemArrive > 0) && setVisits(hear(knownVisits(), stops))

/** Writes what was worked out for the day's stops into them. False if nothing has changed. */
export function changeRoute(day: number, route: Route): boolean {
  let isNews = false
  for (const [index, item] of routeOf(day).entries()) {
    if (item === route[index] || JSON.stringify(item) === JSON.stringify(route[index])) continue
    const { ItemArrive, ItemDepart } = route[index]
    if (ItemArrive && !item.ItemArrive)
      deviceLog(`setItemArrive: ${index} = ${formatDate(ItemArrive, 'YYYY-MM-DD HH:mm:ss')}`)
    if (ItemDepart && !item.ItemDepart)
      deviceLog(`setItemDepart: ${index} = ${formatDate(ItemDepart, 'YYYY-MM-DD HH:mm:ss')}`)
    Object.assign(reactive(item), route[index])
    isNews = true
  }
  return isNews
}
