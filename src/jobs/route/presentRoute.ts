import { configNumber } from '../../config/settings.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { isOpen, stoodAt } from '../../location/stops/stopTimes.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { madeRouteDay } from '../made/changes/withRouteChanges.ts'

/** Who rests for longer has ended his working day. */
const LONGEST_BREAK = 2 * HOUR

const isAtWork = () =>
  duty.currentDuty > SLEEPER || timeSince(configNumber('CURRENT_DUTY_SINCE')) < LONGEST_BREAK

/**
 * Yesterday's route, where the driver stood at one of its stops at midnight, or is still on his way to one. What he hasn't
 * reached when he rests, he won't.
 */
function overMidnight(items: RouteItem[], today: number): RouteItem[] {
  const yesterdays = items.filter(({ routeDay }) => routeDay === dayDelta(today, -1))
  const route = isAtWork()
    ? yesterdays
    : yesterdays.filter(({ JobID, ItemArrive }) => JobID === 0 || ItemArrive > 0)
  return route.some((stop) => stoodAt(today, stop) || isOpen(stop)) ? route : []
}

/** What the editions without a category hold: today's route, and what the carrier has told of the days to come. */
export function presentRoute(items: RouteItem[], today: number): RouteItem[] {
  const present = items.filter(({ routeDay }) => routeDay >= today)
  const hasToday = present.some(({ routeDay }) => routeDay === today)
  return [...overMidnight(items, today), ...(hasToday ? [] : madeRouteDay(items, today)), ...present]
}

/** Of yesterday the phone knows more than the carrier, unless it is new. */
export function joinPresent(held: RouteItem[], sent: RouteItem[], today: number): RouteItem[] {
  if (held.length === 0) return sent
  const present = sent.filter(({ routeDay }) => routeDay >= today)
  // The office may have put off until today what he didn't reach.
  const isPutOff = (stop: RouteItem) =>
    stop.JobID !== 0 && present.some(({ RouteDetailID }) => RouteDetailID === stop.RouteDetailID)
  return [...overMidnight(held, today).filter((stop) => !isPutOff(stop)), ...present]
}
