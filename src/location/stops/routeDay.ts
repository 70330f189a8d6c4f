import { markRaw, reactive, toRaw } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { jobList, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { named } from './processRoute.ts'
import { stopRules } from './stopRules.ts'
import { isOpen, type Route, stopReady } from './stopTimes.ts'
import { timesFrom } from './timesFrom.ts'
import { hear, type Visits } from './visits.ts'

// Every list of the app holds the same items: a stop that changes here has changed everywhere.

/** The stops of a log day as they are now. Nothing watches who reads them: each position asks. */
export const routeOf = (day: number): Route =>
  toRaw(jobList.joblistAll)
    .map(toRaw)
    .filter(({ routeDay }) => routeDay === day)

/** Of the day before, the stops where he has been, and those that he still works on. */
export const workOfDayBefore = (day: number): Route =>
  routeOf(dayDelta(day, -1)).filter((stop) => !stopReady(stop) || stop.routeDay === jobList.unfinishedDay)

/** Those that he still has to leave, or to reach. */
export const leftOver = (day: number) => workOfDayBefore(day).filter(isOpen)

export const knownVisits = (): Visits => toRaw(jobList.visits)

/**
 * Takes the new list, and the older `days` that it concerns. The office may have planned a stop since, where he had been
 * without one. False when no stop has other times by it.
 */
export function setVisits(visits: Visits, ...days: number[]): boolean {
  const yesterday = dayDelta(todayMidnight(), -1)
  const held = toRaw(jobList.joblistAll).map(({ routeDay }) => routeDay)
  // The older ones stand as they are, until they are replayed.
  const asked = [...new Set(held)].filter((day) => day >= yesterday || days.includes(day))
  const known = asked.reduce((known, day) => named(known, routeOf(day), stopRules(day)), visits)
  if (known !== knownVisits()) jobList.visits = markRaw(known as Visit[])
  const now = Date.now()
  return asked
    .map((day) => changeRoute(day, timesFrom(routeOf(day), known, now, stopRules(day))))
    .some(Boolean)
}

/** The carrier knows more of these stops than the phone. */
export const hearOf = (stops: RouteItem[]): boolean =>
  stops.some(({ ItemArrive }) => ItemArrive > 0) && setVisits(hear(knownVisits(), stops))

/** Gives the day's stops what was worked out for them. False when that is what they had. */
export function changeRoute(day: number, route: Route): boolean {
  let isNews = false
  for (const [index, item] of routeOf(day).entries()) {
    if (item === route[index] || JSON.stringify(item) === JSON.stringify(route[index])) continue
    const { ItemArrive, ItemDepart } = route[index]
    if (ItemArrive && !item.ItemArrive) deviceLog(`setItemArrive: ${index} = ${formatDate(ItemArrive, 7)}`)
    if (ItemDepart && !item.ItemDepart) deviceLog(`setItemDepart: ${index} = ${formatDate(ItemDepart, 7)}`)
    Object.assign(reactive(item), route[index])
    isNews = true
  }
  return isNews
}
