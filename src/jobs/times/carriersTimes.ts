// The phone works out the stops' times and tells the carrier. The carrier sends them back with its answers, often an older state:
// this file tells whose are newer.
import { record } from '../../core/record.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

const textOf = (time: number) => (time ? formatDate(time, 'YYYY-MM-DD HH:mm:ss') : 'null')

/** A stop's times as the carrier is told them: "812|2026-06-10 07:00:00|2026-06-10 07:40:00|null|null|null". */
export function timeLine({ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName }: RouteItem) {
  // The first and last item of a day that the phone made have no id, and an empty text here.
  const work = WorkName || (RouteDetailID ? 'null' : '')
  return [RouteDetailID, ...[ItemStart, ItemArrive, ItemDepart, ItemEnd].map(textOf), work].join('|')
}

/** The line that the carrier last had of each stop, by `RouteDetailID`, as far as this phone knows. */
const carriers = record(() => ({ known: new Map<number, string>() }))

export function noteTold(lines: string[]): void {
  for (const line of lines) carriers.known.set(Number(line.split('|')[0]), line)
}

export const noteHeard = (stop: RouteItem) => noteTold([timeLine(stop)])

type Times = Pick<RouteItem, 'ItemStart' | 'ItemArrive' | 'ItemDepart'>

const reached = ({ ItemStart, ItemArrive, ItemDepart }: Times) =>
  [ItemStart, ItemArrive, ItemDepart].findLastIndex((time) => time > 0)

/**
 * Whether the carrier knows more of the stop than this phone: the driver has worked with another one. Never so for a stop whose
 * times this phone has told, or has taken over once.
 */
export const isBehindCarrier = (held: RouteItem | undefined, theirs: Times) =>
  !held || (!carriers.known.has(held.RouteDetailID) && reached(theirs) > reached(held))

export const isUntold = (stop: RouteItem) =>
  !stopActive(stop) && carriers.known.get(stop.RouteDetailID) !== timeLine(stop)
