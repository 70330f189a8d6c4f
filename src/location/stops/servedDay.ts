import type { RouteItem, Visit } from '../../records/route/jobList.ts'
import { HERE, isDoorAt, milesTo } from './geofences.ts'
import type { StopRules } from './stopRules.ts'
import type { Route } from './stopTimes.ts'
import type { Visits } from './visits.ts'

/** Whether he has stood at the stop's door, on its day or later, and left `before` that time. */
export const hasLeft = (stop: RouteItem, before: number, visits: Visits, stops: Route) =>
  visits.some(
    (one) =>
      stop.routeDay <= Math.min(one.routeDay, one.left) && one.left <= before && isDoorAt(stops, stop, one),
  )

/**
 * On which day's route the stop stands that he serves at this halt. What he has to do there on the day's route comes first. Then he comes for the
 * stop that is due nearest to that time, if he knew of it: he may have slept there before he serves today's. What he has done on an earlier day is
 * over.
 */
export function servedDay(
  { routeDay: workDay, place, came, lat, lon }: Visit,
  visits: Visits,
  { stops }: StopRules,
): number {
  const here = { lat, lon }
  const isDone = (stop: RouteItem) => hasLeft(stop, came, visits, stops)
  if (stops.some((stop) => stop.routeDay === workDay && milesTo(stop, here) < HERE && !isDone(stop)))
    return workDay
  const off = ({ ScheduleDate }: RouteItem) => Math.abs(came - ScheduleDate)
  const [meant] = stops
    .filter((stop) => isDoorAt(stops, stop, here))
    .filter((stop) =>
      stop.routeDay > workDay ? stop.JobID === place : stop.routeDay === workDay || !isDone(stop),
    )
    .toSorted((one, other) => off(one) - off(other))
  return Math.max(workDay, meant?.routeDay ?? 0)
}
