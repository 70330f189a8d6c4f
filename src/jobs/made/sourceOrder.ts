import { padNum2 } from '../../core/time/dateTexts.ts'
import { jobList, sourcesOf } from '../../records/route/jobList.ts'
import { STOP_MOVED } from '../../records/rows/route/unscheduledstop.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { tellNotStored } from '../tellNotStored.ts'
import { queueRouteChanges, type RouteChange } from './changes/routeChanges.ts'
import { withRouteChanges } from './changes/withRouteChanges.ts'
import { opensDay } from './opensDay.ts'

/** Puts a log day's sources into the driver's `order`, given by their ids. Each is due an hour after the one before it. */
export async function orderSources(day: number, order: number[]): Promise<void> {
  if (!(await opensDay(day))) return
  const sources = sourcesOf(day)
  const changes = order.flatMap((id, place): RouteChange[] => {
    const source = sources.find(({ RouteDetailID }) => RouteDetailID === id)
    if (!source) return []
    // Each of these changes has a time of its own.
    const stoptime = Date.now() + place + 1
    return [
      { type: STOP_MOVED, stopID: id, routeid: source.RouteID, stoptime, newTime: `${dueAt(place)}:00` },
    ]
  })
  if (!(await queueRouteChanges(changes))) return void tellNotStored()
  setRouteDays(withRouteChanges(jobList.joblistAll, changes, () => undefined))
}

const FIRST_HOUR = 7
const LAST_HOUR = 23

/** The first at 7:00, the next at 8:00. When the day's hours are used up, further sources follow by the minute: 23:01, 23:02. */
export function dueAt(place: number): string {
  const hour = FIRST_HOUR + place
  return hour <= LAST_HOUR ? `${padNum2(hour)}:00` : `${LAST_HOUR}:${padNum2(Math.min(hour - LAST_HOUR, 59))}`
}
