import { deviceLog } from '../../../core/deviceLog.ts'
import { idsOf, type RouteItem } from '../../../records/route/jobList.ts'
import { objectOf, textOf, wholeOf } from '../../../server/fields.ts'
import type { Reply } from '../../../server/request.ts'
import { readRouteItem } from '../../route/readRouteItem.ts'
import { isBehindCarrier, isUntold } from '../../times/carriersTimes.ts'

/**
 * The stops of a reply. Undefined if it doesn't speak of stops; an empty list says that there are none. `held`: the stops on the
 * phone.
 */
export function sentJobs(reply: Reply, held: RouteItem[]): RouteItem[] | undefined {
  const { JOBS } = reply
  if (!Array.isArray(JOBS)) return undefined
  const rows = JOBS.map((job) => unpacked(objectOf(job), reply))
  const copyOf = copiesIn(held, rows)
  const items = rows.map((row) => itemOf(row, copyOf(row))).filter((item) => item !== undefined)
  if (items.length < JOBS.length) deviceLog(`JOBS: ${JOBS.length - items.length} not readable`)
  return items.length > 0 || JOBS.length === 0 ? items : undefined
}

/**
 * Returns a function that finds the phone's copy of a sent stop. When the office plans a day anew, its stops get other ids: the visit of a place
 * that is due first is then the first one that has gone, in whatever order they are sent.
 */
function copiesIn(held: RouteItem[], rows: Reply[]): (row: Reply) => RouteItem | undefined {
  // The start and end of a day that the phone made have the id 0. They are no earlier copy of a sent item.
  const stops = held.filter(({ RouteDetailID }) => RouteDetailID)
  const copies = new Map(stops.map((stop) => [stop.RouteDetailID, stop]))
  const sent = new Set(rows.map((row) => wholeOf(row.RouteDetailID)))
  const gone = stops.filter(({ RouteDetailID }) => !sent.has(RouteDetailID)).toSorted(byDue)
  const added = gone.length > 0 ? rows.filter((row) => !copies.has(wholeOf(row.RouteDetailID))) : []
  const visits = added.map((row) => readRouteItem(row)).filter((item) => item !== undefined)
  for (const { RouteDetailID, JobID, routeDay } of visits.toSorted(byDue)) {
    const place = gone.findIndex((stop) => stop.JobID === JobID && stop.routeDay === routeDay)
    if (place < 0 || !RouteDetailID) continue
    const [stop] = gone.splice(place, 1)
    copies.set(RouteDetailID, { ...stop, formerIDs: idsOf(stop) })
  }
  return (row) => copies.get(wholeOf(row.RouteDetailID))
}

const byDue = (one: RouteItem, other: RouteItem) => one.ScheduleDate - other.ScheduleDate

/** A stop as the carrier sends it. If the phone has times that the carrier hasn't heard, those stay. */
function itemOf(row: Reply, held: RouteItem | undefined): RouteItem | undefined {
  const item = readRouteItem(row, held)
  if (!item || !held || isBehindCarrier(held, item) || !isUntold(held)) return item
  const { ItemStart, ItemArrive, ItemDepart, ItemEnd } = held
  return { ...item, ItemStart, ItemArrive, ItemDepart, ItemEnd }
}

/**
 * Agriculture servers send a stop's values as one text in `FLDSDATA`, their names once in `JOBFLDS`, and the fence of each
 * location once in `POLY`.
 */
function unpacked(job: Reply, { JOBFLDS, POLY }: Reply): Reply {
  const data = textOf(job.FLDSDATA)
  if (!textOf(JOBFLDS) || !data) return job
  const values = data.split('|')
  const names = textOf(JOBFLDS).split('|').slice(0, values.length)
  const row = { ...job, ...Object.fromEntries(names.map((name, place) => [name, values[place]])) } as Reply
  const fence = objectOf(objectOf(POLY)[textOf(row.JobID)]).Polygon
  return fence === undefined ? row : { ...row, Polygon: fence }
}

/**
 * A day that the carrier sends takes the place of the held one, and one that it doesn't send stays, but for stops that the office has put off
 * to another day.
 */
export function mergeJobs(held: RouteItem[], sent: RouteItem[]): RouteItem[] {
  const days = new Set(sent.map(({ routeDay }) => routeDay))
  const ids = new Set(sent.map(({ RouteDetailID }) => RouteDetailID || -1))
  const stays = ({ routeDay, RouteDetailID }: RouteItem) => !days.has(routeDay) && !ids.has(RouteDetailID)
  return [...held.filter(stays), ...sent]
}
