// Photos and signatures name their stop by its id. When the office plans a day anew, the same stop may get another one.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { nameStop, stopNamed } from '../../location/moment.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

/**
 * Call it before the carrier's new list takes the place of the `held` one. The function that it returns, called afterwards, gives each stop with
 * a new id what waits for it, and what the driver has entered there, unless the carrier tells something new of it.
 */
export function followStops(held: RouteItem[]): () => Promise<void> {
  const named = held.map(nameStop)
  return async () => {
    const moved = held.flatMap((before, index) => {
      const stop = stopNamed(named[index])
      return stop && stop.RouteDetailID !== before.RouteDetailID ? [{ before, stop }] : []
    })
    for (const { before, stop } of moved) keepEntries(before, stop)
    await db.transact(
      moved.flatMap(({ before, stop: { RouteDetailID, ScheduleID } }) => {
        const values = [RouteDetailID, before.RouteDetailID, getPeopleID()]
        const isOfStop = 'routedetailid = ?2 AND peopleid = ?3'
        return [
          { sql: `UPDATE signature SET routedetailid = ?1 WHERE ${isOfStop}`, values },
          {
            sql: `UPDATE picture SET routedetailid = ?1, scheduleid = ?4 WHERE ${isOfStop}`,
            values: [...values, ScheduleID],
          },
        ]
      }),
    )
  }
}

const NOTHING_TOLD = JSON.stringify({
  ContactName: '',
  StopNotes: '',
  CheckNum: '',
  AmountPaid: 0,
  Signed: 'N',
})

/** What the driver has entered, and not what the carrier told, goes over: of two visits that the office has made one, each keeps its own. */
function keepEntries(before: RouteItem, stop: RouteItem): void {
  if (before.toldDelivery !== stop.toldDelivery) return
  const told: Partial<RouteItem> = JSON.parse(before.toldDelivery ?? NOTHING_TOLD)
  const { ContactName, StopNotes, CheckNum, AmountPaid, Signed } = before
  const entries = Object.entries({ ContactName, StopNotes, CheckNum, AmountPaid, Signed })
  const own = entries.filter(([name, value]) => value !== told[name as keyof RouteItem])
  Object.assign(stop, Object.fromEntries(own))
}
