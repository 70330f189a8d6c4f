import { signal } from '../../core/signal.ts'
import { YARD } from '../../records/route/jobList.ts'
import { isArrived, type Route } from './stopTimes.ts'

/** Said with each position: the driver is in a yard of his route, or has left the last one. */
export const yardNoticed = signal<'in yard' | 'left yard'>()

/** Metres a second, 32 km/h: nobody goes faster in a yard. */
const ON_HIS_WAY = 9

/** The speed comes from the truck's engine, which tells it also without satellites. */
export function noticeSpeed(metersPerSecond: number): void {
  if (metersPerSecond > ON_HIS_WAY) yardNoticed.emit('left yard')
}

export function noticeYard(route: Route, speed = 0): void {
  // The speed counts first: after midnight, or when the office has planned anew, the route may not know that he left a yard.
  if (speed > ON_HIS_WAY) yardNoticed.emit('left yard')
  else if (isInYard(route)) yardNoticed.emit('in yard')
  else if (hasLeftYard(route)) yardNoticed.emit('left yard')
}

const stopsOf = (route: Route) => route.slice(1, -1)

const isInYard = (route: Route) =>
  stopsOf(route).some((stop) => stop.JobLocationBased === YARD && isArrived(stop))

function hasLeftYard(route: Route): boolean {
  const lastLeft = Math.max(0, ...stopsOf(route).map(({ ItemDepart }) => ItemDepart))
  const last = stopsOf(route).find(({ ItemDepart }) => ItemDepart > 0 && ItemDepart === lastLeft)
  return last?.JobLocationBased === YARD
}
