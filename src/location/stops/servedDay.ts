import type { RouteItem, Visit } from '../../records/route/jobList.ts'
import { DOCK, HERE, METERS, milesTo, type Place } from './geofences.ts'
import type { StopRules } from './stopRules.ts'

/**
 * On which day's route the stop stands that he serves at this halt. What he has to do there on the day's route comes first, also if he seemed to
 * have served it from next door. Then he comes for the stop that is nearest in time: he has just left it, or is due there, and knew so. What he
 * has done on an earlier day is over. Once the phone no longer holds that day's route, the answer stays as it was.
 */
export function servedDay(
  { routeDay: workDay, place, came, left, lat, lon }: Visit,
  { stops, since }: StopRules,
): number {
  if (workDay < since) {
    const served = stops.find(({ ItemArrive }) => came <= ItemArrive && ItemArrive < (left || Infinity))
    return served?.routeDay ?? workDay
  }
  const near = (at: Place) => stops.filter((stop) => milesTo(stop, at) < HERE)
  /** Where he may have been, standing at `at`: the nearest door, and those beside it. */
  const doorsAt = (at: Place) => {
    const nearest = Math.min(...near(at).map((stop) => milesTo(stop, at)))
    return near(at).filter((stop) => milesTo(stop, at) < nearest + DOCK / METERS)
  }
  const isDone = ({ ItemDepart }: RouteItem) => ItemDepart > 0 && ItemDepart <= came
  const wasHere = (stop: RouteItem) =>
    isDone(stop) && doorsAt({ lat: Number(stop.ArriveLAT), lon: Number(stop.ArriveLONG) }).includes(stop)
  const here = { lat, lon }
  if (near(here).some((stop) => stop.routeDay === workDay && !wasHere(stop))) return workDay
  const off = (stop: RouteItem) => Math.abs(came - (wasHere(stop) ? stop.ItemDepart : stop.ScheduleDate))
  const [meant] = doorsAt(here)
    .filter((stop) => stop.JobID === place && (stop.routeDay >= workDay || !isDone(stop)))
    .toSorted((one, other) => off(one) - off(other))
  return Math.max(workDay, meant?.routeDay ?? 0)
}
