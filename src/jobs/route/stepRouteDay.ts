import { todayMidnight } from '../../core/time/clock.ts'
import { getTodayList, jobList } from '../../records/route/jobList.ts'

/** The route day before or after the one that the home page lists. Undefined at the end of the list. */
export function neighbourOf(step: -1 | 1): number | undefined {
  const shown = getTodayList()?.routeDay
  const place = jobList.daylist.findIndex(({ routeDay }) => routeDay === shown)
  return jobList.daylist[place + step]?.routeDay
}

function show(day: number | undefined): void {
  if (day !== undefined) jobList.shownRouteDay = day === todayMidnight() ? 0 : day
}

export const showDayBefore = () => show(neighbourOf(-1))
export const showDayAfter = () => show(neighbourOf(1))
export const goToTodayRoute = () => show(todayMidnight())
export const routeIsToday = () => jobList.shownRouteDay === 0
