import { isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { build, stopDistances, tuning } from '../../core/build.ts'
import { routeData } from '../../records/route/routeData.ts'
import { shortHaulMiles } from '../radius/airMiles.ts'

/** A position as the stops see it: metres a second, and metres. */
export type Sample = { at: number; lat: number; lon: number; speed: number; accuracy: number }

export type StopRules = ReturnType<typeof stopDistances> & {
  /** Metres: a less exact position in another stop's geofence ends no stay. */
  MAXIMUM_ACCURACY_TO_LEAVE_POLYGON: number
  isAgriculture: boolean
  /** He is at work, on a route; else he can only leave. */
  canArrive: boolean
  routeDay: number
  /** Statute miles around the day's first stop; undefined where no exemption depends on it. */
  shortHaulMiles?: number
  /** Editions with a category measure how far the driver goes from the day's first stop. */
  measuresRadius: boolean
}

export const stopRules = (routeDay: number): StopRules => ({
  ...stopDistances(),
  MAXIMUM_ACCURACY_TO_LEAVE_POLYGON: tuning.MAXIMUM_ACCURACY_TO_LEAVE_POLYGON,
  isAgriculture: build.agriculture === 1,
  canArrive: routeData.RouteID !== 0,
  routeDay,
  shortHaulMiles: isShortHaul100Exemption() ? shortHaulMiles() : undefined,
  measuresRadius: build.server40 === 1,
})
