// A road that runs north, for tests: every place on it is told in miles.

import { HOUR, MINUTE, MPS_TO_MPH, SECOND } from '../../../core/text/units.ts'
import { instantOf } from '../../../core/time/clock.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import type { Fix } from '../../../platform/senses/position.ts'
import type { GpsPoint } from '../../../records/route/gpsList.ts'
import {
  END_OF_ROUTE,
  NOT_LOCATION_BASED,
  type RouteItem,
  START_OF_ROUTE,
  type Visit,
} from '../../../records/route/jobList.ts'
import { processRoute } from '../processRoute.ts'
import { measureRadius } from '../shortHaulDistance.ts'
import type { StopRules } from '../stopRules.ts'
import type { Route } from '../stopTimes.ts'
import { timesFrom } from '../timesFrom.ts'
import { hear, type Visits } from '../visits.ts'

export const DAY = instantOf({ year: 2026, month: 6, day: 10 })
const MILES_PER_DEGREE = 60 * 1.1515

export const latAt = (mile: number) => 40 + mile / MILES_PER_DEGREE

/** "8:05" or "8:05:30". */
export function clock(text: string): number {
  const [hours, minutes, seconds = 0] = text.split(':').map(Number)
  return DAY + hours * HOUR + minutes * MINUTE + seconds * SECOND
}

/** A geofence between two miles of the road. */
export const fence = (from: number, to: number) =>
  [
    [from, -90.1],
    [from, -89.9],
    [to, -89.9],
    [to, -90.1],
  ].map(([mile, lon]) => `${latAt(mile)},${lon}`)

const EMPTY = {
  routeDay: DAY,
  ScheduleDate: DAY,
  JobLocationBased: 0,
  Polygon: [] as string[],
  ItemStart: 0,
  ItemArrive: 0,
  ItemDepart: 0,
  ItemEnd: 0,
  ArriveLAT: null,
  ArriveLONG: null,
  ForceArrive: 0,
  WorkName: '',
}

let ids = 0

export const stop = (JobName: string, mile: number, given: Partial<RouteItem> = {}): RouteItem => {
  const id = ++ids
  return {
    ...EMPTY,
    RouteDetailID: id,
    JobID: id,
    JobName,
    JobLat: latAt(mile),
    JobLon: -90,
    ...given,
  } as RouteItem
}

/** The stops between the day's first and last item, which are no places. */
export const dayOf = (stops: RouteItem[], end: Partial<RouteItem> = {}): RouteItem[] => {
  const noPlace = { JobID: 0, JobLat: 0, JobLon: 0, JobLocationBased: NOT_LOCATION_BASED } as const
  const last = { ...noPlace, ScheduleDate: clock('23:59'), ...end }
  return [stop(START_OF_ROUTE, 0, noPlace), ...stops, stop(END_OF_ROUTE, 0, last)]
}

/** "8:05 at 3.2, 7 m/s": the truck stands unless a speed is told. */
export function seen(text: string): Fix {
  const [, time, mile, speed = 0, accuracy = 6] = /^(\S+) at (\S+?)(?:, (\S+) m\/s)?(?:, (\d+) m)?$/.exec(
    text,
  )!
  return {
    at: clock(time),
    lat: latAt(Number(mile)),
    lon: -90,
    speedMetersPerSecond: Number(speed),
    accuracyMeters: Number(accuracy),
  }
}

export const RULES: StopRules = {
  MAXIMUM_ARRIVAL_DISTANCE: 0.15,
  DISTANCE_FOR_DEPARTING: 0.2,
  DISTANCE_FOR_DEPARTING2: 0.5,
  NEXT_DOOR: 0.06,
  stops: [],
  isAtWork: true,
  routeDay: DAY,
  workDay: DAY,
  measuresRadius: false,
  shortHaulMiles: Infinity,
}

/** A halt where the phone knew of no stop. `left`: "-" while he is there. */
export const haltAt = (mile: number, came: string, left: string, routeDay = DAY): Visit => ({
  ...{
    routeDay,
    place: 'elsewhere',
    by: 'track',
    came: clock(came),
    left: left === '-' ? 0 : clock(left),
    lat: latAt(mile),
    lon: -90,
  },
})

/** What is known of the stops already, the track has seen. */
export const visitsTo = (route: Route): Visits =>
  hear([], route).map((visit) => (visit.left === visit.came ? visit : { ...visit, by: 'track' }))

export function drive(
  plan: Route,
  fixes: Fix[],
  given: Partial<StopRules> = {},
  known = visitsTo(plan),
): Route {
  const rules = { ...RULES, stops: plan, ...given }
  let [visits, route] = [known, timesFrom(plan, known, fixes[0].at, rules)]
  for (const fix of fixes) {
    visits = processRoute(visits, fix, rules)
    route = measureRadius(timesFrom(route, visits, fix.at, rules), fix, rules)
  }
  return route
}

/** "Mill 8:00 9:00-9:30": begun, arrived and left; what hasn't come is left out. */
export const timesOf = (route: Route): string[] =>
  route.map(({ JobName, ItemStart, ItemArrive, ItemDepart }) => {
    const [start, arrive, depart] = [ItemStart, ItemArrive, ItemDepart].map(readable)
    const stay = [arrive, depart].filter(Boolean).join('-')
    return [JobName, start, stay].filter(Boolean).join(' ')
  })

function readable(time: number): string {
  if (!time) return ''
  return formatDate(time, 'HH:mm:ss').replace(/^0/, '').replace(/:00$/, '')
}

/** The same position as the stored track holds it. */
export function tracked(text: string): GpsPoint {
  const { at: ts, lat, lon, speedMetersPerSecond: speed = 0, accuracyMeters: accuracy } = seen(text)
  const mph = Math.trunc(Math.trunc(speed) * MPS_TO_MPH)
  return { ts, lat, lon, speed: mph, accuracy, bearing: 0, src: 'A', country: 'US', state: 'All' }
}
