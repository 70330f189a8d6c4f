import { markRaw, reactive, toRaw } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { jobList, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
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

/**
 * The items of past days whose times may still change: since yesterday, or the day of a stop that he has left only today, or not yet. `daysMore`: a
 * day's times also need the plan of the day before. He may have brought a load early.
 */
export function pastStops(daysMore = 0): RouteItem[] {
  const [from, today] = [twoWeeksAgo(), todayMidnight()]
  const past = toRaw(jobList.joblistAll)
    .map(toRaw)
    .filter(({ routeDay }) => from <= routeDay && routeDay < today)
  const open = past.filter(
    ({ ItemArrive, ItemDepart }) => ItemArrive > 0 && (!ItemDepart || ItemDepart >= today),
  )
  const since = dayDelta(Math.min(dayDelta(today, -1), ...open.map(({ routeDay }) => routeDay)), -daysMore)
  return past.filter(({ routeDay }) => routeDay >= since)
}

/** `pastStops`, and those of his last day of work: on Monday, the phone may not know yet where he was sent on Friday, nor the carrier when he left. */
export function unsettledStops(): RouteItem[] {
  const lastDay = Math.max(
    ...knownVisits().map(({ routeDay }) => (routeDay < todayMidnight() ? routeDay : 0)),
  )
  return [...new Set([...routeOf(lastDay), ...pastStops()])]
}

/**
 * Those of `pastStops` that he still has to leave or to reach. Who works on today's route has nothing to reach any more where the office
 * sends him again today.
 */
export function leftOver(): RouteItem[] {
  const again = jobList.unfinishedDay ? [] : routeOf(todayMidnight()).map(({ JobID }) => JobID)
  return pastStops().filter(
    (stop) => stop.JobID !== 0 && !stopComplete(stop) && (isArrived(stop) || !again.includes(stop.JobID)),
  )
}

export const knownVisits = (): Visits => toRaw(jobList.visits)

/**
 * Stores the new list of visits, and gives the stops their times from it. Older days keep theirs until they are replayed: name them in
 * `days`. The first one keeps them for good, as its halts may be those of the day before. False if no stop's times have changed.
 */
export function setVisits(visits: Visits, ...days: number[]): boolean {
  const since = Math.min(todayMidnight(), ...unsettledStops().map(({ routeDay }) => routeDay))
  const held = [...new Set(toRaw(jobList.joblistAll).map(({ routeDay }) => routeDay))]
  jobList.visits = markRaw(visits as Visit[])
  const named = held.filter((day, place) => place > 0 && day < since && days.includes(day))
  return [held.filter((day) => day >= since), ...named.map((day) => [day])].map(timeDays(held)).some(Boolean)
}

/** A halt may be that of the day before or after. */
const timeDays = (held: number[]) => (days: number[]) => {
  const around = held.slice(Math.max(0, held.indexOf(days[0]) - 1), held.indexOf(days.at(-1)!) + 2)
  const route = timesFrom(around.flatMap(routeOf), knownVisits(), Date.now(), stopRules(todayMidnight()))
  return days
    .map((day) =>
      changeRoute(
        day,
        route.filter(({ routeDay }) => routeDay === day),
      ),
    )
    .some(Boolean)
}

/** The driver has clocked out: his route of today ends here and now. */
export function endRouteDay(): void {
  const [routeDay, now] = [todayMidnight(), Date.now()]
  const { lat, lon } = lastPosition
  setVisits([...knownVisits(), { routeDay, place: 'end', by: 'driver', came: now, left: now, lat, lon }])
}

/** Takes over the times of these stops, of which the carrier knows more than the phone. False if no time has changed. */
export const hearOf = (stops: RouteItem[]): boolean =>
  stops.some(({ ItemArrive }) => ItemArrive > 0) && setVisits(hear(knownVisits(), stops))

/** Writes what was worked out for the day's stops into them. False if nothing has changed. */
export function changeRoute(day: number, route: Route): boolean {
  let isNews = false
  for (const [index, item] of routeOf(day).entries()) {
    if (JSON.stringify(item) === JSON.stringify(route[index])) continue
    for (const time of ['ItemArrive', 'ItemDepart'] as const)
      if (route[index][time] && !item[time])
        deviceLog(`set${time}: ${index} = ${formatDate(route[index][time], 'YYYY-MM-DD HH:mm:ss')}`)
    Object.assign(reactive(item), route[index])
    isNews = true
  }
  return isNews
}
