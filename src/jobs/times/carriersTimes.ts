// The phone works out the times of the stops and tells them to the carrier, which sends them back with whatever it answers.
import { record } from '../../core/record.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

const textOf = (time: number) => (time ? formatDate(time, 7) : 'null')

/** What the carrier hears of the times of a stop, with "null" where there is nothing to tell. */
export function timeLine({ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName }: RouteItem) {
  // The items that the phone made for the ends of a day have an empty text there, and no id.
  const work = WorkName || (RouteDetailID ? 'null' : '')
  return [RouteDetailID, ...[ItemStart, ItemArrive, ItemDepart, ItemEnd].map(textOf), work].join('|')
}

/** The line that the carrier holds of each stop, by `RouteDetailID`, where the phone knows it. */
const carriers = record(() => ({ known: new Map<number, string>() }))

export function noteTold(lines: string[]): void {
  for (const line of lines) carriers.known.set(Number(line.split('|')[0]), line)
}

export const noteHeard = (stop: RouteItem) => noteTold([timeLine(stop)])

type Times = Pick<RouteItem, 'ItemStart' | 'ItemArrive' | 'ItemDepart'>

const reached = ({ ItemStart, ItemArrive, ItemDepart }: Times) =>
  [ItemStart, ItemArrive, ItemDepart].findLastIndex((time) => time > 0)

/** Since this phone last told of the stop, the driver has gone on with another one. */
export const isBehindCarrier = (held: RouteItem | undefined, told: Times) =>
  !held || (!carriers.known.has(held.RouteDetailID) && reached(told) > reached(held))

/** The driver has come or gone since the carrier heard of him. */
export const isUntold = (stop: RouteItem) =>
  !stopActive(stop) && carriers.known.get(stop.RouteDetailID) !== timeLine(stop)
