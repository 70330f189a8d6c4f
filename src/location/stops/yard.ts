import { signal } from '../../core/signal.ts'
import { YARD } from '../../records/route/jobList.ts'
import type { Route } from './stopTimes.ts'

/** Said with each position: the driver is in a yard of his route, or has left the last one. */
export const yardNoticed = signal<'in yard' | 'left yard'>()

/** Metres a second, 32 km/h: nobody goes faster in a yard. */
const ON_HIS_WAY = 9

/** The speed may come from the truck's engine, which tells it also without satellites. */
export function noticeYard(route: Route, speed = 0): void {
  const been = route.slice(1, -1).filter(({ ItemArrive }) => ItemArrive)
  const until = been.map(({ ItemDepart }) => ItemDepart || Infinity)
  const isLast = (index: number) => until[index] === Math.max(...until)
  const yard = been.find(({ JobLocationBased }, index) => JobLocationBased === YARD && isLast(index))
  // The speed counts first: after midnight, or when the office has planned anew, the route may not know that he left a yard.
  if (speed > ON_HIS_WAY || yard?.ItemDepart) yardNoticed.emit('left yard')
  else if (yard) yardNoticed.emit('in yard')
}
