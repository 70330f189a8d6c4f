import { hearOf } from '../../location/stops/routeDay.ts'
import { stopOf } from '../../records/route/jobList.ts'
import { listOf, objectOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { stopTimesOf } from '../route/readRouteItem.ts'
import { isBehindCarrier, noteHeard } from './carriersTimes.ts'

/**
 * Takes the carrier's times of the stops where this phone hasn't told of them. `travelled`: to this one the driver has just
 * set out. False when they are no news.
 */
export function mergeRouteTimes({ JOBS }: Reply, travelled = 0): boolean {
  const news = listOf(JOBS)
    .map(objectOf)
    .flatMap((row) => {
      const stop = stopOf(wholeOf(row.RouteDetailID))
      if (!stop) return []
      const told = { ...stop, ...stopTimesOf(row, stop) }
      if (stop.RouteDetailID === travelled)
        Object.assign(stop, { ItemStart: told.ItemStart, saidStart: told.ItemStart })
      return isBehindCarrier(stop, told) ? [told] : []
    })
  for (const stop of news) noteHeard(stop)
  return hearOf(news)
}
