import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { madeRouteDay } from '../made/changes/withRouteChanges.ts'

/** Who rests for longer has ended his working day. */
const LONGEST_BREAK = 2 * HOUR

/** By his log of yesterday and today, the driver still does the work that he began before midnight. */
export function worksOverMidnight(log: DayRow[], today: number, now: number): boolean {
  const duties = log.filter(isDutyRow)
  let workedUntil = duties[0]?.starttime ?? today
  if (workedUntil >= today) return false
  for (const [index, { status }] of duties.entries()) {
    const until = duties[index + 1]?.starttime ?? now
    if (status > SLEEPER) workedUntil = until
    else if (until >= today && until - workedUntil > LONGEST_BREAK) return false
  }
  return true
}

const ofDayBefore = (items: RouteItem[], today: number) =>
  items.filter(({ routeDay }) => routeDay === dayDelta(today, -1))

/**
 * What the editions without a category hold: today's route, and what the carrier has told of the days to come. Before them
 * yesterday's, where the driver `goesOn` with it.
 */
export function presentRoute(items: RouteItem[], today: number, { goesOn }: { goesOn: boolean }) {
  const present = items.filter(({ routeDay }) => routeDay >= today)
  const hasToday = present.some(({ routeDay }) => routeDay === today)
  const before = goesOn ? ofDayBefore(items, today) : []
  return [...before, ...(hasToday ? [] : madeRouteDay(items, today)), ...present]
}

/** Of yesterday the phone knows more than the carrier, unless it is new. */
export function joinPresent(held: RouteItem[], sent: RouteItem[], today: number): RouteItem[] {
  if (held.length === 0) return sent
  const present = sent.filter(({ routeDay }) => routeDay >= today)
  // The office may have put off until today what he didn't reach.
  const isPutOff = (stop: RouteItem) =>
    stop.JobID !== 0 && present.some(({ RouteDetailID }) => RouteDetailID === stop.RouteDetailID)
  return [...ofDayBefore(held, today).filter((stop) => !isPutOff(stop)), ...present]
}
