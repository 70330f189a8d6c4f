import { isShortHaulBuild } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { END_OF_ROUTE, jobList, type RouteItem, START_OF_ROUTE } from '../../records/route/jobList.ts'
import type { Place } from './changes/withRouteChanges.ts'
import { addStopByItself } from './stops.ts'
import { uploadRouteChanges } from './upload/stopUpload.ts'

/** After the start of the day's route. */
const DUE = 8 * HOUR

/**
 * A short-haul driver must have a place to report to on every day. Route days without a stop get the place of his latest stop, or
 * else the home terminal.
 */
export async function createMissingReportingLocations(): Promise<void> {
  const items = jobList.joblistAll
  const place = usualPlace(items)
  if (!isShortHaulBuild() || !place) return
  for (const { ScheduleDate } of startsOfEmptyDays(items))
    await addStopByItself(place, { at: ScheduleDate + DUE, workName: place.WorkName || '0' })
  void uploadRouteChanges()
}

const isNamed = (item: RouteItem | undefined, name: string) => item?.JobName === name

const usualPlace = (items: RouteItem[]): Place | undefined =>
  items.findLast(({ JobID }) => JobID !== 0) ??
  referenceLists.activejobs.find(({ JobName }) => JobName.trim() === 'Home Terminal')

const startsOfEmptyDays = (items: RouteItem[]) =>
  items.filter((item, index) => isNamed(item, START_OF_ROUTE) && isNamed(items[index + 1], END_OF_ROUTE))
