// The phone works out the times of the stops and tells them to the carrier, which sends them back with whatever it answers.
import { record } from '../../core/record.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { listOf, objectOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { stopTimesOf } from '../route/readRouteItem.ts'
import { timeLine } from './timeList.ts'

/** The line that the carrier holds of each stop, by `RouteDetailID`. */
const carriers = record(() => ({ lines: new Map<number, string>() }))

export function noteTold(lines: string[]): void {
  for (const line of lines) carriers.lines.set(Number(line.split('|')[0]), line)
}

/** The carrier's times of this stop are old: the driver has come or gone since it heard of him. */
export const isAheadOfCarrier = (stop: RouteItem) =>
  !stopActive(stop) && carriers.lines.get(stop.RouteDetailID) !== timeLine(stop)

/** Takes the carrier's times, where the phone has no newer ones. Of the stop that the driver has just `reported` they count. */
export function mergeRouteTimes({ JOBS }: Reply, reported = 0): void {
  for (const row of listOf(JOBS).map(objectOf)) {
    const stop = stopOf(wholeOf(row.RouteDetailID))
    if (!stop || (stop.RouteDetailID !== reported && isAheadOfCarrier(stop))) continue
    const { ForceArrive: _, ...times } = stopTimesOf(row, stop)
    // Without its start, no search would find the stop where the driver is.
    Object.assign(stop, { ...times, ItemStart: times.ItemStart || times.ItemArrive })
    noteTold([timeLine(stop)])
  }
}
