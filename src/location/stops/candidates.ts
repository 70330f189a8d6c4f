// At which stays he may have served a stop at all. How likely that is, and which of them counts, `stays.ts` tells.
import { DAY_UNIX, HOUR } from '../../core/text/units.ts'
import { type RouteItem, type Visit, YARD } from '../../records/route/jobList.ts'
import { HERE, milesTo } from './geofences.ts'
import type { StopRules } from './stopRules.ts'
import type { Route } from './stopTimes.ts'
import { endOf, isAbout, overlap, REST, type Visits } from './visits.ts'

export type Given = { stop: RouteItem; stay: Visit }
/** `isOwn`, `isShared`: he may have stood there for this stop alone, or also for it. */
export type Candidate = Given & { isOwn: boolean; isShared: boolean }

export function candidatesOf(
  stops: Route,
  stays: Visit[],
  visits: Visits,
  now: number,
  rules: StopRules,
): Candidate[] {
  const { MAXIMUM_ARRIVAL_DISTANCE, NEXT_DOOR } = rules
  const denials = visits.filter(({ isDenied }) => isDenied)
  const starts = visits.filter(({ place }) => place === 'start')
  /** Until he sets out to his day's work he has only fetched his truck in the yard, unless he is due there first after his rest. */
  const isFetching = (stop: RouteItem, { came, routeDay }: Visit) =>
    stop.JobLocationBased === YARD &&
    !starts.some(
      (start) =>
        start.routeDay === routeDay &&
        (came >= endOf(start) || stop === stops.find((first) => overdue(first, start) < REST)),
    )
  // Where the phone knew of no stop as he halted, he may still come until an hour before he is due.
  const isDue = ({ ScheduleDate }: RouteItem) => rules.isSigningOut || now > ScheduleDate - HOUR
  const isOwn = (stop: RouteItem, stay: Visit) => {
    if (stay.by !== 'track') return isAbout(stay, stop)
    if (stay.routeDay !== stop.routeDay) return comesFor(stop, stay, stops)
    return (
      milesTo(stop, stay) < MAXIMUM_ARRIVAL_DISTANCE &&
      !isFetching(stop, stay) &&
      (typeof stay.place === 'number' || isDue(stop))
    )
  }
  /** The second of two customers next door has its visit once he has left and is due there. */
  const isShared = (stop: RouteItem, stay: Visit) =>
    stay.left > 0 &&
    stay.routeDay === stop.routeDay &&
    isDue(stop) &&
    milesTo(stop, stay) < MAXIMUM_ARRIVAL_DISTANCE + NEXT_DOOR
  return stays
    .flatMap((stay) =>
      stops.map((stop) => ({ stop, stay, isOwn: isOwn(stop, stay), isShared: isShared(stop, stay) })),
    )
    .filter((one) => one.isOwn || one.isShared)
    .filter(({ stop, stay }) => !denials.some((word) => isAbout(word, stop) && overlap(word, stay)))
}

/**
 * On the day before or after. He brings a load early if he knew of it, unless one that was due at this door a shift before is nearer to that time. He comes home
 * each day: to a yard he has come only about when he was due.
 */
function comesFor(stop: RouteItem, stay: Visit, stops: Route): boolean {
  const off = offDue(stop, stay)
  const isNearer = (other: RouteItem) =>
    other.routeDay < stop.routeDay && milesTo(other, stay) < HERE && offDue(other, stay) < off - REST
  const most = stop.JobLocationBased === YARD ? REST : 1.5 * DAY_UNIX
  return stay.place === stop.JobID && milesTo(stop, stay) < HERE && off < most && !stops.some(isNearer)
}

/** A stop that is due at 0:00 is due at any time of its day. */
const overdue = ({ ScheduleDate, routeDay }: RouteItem, stay: Visit) =>
  ScheduleDate !== routeDay ? stay.came - ScheduleDate : stay.routeDay - routeDay

export const offDue = (stop: RouteItem, stay: Visit) => Math.abs(overdue(stop, stay))
