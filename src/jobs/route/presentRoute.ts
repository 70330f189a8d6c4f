import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { madeRouteDay } from '../made/changes/withRouteChanges.ts'

/** After a longer rest, the driver's working day is over. */
const LONGEST_BREAK = 2 * HOUR

/** Whether the driver still does the work that he began before midnight, by his `log` of yesterday and today. */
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

export const ofDayBefore = (items: RouteItem[], today: number) =>
  items.filter(({ routeDay }) => routeDay === dayDelta(today, -1))

/**
 * The route as editions without the agriculture server hold it: today and the days to come. If the driver `goesOn` with yesterday's work,
 * also yesterday. If the carrier hasn't sent today, an empty day stands for it.
 */
export function presentRoute(items: RouteItem[], today: number, { goesOn }: { goesOn: boolean }) {
  const present = items.filter(({ routeDay }) => routeDay >= today)
  const hasToday = present.some(({ routeDay }) => routeDay === today)
  const before = goesOn ? ofDayBefore(items, today) : []
  return [...before, ...(hasToday ? [] : madeRouteDay(items, today)), ...present]
}
