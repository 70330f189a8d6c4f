import type { RouteItem, Visit } from '../../records/route/jobList.ts'
import { DOCK, HERE, METERS, milesTo, type Place } from './geofences.ts'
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
  const near = (at: Place) => stops.filter((stop) => milesTo(stop, at) < HERE)
  /** He may have been there, standing at `at`: it is the nearest door, or beside that. */
  const isDoorAt = (stop: RouteItem, at: Place) =>
    milesTo(stop, at) < Math.min(HERE, ...near(at).map((other) => milesTo(other, at) + DOCK / METERS))
  const isDone = ({ ItemDepart }: RouteItem) => ItemDepart > 0 && ItemDepart <= came
  const wasHere = (stop: RouteItem) =>
    isDone(stop) && isDoorAt(stop, { lat: Number(stop.ArriveLAT), lon: Number(stop.ArriveLONG) })
  const here = { lat, lon }
  if (near(here).some((stop) => stop.routeDay === workDay && !wasHere(stop))) return workDay
  const off = ({ ScheduleDate }: RouteItem) => Math.abs(came - ScheduleDate)
  const [meant] = stops
    .filter((stop) => isDoorAt(stop, here))
    .filter((stop) =>
      stop.routeDay > workDay ? stop.JobID === place : stop.routeDay === workDay || !isDone(stop),
    )
    .toSorted((one, other) => off(one) - off(other))
  return Math.max(workDay, meant?.routeDay ?? 0)
}
