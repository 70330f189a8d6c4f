import { padNum2 } from '../../core/time/dateTexts.ts'
import { NOT_BEGUN } from '../../location/stops/stopTimes.ts'
import { jobList, type RouteItem, sourcesOf } from '../../records/route/jobList.ts'
import { setupJobListAll } from '../route/dayLists.ts'
import { tellNotStored } from '../tellNotStored.ts'
import { queueRouteChanges, type RouteChange } from './changes/routeChanges.ts'
import { withRouteChanges } from './changes/withRouteChanges.ts'
import { opensDay } from './opensDay.ts'

/**
 * A log day's sources in the order in which the driver will come to them, by their ids: each is due an hour after the one
 * before it. What the track says of their times must be found anew.
 */
export async function updateSourceDayList(day: number, order: number[]): Promise<void> {
  if (!(await opensDay(day))) return
  const sources = sourcesOf(day)
  const changes = order.flatMap((id, place): RouteChange[] => {
    const source = sources.find(({ RouteDetailID }) => RouteDetailID === id)
    if (!source) return []
    const stoptime = Date.now() + place + 1
    return [{ type: 'U', fld2: id, routeid: source.RouteID, stoptime, fld4: `${dueAt(place)}:00` }]
  })
  if (!(await queueRouteChanges(changes))) return void tellNotStored()
  const moved = withRouteChanges(jobList.joblistAll, changes, () => undefined)
  setupJobListAll(
    moved.map((item) => (order.includes(item.RouteDetailID) ? { ...item, ...begunAnew(item) } : item)),
  )
}

const FIRST_HOUR = 7
const LAST_HOUR = 23

/** A day has no more hours than that: further sources follow by the minute. */
export function dueAt(place: number): string {
  const hour = FIRST_HOUR + place
  return hour <= LAST_HOUR ? `${padNum2(hour)}:00` : `${LAST_HOUR}:${padNum2(Math.min(hour - LAST_HOUR, 59))}`
}

/** Only an arrival that the driver entered by hand stays. */
const begunAnew = ({ ForceArrive, ItemStart }: RouteItem): Partial<RouteItem> =>
  ForceArrive
    ? { ItemStart: ItemStart || ForceArrive, ItemArrive: ForceArrive, ItemDepart: 0, ItemEnd: 0 }
    : NOT_BEGUN
