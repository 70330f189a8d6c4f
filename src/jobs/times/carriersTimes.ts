// The phone works out the times of the stops and tells them to the carrier, which sends them back with whatever it answers.
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { nightStop } from '../../location/stops/routeDay.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

const textOf = (time: number) => (time ? formatDate(time, 7) : 'null')

/** What the carrier hears of the times of a stop, with "null" where there is nothing to tell. */
export function timeLine({ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName }: RouteItem) {
  // The items that the phone made for the ends of a day have an empty text there, and no id.
  const work = WorkName || (RouteDetailID ? 'null' : '')
  return [RouteDetailID, ...[ItemStart, ItemArrive, ItemDepart, ItemEnd].map(textOf), work].join('|')
}

/** No answer is under way for longer. */
const LONGEST_ANSWER = MINUTE

/** The line that the carrier holds of each stop, by `RouteDetailID`, and when the phone told it; 0 where it didn't. */
const carriers = record(() => ({ known: new Map<number, { line: string; toldAt: number }>() }))

export function noteTold(lines: string[]): void {
  for (const line of lines) {
    const id = Number(line.split('|')[0])
    if (carriers.known.get(id)?.line !== line) carriers.known.set(id, { line, toldAt: Date.now() })
  }
}

export function noteHeard(stop: RouteItem): void {
  carriers.known.set(stop.RouteDetailID, { line: timeLine(stop), toldAt: 0 })
}

type Times = Pick<RouteItem, 'ItemStart' | 'ItemArrive' | 'ItemDepart'>

const reached = ({ ItemStart, ItemArrive, ItemDepart }: Times) =>
  [ItemStart, ItemArrive, ItemDepart].findLastIndex((time) => time > 0)

/** Since this phone last told of the stop, the driver has gone on with another one. */
export const isBehindCarrier = (held: RouteItem, told: Times) =>
  !carriers.known.has(held.RouteDetailID) && reached(told) > reached(held) && !isNightsStay(held, told)

/** He stood there in the night, for the day before. This phone told so itself, and may have taken it back before it was restarted. */
function isNightsStay({ JobID, routeDay }: RouteItem, { ItemArrive, ItemDepart }: Times): boolean {
  const stay = nightStop(routeDay)
  return stay?.JobID === JobID && Math.abs(stay.ItemArrive - ItemArrive) < SECOND && !ItemDepart
}

/** The driver has come or gone since the carrier heard of him. */
export const isUntold = (stop: RouteItem) =>
  !stopActive(stop) && carriers.known.get(stop.RouteDetailID)?.line !== timeLine(stop)

/**
 * The carrier's times of this stop are old: the driver has come or gone since it heard of him, or since it wrote an answer
 * that only comes now.
 */
export function isAheadOfCarrier(stop: RouteItem, told: Times): boolean {
  if (isBehindCarrier(stop, told)) return false
  const { toldAt = 0 } = carriers.known.get(stop.RouteDetailID) ?? {}
  return isUntold(stop) || (!stopActive(stop) && timeSince(toldAt) < LONGEST_ANSWER)
}
