import { todayMidnight } from '../../core/time/clock.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

/** The driver has clocked out: his route of today ends here and now. */
export function endRouteDay(): void {
  const [routeDay, now] = [todayMidnight(), Date.now()]
  const { lat, lon } = lastPosition
  setVisits([...knownVisits(), { routeDay, place: 'end', by: 'driver', came: now, left: now, lat, lon }])
}
