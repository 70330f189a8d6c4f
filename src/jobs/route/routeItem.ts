import { calendarOf, instantOf } from '../../core/time/clock.ts'
import { NOT_BEGUN } from '../../location/stops/stopTimes.ts'
import {
  END_OF_ROUTE,
  NOT_LOCATION_BASED,
  type RouteItem,
  START_OF_ROUTE,
} from '../../records/route/jobList.ts'

/** A stop with what is `known` of it, and empty values for the rest. */
export const routeItem = (known: Partial<RouteItem>): RouteItem => ({
  RouteID: 0,
  RouteDetailID: 0,
  ScheduleID: 0,
  routeDay: 0,
  ScheduleDate: 0,
  ScheduleDescription: '',
  JobID: 0,
  JobName: '',
  JobAddress: '',
  JobCity: '',
  JobState: '',
  JobZipcode: '',
  JobLat: 0,
  JobLon: 0,
  JobLocationBased: NOT_LOCATION_BASED,
  Polygon: [],
  ...NOT_BEGUN,
  ForceArrive: 0,
  WorkName: '',
  BRK: '',
  JobInstructions: '',
  ContactName: '',
  StopNotes: '',
  CheckNum: '',
  AmountPaid: 0,
  Signed: 'N',
  PictureID: 0,
  documents: [],
  TotalSecondsClockedIn: 0,
  ...known,
})

/** A route day without stops: only its first and last item, which are due at the two hours. */
export function emptyRouteDay(
  routeDay: number,
  [from, to]: [hour: number, hour: number],
  RouteID = 0,
): RouteItem[] {
  const { year, month, day } = calendarOf(routeDay)
  const end = (name: string, hour: number) =>
    routeItem({
      RouteID,
      routeDay,
      ScheduleDate: instantOf({ year, month, day, hour }),
      JobName: name,
      ScheduleDescription: name,
    })
  return [end(START_OF_ROUTE, from), end(END_OF_ROUTE, to)]
}
