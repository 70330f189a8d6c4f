import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { listOf, objectOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { timesHeard } from '../route/readRouteItem.ts'
import { isAheadOfCarrier, noteHeard, timeLine } from './carriersTimes.ts'

/**
 * Takes the carrier's times of the stops, where the phone has no newer ones. Of the stop that the driver has just
 * `reported` they count in any case. False when they are what the phone has.
 */
export function mergeRouteTimes({ JOBS }: Reply, reported = 0): boolean {
  let isNews = false
  for (const row of listOf(JOBS).map(objectOf)) {
    const stop = stopOf(wholeOf(row.RouteDetailID))
    if (!stop) continue
    const { ForceArrive: _, ...times } = timesHeard(row, stop)
    if (stop.RouteDetailID !== reported && isAheadOfCarrier(stop, times)) continue
    if (takeTimes(stop, times)) isNews = true
  }
  return isNews
}

function takeTimes(stop: RouteItem, times: Pick<RouteItem, 'ItemStart' | 'ItemArrive'>): boolean {
  const before = timeLine(stop)
  // Without its start, no search would find the stop where the driver is.
  Object.assign(stop, { ...times, ItemStart: times.ItemStart || times.ItemArrive })
  noteHeard(stop)
  return timeLine(stop) !== before
}
