import { todayMidnight } from '../../core/time/clock.ts'
import { getTodayList, jobList } from '../../records/route/jobList.ts'

/** The route day before the shown one, or the one behind it; undefined at the end of the list. */
export function neighbourOf(step: -1 | 1): number | undefined {
  const shown = getTodayList()?.routeDay
  const place = jobList.daylist.findIndex(({ routeDay }) => routeDay === shown)
  return jobList.daylist[place + step]?.routeDay
}

const show = (day: number | undefined) => {
  if (day !== undefined) jobList.shownRouteDay = day
}

export const setPrevDate = () => show(neighbourOf(-1))
export const setNextDate = () => show(neighbourOf(1))
export const goToTodayRoute = () => show(todayMidnight())
export const routeIsToday = () => (getTodayList()?.routeDay ?? todayMidnight()) === todayMidnight()
