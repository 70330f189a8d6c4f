import { todayMidnight } from '../../core/time/clock.ts'
import { changeRoute, routeOf } from '../../location/stops/routeDay.ts'
import { setItemArrive, setItemDepart, setItemStart } from '../../location/stops/stopTimes.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

/** The working day is over: the route's last item gets the times that it lacks. */
export function endRouteDay(): void {
  const [today, now] = [todayMidnight(), Date.now()]
  let route = routeOf(today)
  const last = route.length - 1
  if (last < 0) return
  if (!route[last].ItemStart) route = setItemStart(route, last, now)
  if (!route[last].ItemArrive)
    route = setItemArrive(route, last, now, { lat: lastPosition.lat, lon: lastPosition.lon })
  if (!route[last].ItemDepart) route = setItemDepart(route, last, now)
  changeRoute(today, route)
}
