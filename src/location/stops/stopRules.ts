import { isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { build, stopDistances, tuning } from '../../core/build.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { shortHaulMiles } from '../radius/airMiles.ts'

/** A position as the stops see it: metres a second, and metres. */
export type Sample = { at: number; lat: number; lon: number; speed: number; accuracy: number }

export type StopRules = ReturnType<typeof stopDistances> & {
  /** Metres: a less exact position in another stop's geofence ends no stay. */
  MAXIMUM_ACCURACY_TO_LEAVE_POLYGON: number
  /** Ms. */
  MAXIMUM_ARRIVAL_TIME: number
  isAgriculture: boolean
  isRouteLoaded: boolean
  /** The stops of a route that is done can still be arrived at. */
  goesOnWhenDone: boolean
  routeDay: number
  /** The stop of the day before where the truck stood at midnight, and may still stand. */
  yesterdays?: RouteItem
  /** Statute miles around the day's first stop; undefined where no exemption depends on it. */
  shortHaulMiles?: number
  /** Editions with a category measure how far the driver goes from the day's first stop. */
  measuresRadius: boolean
}

export const stopRules = (routeDay: number, { isAtWork }: { isAtWork: boolean }): StopRules => ({
  ...stopDistances(),
  MAXIMUM_ACCURACY_TO_LEAVE_POLYGON: tuning.MAXIMUM_ACCURACY_TO_LEAVE_POLYGON,
  MAXIMUM_ARRIVAL_TIME: tuning.MAXIMUM_ARRIVAL_TIME,
  isAgriculture: build.agriculture === 1,
  isRouteLoaded: routeData.RouteID !== 0,
  goesOnWhenDone: isAtWork || build.server40 === 1,
  routeDay,
  shortHaulMiles: isShortHaul100Exemption() ? shortHaulMiles() : undefined,
  measuresRadius: build.server40 === 1,
})
