import { dayDelta, setToMidnightTz } from '../../../src/core/time/clock.ts'
import type { Call } from '../call.ts'
import type { Driver } from '../company.ts'
import { type Holdings, nextID } from '../holdings.ts'
import { NO_PLACE, type Place, SOURCE } from '../places.ts'
import {
  clockText,
  openDay,
  type Planned,
  pastRoutes,
  plannedStop,
  planTrip,
  type RouteItem,
  stopAt,
} from './routeDays.ts'

/** The stops of all route days of a driver, up to `until`. Days that nobody has planned yet are added here. */
export function routeDays(
  { carrier, driver, now }: Pick<Call, 'carrier' | 'driver' | 'now'>,
  until = setToMidnightTz(now, driver.zone),
): RouteItem[] {
  const items = carrier.routes[driver.id] ?? pastRoutes(driver, now)
  for (let day = items.at(-1)!.routeDay; day < until; ) {
    day = dayDelta(day, 1, driver.zone)
    const before = items.at(-1)
    items.push(
      ...(carrier.isRegular ? planTrip(driver, day, carrier.road, { before }) : openDay(driver, day)),
    )
    if (carrier.isRegular) carrier.listedFrom[driver.id] = day
  }
  carrier.listedFrom[driver.id] ??= until
  carrier.routes[driver.id] = items
  return items
}

/**
 * The office adds these stops to one of the driver's days: today, tomorrow or later. Answers with them. An edition that
 * knows the present route only is then told of the days from today on, and of no further one until the office plans again.
 */
export function plan(
  carrier: Holdings,
  driver: Driver,
  day: number,
  stops: Planned[],
  now: number,
): RouteItem[] {
  const items = routeDays({ carrier, driver, now }, day)
  const { RouteID, date } = items.find(({ routeDay }) => routeDay === day)!
  const planned = stops.map((stop) => {
    const id = nextID(carrier)
    return { ...plannedStop(stop), RouteID, routeDay: day, date, RouteDetailID: id, ScheduleID: id }
  })
  carrier.routes[driver.id] = inOrder([...items, ...planned])
  carrier.listedFrom[driver.id] = setToMidnightTz(now, driver.zone)
  carrier.calledUp.push(driver.id)
  return planned
}

/** The office changes the driver's stops, up to and with the day `until`, and tells his phone. */
export function revise(
  carrier: Holdings,
  driver: Driver,
  until: number,
  change: (items: RouteItem[]) => RouteItem[],
  now: number,
): void {
  carrier.routes[driver.id] = inOrder(change(routeDays({ carrier, driver, now }, until)))
  carrier.listedFrom[driver.id] = setToMidnightTz(now, driver.zone)
  carrier.calledUp.push(driver.id)
}

/** Replaces today's stops by those of another trip, and tells the driver's phone. */
export function planAnew(carrier: Holdings, driver: Driver, now: number): void {
  const today = setToMidnightTz(now, driver.zone)
  const others = routeDays({ carrier, driver, now }).filter(({ routeDay }) => routeDay !== today)
  const items = planTrip(driver, today, carrier.road, { firstID: carrier.lastID + 1 })
  carrier.lastID += items.length
  carrier.routes[driver.id] = [...others, ...items]
  carrier.calledUp.push(driver.id)
}

export const findStop = (call: Call, id: unknown) =>
  routeDays(call).find(({ RouteDetailID }) => RouteDetailID === Number(id))

/** Adds a stop to a day, in the order of the times at which stops are due. Undefined if the day has no route. */
export function addStop(call: Call, place: Place, at: number, WorkName: string): RouteItem | undefined {
  const { carrier, driver } = call
  const items = routeDays(call)
  const routeDay = setToMidnightTz(at, driver.zone)
  const day = items.filter((item) => item.routeDay === routeDay)
  if (day.length === 0) return undefined

  const due = clockText(at, driver.zone).slice(11, 16)
  const { RouteID, date } = day[0]
  const id = nextID(carrier)
  const stop: RouteItem = {
    ...stopAt(place, due),
    ...{ RouteID, routeDay, date, WorkName, RouteDetailID: id, ScheduleID: id },
    JobLocationBased: place.JobLocationBased === NO_PLACE ? NO_PLACE : SOURCE,
  }
  carrier.routes[driver.id] = inOrder([...items, stop])
  return stop
}

export const removeStop = (call: Call, id: number): void => {
  call.carrier.routes[call.driver.id] = routeDays(call).filter(({ RouteDetailID }) => RouteDetailID !== id)
}

export function reschedule(call: Call, id: number, due: string): void {
  const items = routeDays(call).map((item) => (item.RouteDetailID === id ? { ...item, due } : item))
  call.carrier.routes[call.driver.id] = inOrder(items)
}

/** Sorts stops by time. "Start of Route" comes first and "End of Route" last, even if another stop is due at 00:00. */
const inOrder = (items: RouteItem[]) => {
  const place = ({ JobName, due }: RouteItem) =>
    ({ 'Start of Route': '0', 'End of Route': '9' })[JobName] ?? `1 ${due}`
  return items.toSorted(
    (one, other) => one.routeDay - other.routeDay || place(one).localeCompare(place(other)),
  )
}
