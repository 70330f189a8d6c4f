import { toRaw } from 'vue'
import { isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { build, stopDistances } from '../../core/build.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { appState } from '../../records/app/appState.ts'
import { jobList } from '../../records/route/jobList.ts'
import { shortHaulMiles } from '../radius/airMiles.ts'
import type { Route } from './stopTimes.ts'

export type StopRules = ReturnType<typeof stopDistances> & {
  /** All stops that the phone knows, of any day. The first and the last item of a day are none. */
  stops: Route
  /** Only then his day can begin. */
  isAtWork?: boolean
  routeDay: number
  /** On which day's route he works: after midnight, that may still be yesterday's. */
  workDay: number
  /** When he went to work, if that was today. */
  began?: number
  /** His truck stands where he left it. */
  isInOwnCar?: boolean
  /** Since when he is off duty. */
  offDutySince?: number
  /** The driver is signing out, and comes to no stop any more today. */
  isSigningOut?: boolean
  /** The short-haul radius around the day's first stop, in statute miles. Without end, if no exemption depends on it. */
  shortHaulMiles: number
  /** Whether the app measures how far the driver goes from the day's first stop. */
  measuresRadius: boolean
}

export const stopRules = (routeDay: number): StopRules => ({
  ...stopDistances(),
  stops: toRaw(jobList.joblistAll)
    .map(toRaw)
    .filter(({ JobID }) => JobID),
  routeDay,
  workDay: jobList.unfinishedDay || todayMidnight(),
  isSigningOut: appState.logoutInProcess,
  shortHaulMiles: isShortHaul100Exemption() ? shortHaulMiles() : Infinity,
  measuresRadius: build.server40 === 1,
})
