/*
 * Moves a source one place within its day by swapping it with its neighbour and handing the whole
 * new order to orderSources.
 */
import { orderSources } from '../../jobs/made/sourceOrder.ts'
import { type RouteItem, sourcesOf } from '../../records/route/jobList.ts'

export const moveSourceUp = (source: RouteItem) => move(source, -1)
export const moveSourceDown = (source: RouteItem) => move(source, 1)

async function move({ RouteDetailID, routeDay }: RouteItem, by: -1 | 1): Promise<void> {
  const order = sourcesOf(routeDay).map((source) => source.RouteDetailID)
  const place = order.indexOf(RouteDetailID)
  const other = order[place + by]
  // At either end there is no neighbour, so nothing happens.
  if (place < 0 || other === undefined) return
  // Each with() returns a copy. Moving C up in A, B, C gives A, B, B, then A, C, B.
  await orderSources(routeDay, order.with(place, other).with(place + by, RouteDetailID))
}
