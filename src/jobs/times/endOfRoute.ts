import { todayMidnight } from '../../core/time/clock.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

/** The working day is over: its route ends here, unless it has ended before. */
export function endRouteDay(): void {
  const [routeDay, now] = [todayMidnight(), Date.now()]
  const { lat, lon } = lastPosition
  // He may have clocked out, and worked on.
  const others = knownVisits().filter((visit) => visit.place !== 'end' || visit.routeDay !== routeDay)
  setVisits([...others, { routeDay, place: 'end', by: 'driver', came: now, left: now, lat, lon }])
}
