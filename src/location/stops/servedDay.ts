import type { RouteItem, Visit } from '../../records/route/jobList.ts'
import { HERE, isDoorAt, milesTo } from './geofences.ts'
import type { StopRules } from './stopRules.ts'

/**
 * On which day's route the stop stands that he serves at this halt. What he has to do there on the day's route comes first, also if he seemed to
 * have served it from next door. Then he comes for the stop that is due nearest to that time, if he knew of it: he may have slept there before he
 * serves today's. What he has done on an earlier day is over. Once the phone no longer holds that day's route, the answer stays as it was.
 */
export function servedDay(
  { routeDay: workDay, place, came, left, lat, lon }: Visit,
  { stops, since }: StopRules,
): number {
  if (workDay < since) {
    const served = stops.find(
      ({ ItemArrive, ItemDepart }) => ItemArrive > 0 && ItemArrive < left && came < (ItemDepart || Infinity),
    )
    return served?.routeDay ?? workDay
  }
  const isDone = ({ ItemDepart }: RouteItem) => ItemDepart > 0 && ItemDepart <= came
  const wasHere = (stop: RouteItem) =>
    isDone(stop) && isDoorAt(stops, stop, { lat: Number(stop.ArriveLAT), lon: Number(stop.ArriveLONG) })
  const here = { lat, lon }
  if (stops.some((stop) => milesTo(stop, here) < HERE && stop.routeDay === workDay && !wasHere(stop)))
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
