import { DAY_UNIX } from '../../../src/core/text/units.ts'
import {
  calendarOf,
  dayDelta,
  type HomeZone,
  instantOf,
  setToMidnightTz,
} from '../../../src/core/time/clock.ts'
import { ROADS, type RoadName } from '../../truck/roads.ts'
import type { Driver } from '../company.ts'
import {
  BORDER,
  CUSTOMER,
  LIVESTOCK,
  NO_PLACE,
  PLACES,
  type Place,
  SOURCE,
  type Stay,
  YARD,
} from '../places.ts'
import { isShortHaul, staysOf } from './trips.ts'

/** A stop of a driver's day. Clock times are the home terminal's; a time that hasn't come is an empty text. */
export type RouteItem = Place & {
  RouteID: number
  RouteDetailID: number
  ScheduleID: number
  routeDay: number
  /** "2026-06-10" */
  date: string
  /** "07:30" */
  due: string
  ScheduleDescription: string
  /** "1" for a commodity's origin and for a reporting location. */
  WorkName: string
  /** The cycles that hold after a border: into the US, into Canada. */
  USCycle?: number
  NonUSCycle?: number
  /** "2026-06-10 07:30:00". The next four have the same form. */
  ItemStart: string
  ItemArrive: string
  ItemDepart: string
  ItemEnd: string
  /** The arrival, if the driver has entered it in his log himself. */
  ForceArrive: string
  ArriveLAT: string
  ArriveLONG: string
  JobInstructions: string
  /** The names of the stop's documents on the carrier's file server. */
  documents: string[]
  ContactName: string
  StopNotes: string
  CheckNum: string
  AmountPaid: number
  Signed: 'Y' | 'N'
  PictureID: number
}

/** The id of a driver's log day and of its route. */
export const routeID = (driver: Driver, day: number) =>
  (driver.id % 1000) * 1000 + (Math.round(day / DAY_UNIX) % 1000)

const DAYS_BEFORE = 14
const WEEKEND = [0, 6]

/** The routes of the days that the drivers' first logs tell of. */
export function pastRoutes(driver: Driver, now: number): RouteItem[] {
  const today = setToMidnightTz(now, driver.zone)
  return Array.from({ length: DAYS_BEFORE }, (_, index) => {
    const day = dayDelta(today, index - DAYS_BEFORE, driver.zone)
    const stays = WEEKEND.includes(calendarOf(day, driver.zone).weekDay) ? [] : staysOf(driver)
    return worked(planDay(driver, day, stays.map(stopOfStay), PLACES[driver.home]), stays)
  }).flat()
}

/**
 * The stops of a day on the road. It ends where the road does; a usual day ends at the driver's home terminal. If the day
 * before has ended at the far end of this road, its stops lie on the way back.
 */
export function planTrip(
  driver: Driver,
  day: number,
  road?: RoadName,
  { firstID, before }: { firstID?: number; before?: Position } = {},
): RouteItem[] {
  const stops = staysOf(driver, road).map(stopOfStay)
  if (!road) return planDay(driver, day, stops, PLACES[driver.home], firstID)
  const [start, end] = [ROADS[road][0], ROADS[road].at(-1)!].map(([, JobLat, JobLon]) => ({ JobLat, JobLon }))
  const isWayBack = before?.JobLat === end.JobLat && before.JobLon === end.JobLon
  if (!isWayBack) return planDay(driver, day, stops, end, firstID)
  const back = stops.map(({ due }, index) => ({ due, place: stops.at(-1 - index)!.place }))
  return planDay(driver, day, back, start, firstID)
}

/** A day on which nobody is sent anywhere yet. */
export const openDay = (driver: Driver, day: number): RouteItem[] =>
  planDay(driver, day, [], PLACES[driver.home])

type Position = Pick<Place, 'JobLat' | 'JobLon'>

/** `due` is "HH:MM", by the home terminal's clock. */
export type Planned = { place: Place; due: string }

const stopOfStay = ({ place, arrives }: Stay): Planned => ({ place: PLACES[place], due: arrives })

/**
 * `firstID`: the id of the first stop. A day that is planned anew needs new ids: the phone knows its old stops by the
 * old ones.
 */
function planDay(
  driver: Driver,
  routeDay: number,
  stops: Planned[],
  end: Position,
  firstID = routeID(driver, routeDay) * 10,
): RouteItem[] {
  const RouteID = routeID(driver, routeDay)
  const date = clockText(routeDay, driver.zone).slice(0, 10)
  return [
    endItem('Start of Route', '00:00', PLACES[driver.home]),
    ...stops.map(plannedStop),
    endItem('End of Route', '23:59', end),
  ].map((item, index) => {
    const RouteDetailID = firstID + index
    return { ...item, RouteID, routeDay, date, RouteDetailID, ScheduleID: item.JobID && RouteDetailID }
  })
}

