import { formatDate, getWeekDay } from '../../core/time/dateTexts.ts'
import type { RouteDay, RouteItem } from '../../records/route/jobList.ts'

const TODAY = '(TODAY)'

const dateOf = (day: number) => `${getWeekDay(day)} ${formatDate(day, 'MM/DD/YYYY')}`

/** Puts the stops that the driver still has to do of yesterday's route before today's. */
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
 * For editions without the agriculture server, which hold the present route only. The first item always begins today's entry: if the driver
 * has no other route, he still works on the one that began before midnight.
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
