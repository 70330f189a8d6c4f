import { officeFirst } from '../../papers/upload/officeFirst.ts'
import { stopOf } from '../../records/route/jobList.ts'
import { getJobs } from './getJobs.ts'

/** A waiting row that names its stop by the id which that had when the driver was there. */
type OfStop = { routedetailid: number | null }

const isRouteHeard = officeFirst(() => getJobs({ fullJobComm: true }))

/**
 * The rows that can be sent now. The phone hears first whether the office has planned the day anew, as the stops have other ids then, and `read` is
 * called again. Without an answer, the rows of stops wait.
 */
export async function withSettledStops<Row extends OfStop>(read: () => Promise<Row[]>): Promise<Row[]> {
  const rows = await read()
  const others = rows.filter(({ routedetailid }) => Number(routedetailid) <= 0)
  if (others.length === rows.length) return rows
  return (await isRouteHeard()) ? read() : others
}

/** The row as the carrier is told it: with its stop's present ids. The ones before it may have taken an hour to send. */
export function withPresentIDs<Row extends OfStop>(row: Row): Row {
  const stop = stopOf(Number(row.routedetailid))
  return stop ? { ...row, routedetailid: stop.RouteDetailID, scheduleid: stop.ScheduleID } : row
}