const endItem = (name: string, due: string, { JobLat, JobLon }: Position): RouteItem => ({
  ...EMPTY_ITEM,
  JobLat,
  JobLon,
  due,
  JobName: name,
  ScheduleDescription: name,
  JobLocationBased: NO_PLACE,
})

export const stopAt = (place: Place, due: string): RouteItem => ({
  ...EMPTY_ITEM,
  ...place,
  due,
  ScheduleDescription: place.JobName,
})

export function plannedStop({ place, due }: Planned): RouteItem {
  const kind = place.JobLocationBased
  const reports = kind === YARD && isShortHaul()
  return {
    ...stopAt(place, due),
    ...(reports && { JobLocationBased: SOURCE, Polygon: [] }),
    ...(kind === BORDER && INTO_EITHER_COUNTRY),
    ...(kind === CUSTOMER && deliveryTo(place)),
    WorkName: reports || place.CTIDX === LIVESTOCK ? '1' : '0',
  }
}

/** The rules that hold after the border: 70 hours in 8 days in the US, cycle 1 in Canada. */
const INTO_EITHER_COUNTRY = { USCycle: 2, NonUSCycle: 3 }

const deliveryTo = ({ JobID }: Place) => ({
  ScheduleDescription: 'Delivery',
  JobInstructions: 'Check in at the <b>receiving office</b>.',
  documents: [`BOL-${JobID}.pdf`, `Invoice-${JobID}.pdf`],
})

/** Fills in the times of a past day, on which every stop was reached and left on time. */
function worked(items: RouteItem[], stays: Stay[]): RouteItem[] {
  const end = stays.at(-1)?.leaves ?? '05:30'
  const stops = [{ arrives: '05:00', leaves: '05:30' }, ...stays, { arrives: end, leaves: end }]
  return items.map((item, index) => {
    const { arrives, leaves } = stops[index]
    const [ItemStart, ItemArrive, left] = [stops[index - 1]?.leaves ?? arrives, arrives, leaves].map(
      (clock) => `${item.date} ${clock}:00`,
    )
    return { ...item, ItemStart, ItemArrive, ItemDepart: left, ItemEnd: left }
  })
}

export function clockText(time: number, zone: HomeZone): string {
  const { year, month, day, hour, minute, second } = calendarOf(time, zone)
  const twoDigits = (number: number) => String(number).padStart(2, '0')
  return `${[year, month, day].map(twoDigits).join('-')} ${[hour, minute, second].map(twoDigits).join(':')}`
}

const TIMES = ['ItemStart', 'ItemArrive', 'ItemDepart', 'ItemEnd', 'ForceArrive'] as const
type Times = Pick<RouteItem, (typeof TIMES)[number]>

/** The stop as the clock of another home terminal tells its times. A driver may sign in with another one in the middle of his day. */
export function inZone<Item extends Partial<Times>>(item: Item, from: HomeZone, to: HomeZone): Item {
  const times = TIMES.filter((name) => item[name]).map((name) => {
    const [year, month, day, hour, minute, second] = item[name]!.split(/\D/).map(Number)
    return [name, clockText(instantOf({ year, month, day, hour, minute, second }, from), to)]
  })
  return { ...item, ...Object.fromEntries(times) }
}

const EMPTY_ITEM: RouteItem = {
  RouteID: 0,
  RouteDetailID: 0,
  ScheduleID: 0,
  routeDay: 0,
  date: '',
  due: '',
  ScheduleDescription: '',
  JobID: 0,
  JobName: '',
  JobAddress: '',
  JobCity: '',
  JobState: '',
  JobZipcode: '',
  JobLat: 0,
  JobLon: 0,
  JobLocationBased: CUSTOMER,
  Polygon: [],
  CompanyID: 0,
  CTIDX: 0,
  WorkName: '',
  ItemStart: '',
  ItemArrive: '',
  ItemDepart: '',
  ItemEnd: '',
  ForceArrive: '',
  ArriveLAT: '',
  ArriveLONG: '',
  JobInstructions: '',
  documents: [],
  ContactName: '',
  StopNotes: '',
  CheckNum: '',
  AmountPaid: 0,
  Signed: 'N',
  PictureID: 0,
}
