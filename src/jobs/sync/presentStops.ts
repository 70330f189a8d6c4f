import { officeFirst } from '../../papers/upload/officeFirst.ts'
import { getJobs } from './getJobs.ts'

const isRouteHeard = officeFirst(() => getJobs({ fullJobComm: true }))

/**
 * For the queues whose rows name a stop. The phone hears first whether the office has planned the day anew, as the stop has another id then.
 * `read` is called again after that. Without an answer, the rows of stops wait.
 */
export async function withPresentStops<Row extends { routedetailid: number | null }>(
  read: () => Promise<Row[]>,
): Promise<Row[]> {
  const rows = await read()
  const isOfStop = ({ routedetailid }: Row) => (routedetailid ?? 0) > 0
  if (!rows.some(isOfStop)) return rows
  return (await isRouteHeard()) ? read() : rows.filter((row) => !isOfStop(row))
}
