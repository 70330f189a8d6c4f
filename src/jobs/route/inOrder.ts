import { dateDiffInDays, dayDelta } from '../../core/time/clock.ts'
import { END_OF_ROUTE, type RouteItem, START_OF_ROUTE } from '../../records/route/jobList.ts'
import { emptyRouteDay } from './routeItem.ts'

/** Of a day that the carrier left out between two others. A day that the phone makes for the driver's own stop is longer: `madeRouteDay`. */
const FIRST_AND_LAST_HOUR: [number, number] = [6, 18]

/** In days. A stop that is entered with a wrong year must not make thousands of days. */
const LONGEST_GAP = 183

const rankOf = ({ JobName }: RouteItem) => (JobName === START_OF_ROUTE ? 0 : JobName === END_OF_ROUTE ? 2 : 1)

/** By day. Within a day first its start, then the stops as they are due, then its end. */
export const byTime = (items: RouteItem[]): RouteItem[] =>
  items.toSorted(
    (one, other) =>
      one.routeDay - other.routeDay || rankOf(one) - rankOf(other) || one.ScheduleDate - other.ScheduleDate,
  )

/** Days that are missing between two route days get a start and an end. */
export function withoutGaps(items: RouteItem[]): RouteItem[] {
  const known = new Set(items.map(({ routeDay }) => routeDay))
  return items.flatMap((item, index) => {
    const before = items[index - 1]?.routeDay ?? item.routeDay
    const days = dateDiffInDays(before, item.routeDay)
    if (days < 2 || days > LONGEST_GAP) return [item]
    const between = Array.from({ length: days - 1 }, (_, after) => dayDelta(before, after + 1))
    return [
      ...between.filter((day) => !known.has(day)).flatMap((day) => emptyRouteDay(day, FIRST_AND_LAST_HOUR)),
      item,
    ]
  })
}
