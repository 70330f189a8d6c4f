// Photos and signatures name their stop by its id. When the office plans a day anew, the same stop may get another one.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { nameStop, stopNamed } from '../../location/moment.ts'
import { pick } from '../../papers/words.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { ON_DELIVERY } from '../../records/rows/inspection/signature.ts'

const IS_DELIVERY = `sigtype = '${ON_DELIVERY}'`
const OF_STOP = 'routedetailid = ?2 AND peopleid = ?3'
/** A stop has one proof of delivery. If the office has made one visit of two, the second proof stays with the visit that is gone. */
const SIGNATURES = `UPDATE signature SET routedetailid = ?1 WHERE ${OF_STOP} AND NOT (${IS_DELIVERY}
  AND EXISTS (SELECT 1 FROM signature WHERE routedetailid = ?1 AND peopleid = ?3 AND ${IS_DELIVERY}))`
const PHOTOS = `UPDATE picture SET routedetailid = ?1, scheduleid = ?4 WHERE ${OF_STOP}`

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
      moved.flatMap(({ before, stop }) => {
        const values = [stop.RouteDetailID, before.RouteDetailID, getPeopleID()]
        return [
          { sql: SIGNATURES, values },
          { sql: PHOTOS, values: [...values, stop.ScheduleID] },
        ]
      }),
    )
  }
}

const NOTHING_TOLD = '{"ContactName":"","StopNotes":"","CheckNum":"","AmountPaid":0,"Signed":"N"}'

/** What the driver has entered at a stop, and the carrier hasn't told. */
function ownEntries(stop: RouteItem): Partial<RouteItem> {
  const told: Partial<RouteItem> = JSON.parse(stop.toldDelivery ?? NOTHING_TOLD)
  const names = Object.keys(told) as (keyof RouteItem)[]
  return pick(
    stop,
    names.filter((name) => stop[name] !== told[name]),
  )
}

/** Of two visits that the office has made one, the first one's entries count, as its proof does. */
function keepEntries(before: RouteItem, stop: RouteItem): void {
  const isNew = Object.keys(ownEntries(stop)).length === 0
  if (isNew && before.toldDelivery === stop.toldDelivery) Object.assign(stop, ownEntries(before))
}
