import { calendarOf } from '../../core/time/clock.ts'
import { formatDate, getWeekDay } from '../../core/time/dateTexts.ts'
import type { RouteDay, RouteItem } from '../../records/route/jobList.ts'

const TODAY = '(TODAY)'

const dateOf = (day: number) => `${getWeekDay(calendarOf(day).weekDay)} ${formatDate(day, 5)}`

/** Today's list begins with what he still has to do of yesterday's. */
export const withLateStops = (days: RouteDay[], late: RouteItem[]): RouteDay[] =>
  days.map((day) =>
    day.weekDayToday === TODAY
      ? {
          ...day,
          weekDayItems: [...late.filter((stop) => stop.routeDay < day.routeDay), ...day.weekDayItems],
        }
      : day,
  )

/** The route days of the editions that hold several. */
export const groupDays = (items: RouteItem[], today: number): RouteDay[] => joinDays([], items, today)

/**
 * The editions without a category hold the present route only: from today on. The first item begins today's entry, whatever
 * its date: a route that began before midnight is still the one that the driver works, while he has no other.
 */
export function groupPresentRoute(items: RouteItem[], today: number, isRouting: boolean): RouteDay[] {
  const present = items.filter(({ routeDay }) => routeDay >= today)
  const [first, ...others] = present.length > 0 ? present : items
  if (!first) return []
  const trip = isRouting ? `Trip #${first.RouteID} for ` : ''
  const day = { ...entryOf(first, today), weekDay: `${trip}${dateOf(today)}`, weekDayToday: TODAY }
  return joinDays([{ ...day, weekDayItems: [first] }], others, today)
}

function joinDays(days: RouteDay[], items: RouteItem[], today: number): RouteDay[] {
  let open = today
  for (const item of items) {
    if (days.length === 0 || item.routeDay !== open) days.push(entryOf(item, today))
    open = item.routeDay
    days.at(-1)!.weekDayItems.push(item)
  }
  return days
}

function entryOf({ routeDay, RouteID }: RouteItem, today: number): RouteDay {
  const weekDayToday = routeDay === today ? TODAY : dateOf(routeDay)
  return {
    routeDay,
    RouteID,
    weekDay: `Trip #${RouteID} for ${weekDayToday}`,
    weekDayToday,
    weekDayItems: [],
  }
}
