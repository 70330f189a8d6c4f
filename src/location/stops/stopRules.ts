import { isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { build, stopDistances, tuning } from '../../core/build.ts'
import { routeData } from '../../records/route/routeData.ts'
import { shortHaulMiles } from '../radius/airMiles.ts'

/** A position, live or from the track. `speed` in metres a second, `accuracy` in metres. */
export type Sample = { at: number; lat: number; lon: number; speed: number; accuracy: number }

export type StopRules = ReturnType<typeof stopDistances> & {
  /** Metres. A less exact position in another stop's geofence doesn't end a visit. */
  MAXIMUM_ACCURACY_TO_LEAVE_POLYGON: number
  isAgriculture: boolean
  /** Whether the driver is at work and has a route. If not, he can only leave stops. */
  canArrive: boolean
  routeDay: number
  /** The short-haul radius around the day's first stop, in statute miles. Undefined if no exemption depends on it. */
  shortHaulMiles?: number
  /** Whether the app measures how far the driver goes from the day's first stop. */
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
