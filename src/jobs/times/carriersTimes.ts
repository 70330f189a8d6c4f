// The phone works out the stops' times and tells the carrier. The carrier sends them back with its answers, often an older state:
// this file tells whose are newer.
import { record } from '../../core/record.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

const textOf = (time: number) => (time ? formatDate(time, 'YYYY-MM-DD HH:mm:ss') : 'null')

export type StopTimes = Pick<
  RouteItem,
  'RouteDetailID' | 'ItemStart' | 'ItemArrive' | 'ItemDepart' | 'ItemEnd' | 'WorkName'
>

/** A stop's times as the carrier is told them: "812|2026-06-10 07:00:00|2026-06-10 07:40:00|null|null|null". */
export function timeLine({ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName }: StopTimes) {
  // The first and last item of a day that the phone made have no id, and an empty text here.
  const work = WorkName || (RouteDetailID ? 'null' : '')
  return [RouteDetailID, ...[ItemStart, ItemArrive, ItemDepart, ItemEnd].map(textOf), work].join('|')
}

const carriers = record(() => ({
  /** The line that the carrier last had of each stop, by `RouteDetailID`, as far as this phone knows. */
  known: new Map<number, string>(),
  /** Stops of which this phone knows only what the driver's other phone has told: that may tell more. */
  heard: new Set<number>(),
}))

const idOf = (line: string) => Number(line.split('|')[0])
const visitOf = (line = '') => line.split('|').slice(2, 4).join('|')

export function noteTold(lines: string[]): void {
  for (const line of lines) {
    if (visitOf(line) !== visitOf(carriers.known.get(idOf(line)))) noteOwn(idOf(line))
    carriers.known.set(idOf(line), line)
  }
}

export function noteHeard(stop: RouteItem): void {
  noteTold([timeLine(stop)])
  carriers.heard.add(stop.RouteDetailID)
}

/** The driver has said something of the stop on this phone: from now on it knows best. */
export const noteOwn = (id: number) => carriers.heard.delete(id)

const reached = ({ ItemStart, ItemArrive, ItemDepart }: RouteItem) =>
  [ItemStart, ItemArrive, ItemDepart].findLastIndex((time) => time > 0)

/**
 * Whether the carrier knows more of the stop than this phone: the driver has worked with another one. Never so for a stop whose
 * times this phone has told as its own.
 */
export const isBehindCarrier = (held: RouteItem | undefined, theirs: RouteItem) =>
  !isOwn(theirs) && (!held || reached(theirs) > reached(held))

const isOwn = ({ RouteDetailID: id }: RouteItem) => carriers.known.has(id) && !carriers.heard.has(id)

export const isUntold = (stop: RouteItem) =>
  !stopActive(stop) && visitOf(carriers.known.get(stop.RouteDetailID)) !== visitOf(timeLine(stop))
