import { dateDiffInDays, dayDelta } from '../../core/time/clock.ts'
import { END_OF_ROUTE, type RouteItem, START_OF_ROUTE } from '../../records/route/jobList.ts'
import { emptyRouteDay } from './routeItem.ts'

const HOURS: [number, number] = [6, 18]

/** A stop with a mistaken year must not bring thousands of days. */
const LONGEST_GAP = 183

const rankOf = ({ JobName }: RouteItem) => (JobName === START_OF_ROUTE ? 0 : JobName === END_OF_ROUTE ? 2 : 1)

/** By day; within a day from its start over the stops, as they are due, to its end. */
export const byTime = (items: RouteItem[]): RouteItem[] =>
  items.toSorted(
    (one, other) =>
      one.routeDay - other.routeDay || rankOf(one) - rankOf(other) || one.ScheduleDate - other.ScheduleDate,
  )

/** A day between two route days that has no item gets its start and its end. */
export function withoutGaps(items: RouteItem[]): RouteItem[] {
  const known = new Set(items.map(({ routeDay }) => routeDay))
  return items.flatMap((item, index) => {
    const before = items[index - 1]?.routeDay ?? item.routeDay
    const days = dateDiffInDays(before, item.routeDay)
    if (days < 2 || days > LONGEST_GAP) return [item]
    const between = Array.from({ length: days - 1 }, (_, after) => dayDelta(before, after + 1))
    return [...between.filter((day) => !known.has(day)).flatMap((day) => emptyRouteDay(day, HOURS)), item]
  })
}
