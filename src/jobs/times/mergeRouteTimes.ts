import { hearOf } from '../../location/stops/routeDay.ts'
import { stopOf } from '../../records/route/jobList.ts'
import { listOf, objectOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { stopTimesOf } from '../route/readRouteItem.ts'
import { isBehindCarrier, noteHeard } from './carriersTimes.ts'

/**
 * Takes over the carrier's times of those stops of which it knows more than this phone. `travelled`: the stop to which the driver
 * has just said that he is on his way. False if no time has changed.
 */
export function mergeRouteTimes({ JOBS }: Reply, travelled = 0): boolean {
  const news = listOf(JOBS)
    .map(objectOf)
    .flatMap((row) => {
      const stop = stopOf(wholeOf(row.RouteDetailID))
      if (!stop) return []
      const theirs = { ...stop, ...stopTimesOf(row, stop) }
      if (stop.RouteDetailID === travelled)
        Object.assign(stop, { ItemStart: theirs.ItemStart, saidStart: theirs.ItemStart })
      return isBehindCarrier(stop, theirs) ? [theirs] : []
    })
  for (const stop of news) noteHeard(stop)
  return hearOf(news)
}
