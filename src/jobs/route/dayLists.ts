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
 * The only writer of the route days. Call it with the new list when a stop was added or removed. It puts the items in order, fills
 * missing days, gives the stops their times and makes the list of days for the home page.
 */
export function setRouteDays(items: RouteItem[] = jobList.joblistAll): void {
  // A stop may have been put off to another day.
  const dated = items.map((item) =>
    Object.assign(toRaw(item), { routeDay: setToMidnightTz(item.ScheduleDate) }),
  )
  jobList.joblistAll = withoutGaps(build.server40 ? byTime(dated) : dated)
  setVisits(knownVisits())
  const today = todayMidnight()
  const days = build.server40
    ? groupDays(jobList.joblistAll, today)
    : groupPresentRoute(jobList.joblistAll, today, getRoutingMode())
  jobList.daylist = withLateStops(days, leftOver())
  void storeJobState()
}
