import { dayDelta } from '../../core/time/clock.ts'
import { stoodAt } from '../../location/stops/stopTimes.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { madeRouteDay } from '../made/changes/withRouteChanges.ts'

/** Yesterday's route, where the driver stood at one of its stops at midnight: that stay is none of today's. */
function overMidnight(items: RouteItem[], today: number): RouteItem[] {
  const yesterdays = items.filter(({ routeDay }) => routeDay === dayDelta(today, -1))
  return yesterdays.some((stop) => stoodAt(today, stop)) ? yesterdays : []
}

/** What the editions without a category hold: today's route, and what the carrier has told of the days to come. */
export function presentRoute(items: RouteItem[], today: number): RouteItem[] {
  const present = items.filter(({ routeDay }) => routeDay >= today)
  const hasToday = present.some(({ routeDay }) => routeDay === today)
  return [...overMidnight(items, today), ...(hasToday ? [] : madeRouteDay(items, today)), ...present]
}

/** Of yesterday the phone knows more than the carrier, unless it is new. */
export const joinPresent = (held: RouteItem[], sent: RouteItem[], today: number): RouteItem[] =>
  held.length === 0
    ? sent
    : [...overMidnight(held, today), ...sent.filter(({ routeDay }) => routeDay >= today)]
