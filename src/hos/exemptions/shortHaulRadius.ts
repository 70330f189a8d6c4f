import { isShortHaulBuild } from '../../core/build.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import type { DayMarks } from '../rules/dayMarks.ts'
import type { Rules } from '../rules/rules.ts'

/** Whether the truck has left a radius around the day's first stop, and how many air miles it was away. */
export type Radius = { isOutside: boolean; airMiles: number; stop?: { lat: number; lon: number } }

const OUTSIDE: Radius = { isOutside: true, airMiles: 0 }
const INSIDE: Radius = { isOutside: false, airMiles: 0 }

type Exceptions = Pick<Rules, 'build' | 'oilWaitingTime' | 'shortHaul16' | 'shortHaul100' | 'route'>
type DayNotes = Pick<DayMarks, 'hasWaitTime' | 'hasSixteenHourNote'>

/** The radius of 395.1(e)(1): 150 air miles, 100 before the 2020 rules. */
export function shortHaulRadius(day: number, marks: DayNotes, rules: Exceptions): Radius {
  if (hasOtherException(marks, rules) || !rules.shortHaul100) return OUTSIDE
  const stop = firstStop(day, rules)
  return stop ? radiusAround(stop, stop.outside100Nautical, stop.nauticalDistance) : INSIDE
}

/** The radius of 395.1(e)(2), for a driver without a commercial licence. */
export function nonCdlRadius(day: number, marks: DayNotes, rules: Exceptions): Radius {
  if (hasOtherException(marks, rules)) return OUTSIDE
  const stop = firstStop(day, rules)
  return stop ? radiusAround(stop, stop.outsideNonCDL150Nautical, stop.nauticalDistanceNonCDL) : OUTSIDE
}

const hasOtherException = (marks: DayNotes, { oilWaitingTime, shortHaul16 }: Exceptions) =>
  (marks.hasWaitTime && oilWaitingTime) || (marks.hasSixteenHourNote && shortHaul16)

const radiusAround = (stop: RouteItem, leftAt: number | undefined, airMiles = 0): Radius => ({
  isOutside: Boolean(leftAt),
  airMiles,
  stop: { lat: stop.JobLat, lon: stop.JobLon },
})

function firstStop(day: number, { build, route }: Exceptions): RouteItem | undefined {
  if (!isShortHaulBuild(build)) return undefined
  const stops = route.filter(({ routeDay }) => routeDay === day)
  const start = stops.findIndex(({ JobName }) => JobName === 'Start of Route')
  const next = start < 0 ? undefined : stops[start + 1]
  return next?.JobName === 'End of Route' ? undefined : next
}
