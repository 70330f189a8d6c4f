import { todayMidnight } from '../../core/time/clock.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

/** The driver has clocked out: his route of today ends here and now. */
export function endRouteDay(): void {
  const [routeDay, now] = [todayMidnight(), Date.now()]
  const { lat, lon } = lastPosition
  // If the driver had clocked out before and worked on, the route ends only now.
  const others = knownVisits().filter((visit) => visit.place !== 'end' || visit.routeDay !== routeDay)
  setVisits([...others, { routeDay, place: 'end', by: 'driver', came: now, left: now, lat, lon }])
}
