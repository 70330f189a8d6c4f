import { updateSourceDayList } from '../../jobs/made/sourceOrder.ts'
import { tellNotStored } from '../../manifest/sources/tellNotStored.ts'
import { filterWeekDays } from '../../records/route/jobList.ts'

export const moveSourceUp = (RouteDetailID: number) => move(RouteDetailID, -1)
export const moveSourceDown = (RouteDetailID: number) => move(RouteDetailID, 1)

async function move(RouteDetailID: number, by: -1 | 1): Promise<void> {
  const order = filterWeekDays().map((source) => source.RouteDetailID)
  const place = order.indexOf(RouteDetailID)
  const other = order[place + by]
  if (place < 0 || other === undefined) return
  const moved = order.with(place, other).with(place + by, RouteDetailID)
  if (!(await updateSourceDayList(moved))) tellNotStored()
}
