// The phone works out the times of the stops and tells them to the carrier, which sends them back with whatever it answers.
import { record } from '../../core/record.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { timeLine } from './timeList.ts'

/** The line that the carrier holds of each stop, by `RouteDetailID`. */
const carriers = record(() => ({ lines: new Map<number, string>() }))

export function noteTold(lines: string[]): void {
  for (const line of lines) carriers.lines.set(Number(line.split('|')[0]), line)
}

/** The carrier's times of this stop are old: the driver has come or gone since it heard of him. */
export const isAheadOfCarrier = (stop: RouteItem) =>
  !stopActive(stop) && carriers.lines.get(stop.RouteDetailID) !== timeLine(stop)
