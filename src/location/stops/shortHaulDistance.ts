import { distance } from '../../core/geometry.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { AIR_MILES_150, airMiles } from '../radius/airMiles.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { type Route, withStop } from './stopTimes.ts'

/** How far the driver is from the day's first stop, and when he first left each radius around it. */
export function measureRadius(route: Route, sample: Sample, rules: StopRules): Route {
  const first = route[1]
  if (!rules.measuresRadius || route.length < 3 || !first.JobLat || !first.JobLon) return route
  const miles = distance(first.JobLat, first.JobLon, sample.lat, sample.lon, 'M')
  const leftAt = (known = 0, radius: number) =>
    miles >= radius && known < rules.routeDay ? sample.at : known

  const { shortHaulMiles } = rules
  const found: Partial<RouteItem> = {
    nauticalDistanceNonCDL: airMiles(miles),
    outsideNonCDL150Nautical: leftAt(first.outsideNonCDL150Nautical, AIR_MILES_150),
    ...(shortHaulMiles !== undefined && {
      nauticalDistance: airMiles(miles),
      outside100Nautical: leftAt(first.outside100Nautical, shortHaulMiles),
    }),
  }
  const isNews = Object.entries(found).some(([name, value]) => first[name as keyof RouteItem] !== value)
  return isNews ? withStop(route, 1, found) : route
}
