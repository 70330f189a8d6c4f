import type { RouteItem, Visit } from '../../records/route/jobList.ts'
import { DOCK, HERE, METERS, milesTo, type Place } from './geofences.ts'
import type { StopRules } from './stopRules.ts'

/**
 * Due at a door on several days, he comes for the stop that is nearest in time: he has just left it, has it to do on the day's route, or is
 * due there. If he seemed to serve it from next door, he still has it to do. What he has done on an earlier day is over.
 */
export function servedDay({ routeDay: workDay, came, lat, lon }: Visit, { stops }: StopRules): number {
  /** Where he may have been, standing at `at`: the nearest door, and those beside it. */
  const doorsAt = (at: Place) => {
    const doors = stops.filter((stop) => milesTo(stop, at) < HERE)
    const nearest = Math.min(...doors.map((stop) => milesTo(stop, at)))
    return doors.filter((stop) => milesTo(stop, at) < nearest + DOCK / METERS)
  }
  const isDone = ({ ItemDepart }: RouteItem) => ItemDepart > 0 && ItemDepart <= came
  const wasHere = (stop: RouteItem) =>
    isDone(stop) && doorsAt({ lat: Number(stop.ArriveLAT), lon: Number(stop.ArriveLONG) }).includes(stop)
  const off = (stop: RouteItem) =>
    wasHere(stop)
      ? came - stop.ItemDepart
      : stop.routeDay === workDay
        ? 0
        : Math.abs(stop.ScheduleDate - came)
  const [meant] = doorsAt({ lat, lon })
    .filter((stop) => stop.routeDay >= workDay || !isDone(stop))
    .toSorted((one, other) => off(one) - off(other))
  return Math.max(workDay, meant?.routeDay ?? 0)
}
