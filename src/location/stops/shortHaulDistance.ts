import { distance } from '../../core/geometry.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { AIR_MILES_150, airMiles } from '../radius/airMiles.ts'
import type { StopRules } from './stopRules.ts'
import { type Route, withStop } from './stopTimes.ts'

/** How far the driver is from the day's first stop, and when he first left each radius around it. */
export function measureRadius(route: Route, fix: Fix, rules: StopRules): Route {
  const first = route[1]
  // The carrier may not know where the stop is.
  if (!rules.measuresRadius || !first?.JobID || !first.JobLat) return route
  const miles = distance(first.JobLat, first.JobLon, fix.lat, fix.lon, 'M')
  const leftAt = (known = 0, radius: number) => (miles >= radius && known < rules.routeDay ? fix.at : known)
  return withStop(route, 1, {
    nauticalDistance: airMiles(miles),
    outside100Nautical: leftAt(first.outside100Nautical, rules.shortHaulMiles),
    nauticalDistanceNonCDL: airMiles(miles),
    outsideNonCDL150Nautical: leftAt(first.outsideNonCDL150Nautical, AIR_MILES_150),
  })
}
