/*
 * Builds one driver's route for the day that holds a given time: a start, two deliveries and an
 * end. The driver's kind of work picks the deliveries from a fixed table. Nothing is stored: the
 * ids follow from driver and day alone, so asking twice within a day gives equal stops.
 */
import { calendarOf, setToMidnightTz } from '../../src/core/clock.ts'
import { DAY_UNIX } from '../../src/core/units.ts'
import { type Driver, PLACES, type PlaceName } from './company.ts'
import type { Row } from './holdings.ts'

/** A stop of a driver's day, as the job list brings it. */
export type RouteItem = Row & { RouteID: number; RouteDetailID: number; routeDay: number }

/**
 * A stop's position here gives its id, so reordering a list renumbers its stops.
 */
const STOPS: Record<Driver['drives'], [PlaceName, hour: string][]> = {
  regional: [
    ['grocer', '07:30'],
    ['lumber', '10:30'],
  ],
  teamDay: [
    ['paper', '10:00'],
    ['steel', '12:45'],
  ],
  teamNight: [
    ['steel', '17:45'],
    ['paper', '20:15'],
  ],
  ontario: [
    ['dairy', '08:30'],
    ['produce', '11:30'],
  ],
}

/** The id of a driver's log day and of its route. */
export const routeID = (driver: Driver, day: number) =>
  (driver.id % 1000) * 1000 + (Math.round(day / DAY_UNIX) % 1000)

/** The route day that holds this time. */
export function routeOf(driver: Driver, now: number): RouteItem[] {
  const routeDay = setToMidnightTz(now, driver.zone)
  const { year, month, day } = calendarOf(now, driver.zone)
  // Padding turns 12 June 2024 into "06/12/2024".
  const date = [month, day, year].map((part) => String(part).padStart(2, '0')).join('/')
  const RouteID = routeID(driver, routeDay)
  const end = (JobName: string, RouteDetailID: number, hour: string): RouteItem => ({
    ...EMPTY_ITEM,
    RouteID,
    RouteDetailID,
    routeDay,
    JobName,
    JobLocationBased: 1,
    ScheduleDate: `${date} ${hour}`,
    ScheduleDescription: JobName,
  })

  // Later spreads win: the place overrides the blanks, and the route's own fields override both.
  const stops = STOPS[driver.drives].map(
    ([place, hour], index): RouteItem => ({
      ...EMPTY_ITEM,
      ...PLACES[place],
      RouteID,
      RouteDetailID: RouteID * 10 + index + 1,
      ScheduleID: RouteID * 10 + index + 1,
      routeDay,
      ScheduleDate: `${date} ${hour}`,
      ScheduleDescription: 'Delivery',
      JobInstructions: 'Check in at the <b>receiving office</b>.',
    }),
  )
  // With RouteID 234886 and two stops the ids run from 2348860 to 2348863. Nine stops would reach
  // the next day's first id.
  const last = RouteID * 10 + stops.length + 1
  return [end('Start of Route', RouteID * 10, '00:00'), ...stops, end('End of Route', last, '23:59')]
}

/**
 * Spreading copies only the top level, so items share this Polygon array unless their place brings
 * one.
 */
const EMPTY_ITEM = {
  ScheduleID: 0,
  JobID: '',
  JobName: '',
  JobAddress: '',
  JobCity: '',
  JobState: '',
  JobZipcode: '',
  JobLat: 0,
  JobLon: 0,
  JobLocationBased: 0,
  Polygon: [],
  ScheduleDone: 0,
  WorkName: '',
  ItemStart: '',
  ItemArrive: '',
  ItemDepart: '',
  ItemEnd: '',
  ForceArrive: '',
  JobInstructions: '',
  Signed: 'N',
  PictureID: 0,
  TotalSecondsClockedIn: 0,
}
