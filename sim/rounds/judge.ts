import { MINUTE } from '../../src/core/text/units.ts'
import { instantOf } from '../../src/core/time/clock.ts'
import { SOURCE } from '../carrier/places.ts'
import type { RouteItem } from '../carrier/route/routeDays.ts'
import { timeText } from '../weeks/week.ts'
import { dateText, type Visit, type Week } from './driver.ts'

/** The track has a point every two minutes, and it takes two positions to leave. */
const TOLERANCE = 4 * MINUTE
/** From his tap until the carrier notes it. */
const TAP = 30_000

const timeOf = (text: string) => {
  const [year, month, day, hour, minute, second] = text.split(/\D/).map(Number)
  return text ? instantOf({ year, month, day, hour, minute, second }) : 0
}

const names = (stops: { JobName: string }[]) => stops.map(({ JobName }) => JobName).toSorted()

/** What is wrong with the days that the office has planned, as the carrier holds them. */
export function faultsOf(week: Week, until: number): string[] {
  const items = week.carrier.holdings.routes[week.driver.id]
  const days = [...new Set(week.planned.map(({ day }) => day))].filter((day) => day <= until).toSorted()
  let carriedOn: string[] = []
  return days.flatMap((day) => {
    const planned = names(
      week.planned.filter((plan) => plan.day === day).flatMap(({ stops }) => stops.map(({ place }) => place)),
    )
    const stops = items.filter((item) => item.routeDay === day && item.JobID !== 0)
    const due = planned.length > 0 ? planned : carriedOn
    const found = names(stops)
    carriedOn = names(stops.filter(({ JobLocationBased }) => JobLocationBased === SOURCE))
    const faults = String(found) === String(due) ? [] : [`has ${found} in place of ${due}`]
    const visited = week.visits.filter((visit) => visit.day === day)
    return [...faults, ...visited.flatMap((visit) => faultsOfVisit(visit, stops))].map(
      (fault) => `${dateText(day)} ${fault}`,
    )
  })
}

function faultsOfVisit(visit: Visit, stops: RouteItem[]): string[] {
  const stop = stops.find(({ JobID }) => JobID === visit.place.JobID)
  if (!stop) return []
  return [
    faultOfTime('arrival', timeOf(stop.ItemArrive), visit.arrivedAt, visit.saidArrival, isFound(visit)),
    faultOfTime('departure', timeOf(stop.ItemDepart), visit.leftAt, visit.saidDeparture, isFound(visit)),
  ]
    .filter((fault) => fault !== undefined)
    .map((fault) => `${stop.JobName}: ${fault}`)
}

/** Where the list has a place wrong, no phone can know that he is there until he says so. */
const isFound = ({ place, saidArrival }: Visit) => !place.JobName.includes('elsewhere') || saidArrival

function faultOfTime(
  name: string,
  held: number,
  lived: number,
  said: number | undefined,
  isKnown: unknown,
): string | undefined {
  const due = said ?? (isKnown ? lived : 0)
  const isRight = due ? Math.abs(held - due) <= (said ? TAP : TOLERANCE) : !held
  return isRight
    ? undefined
    : `${name} ${held ? timeText(held) : 'missing'}, was ${due ? timeText(due) : 'none'}`
}
