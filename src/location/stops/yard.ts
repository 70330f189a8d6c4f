import { signal } from '../../core/signal.ts'
import { YARD } from '../../records/route/jobList.ts'
import { isArrived, type Route } from './stopTimes.ts'

/** With each position: the driver is in a yard of his route, or the last stop that he left was one. */
export const yardNoticed = signal<'in yard' | 'left yard'>()

export function noticeYard(route: Route): void {
  if (yardMoveLocation(route)) yardNoticed.emit('in yard')
  else if (leftYardLocation(route)) yardNoticed.emit('left yard')
}

const stopsOf = (route: Route) => route.slice(1, -1)

const yardMoveLocation = (route: Route) =>
  stopsOf(route).some((stop) => stop.JobLocationBased === YARD && isArrived(stop))

function leftYardLocation(route: Route): boolean {
  const lastLeft = Math.max(0, ...stopsOf(route).map(({ ItemDepart }) => ItemDepart))
  const last = stopsOf(route).find(({ ItemDepart }) => ItemDepart > 0 && ItemDepart === lastLeft)
  return last?.JobLocationBased === YARD
}
