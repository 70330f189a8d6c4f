import { toRaw } from 'vue'
import { getRoutingMode } from '../../config/facts/appFacts.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { knownVisits, leftOver, setVisits } from '../../location/stops/routeDay.ts'
import { jobList, type RouteItem } from '../../records/route/jobList.ts'
import { groupDays, groupPresentRoute, withLateStops } from './groupDays.ts'
import { byTime, withoutGaps } from './inOrder.ts'

/**
 * The one writer of the route days: puts `items` in order, gives days without stops their first and last item, and derives
 * the day list. Whoever adds or removes a stop hands it the new list.
 */
export function setupJobListAll(items: RouteItem[] = jobList.joblistAll): void {
  // A stop that was moved may be due on another day.
  const dated = items.map((item) =>
    Object.assign(toRaw(item), { routeDay: setToMidnightTz(item.ScheduleDate) }),
  )
  jobList.joblistAll = withoutGaps(build.server40 ? byTime(dated) : dated)
  setVisits(knownVisits())
  const today = todayMidnight()
  const days = build.server40
    ? groupDays(jobList.joblistAll, today)
    : groupPresentRoute(jobList.joblistAll, today, getRoutingMode())
  jobList.daylist = withLateStops(days, leftOver(today))
  void storeJobState()
}
