import { calendarOf, instantOf, setToMidnightTz } from '../../../core/time/clock.ts'
import { LAST_SERVER_ID, type Location, referenceLists } from '../../../records/carrier/referenceLists.ts'
import { AG_SOURCE, jobList, type RouteItem, START_OF_ROUTE } from '../../../records/route/jobList.ts'
import { STOP_MOVED, STOP_REMOVED } from '../../../records/rows/route/unscheduledstop.ts'
import { emptyRouteDay, routeItem } from '../../route/routeItem.ts'
import type { RouteChange } from './routeChanges.ts'

export type Place = Pick<Location, 'JobID' | 'JobName' | 'JobLat' | 'JobLon'> & Partial<RouteItem>

/** A location of the carrier's list. If it has left that, the driver took it over from a stop of another day. */
export const knownPlace = (jobID: number): Place | undefined =>
  referenceLists.activejobs.find(({ JobID }) => JobID === jobID) ??
  jobList.joblistAll.find(({ JobID }) => JobID === jobID)

/** The route days with the driver's changes. Changes that are in them already do nothing. */
export const withRouteChanges = (
  items: RouteItem[],
  changes: RouteChange[],
  placeOf: (jobID: number) => Place | undefined,
): RouteItem[] =>
  changes.reduce((changed, change) => {
    const { type, stopID: stop, jobid } = change
    if (!stop) return changed
    if (type === STOP_REMOVED) return changed.filter(({ RouteDetailID }) => RouteDetailID !== stop)
    if (type === STOP_MOVED)
      return changed.map((item) => (item.RouteDetailID === stop ? moved(item, change) : item))
    const isKnown = changed.some(({ RouteDetailID }) => RouteDetailID === stop)
    const place = jobid && !isKnown && placeOf(jobid)
    return place ? withStop(changed, stopOf(change, place)) : changed
  }, items)

function moved(item: RouteItem, { newTime }: RouteChange): RouteItem {
  const [hour, minute] = (newTime ?? '').split(':').map(Number)
  return { ...item, ScheduleDate: instantOf({ ...calendarOf(item.routeDay), hour, minute }) }
}

/** A new stop at a place. If that is a stop of another day, only its name, address and position are taken over. */
function stopOf({ stoptime, stopID, workName }: RouteChange, place: Place): RouteItem {
  const { JobID, JobName, JobAddress, JobCity, JobState, JobZipcode, JobLat, JobLon, Polygon } =
    routeItem(place)
  return routeItem({
    ...{ JobID, JobName, JobAddress, JobCity, JobState, JobZipcode, JobLat, JobLon, Polygon },
    RouteDetailID: stopID ?? 0,
    routeDay: setToMidnightTz(stoptime),
    ScheduleDate: stoptime,
    ScheduleDescription: JobName,
    JobLocationBased: AG_SOURCE,
    WorkName: workName ?? '',
  })
}

/** Puts the stop behind the first item of its day, which is no stop. Makes the day if it isn't there. */
function withStop(items: RouteItem[], stop: RouteItem): RouteItem[] {
  const { routeDay } = stop
  const day = items.findIndex((item) => item.routeDay === routeDay)
  if (day < 0) {
    const [start, end] = madeRouteDay(items, routeDay)
    return [...items, start, { ...stop, RouteID: start.RouteID }, end]
  }
  const start = items.findIndex((item) => item.routeDay === routeDay && item.JobName === START_OF_ROUTE)
  return items.toSpliced(start < 0 ? day : start + 1, 0, { ...stop, RouteID: items[day].RouteID })
}

const FIRST_AND_LAST_HOUR: [number, number] = [4, 21]

/** A day without stops, for one that the carrier hasn't sent. Its route has an id of the phone's. */
export function madeRouteDay(items: RouteItem[], routeDay: number): RouteItem[] {
  const last = items.reduce((id, { RouteID }) => Math.max(id, RouteID), LAST_SERVER_ID)
  return emptyRouteDay(routeDay, FIRST_AND_LAST_HOUR, last + 1)
}
