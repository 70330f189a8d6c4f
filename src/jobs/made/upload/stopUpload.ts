import { db } from '../../../config/db.ts'
import { build } from '../../../core/build.ts'
import { SET_UNSCHEDULED_STOP } from '../../../core/commands.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import type { QueueTable } from '../../../core/queues.ts'
import { record } from '../../../core/record.ts'
import { todayMidnight } from '../../../core/time/clock.ts'
import { wholeNumber } from '../../../core/values.ts'
import { eldSummaryObj } from '../../../records/log/eldSummaryObj.ts'
import { jobList } from '../../../records/route/jobList.ts'
import type { UnscheduledstopRow } from '../../../records/rows/route/unscheduledstop.ts'
import { idsUnderWay, isLocalID, nameByCarrier, noteRefusal, ownID } from '../../../server/lists/ownIDs.ts'
import { type Reply, request } from '../../../server/request.ts'
import { uploader, whereUnchanged } from '../../../server/uploader.ts'
import { carriedOn } from '../carriedOn.ts'
import { noteRoute, seekRoutes } from '../changes/lostChanges.ts'
import { waitingRouteChanges } from '../changes/routeChanges.ts'
import { type Named, routeOf, type Standing, standingsOf, twinOf } from '../changes/standing.ts'
import { nameMadeThings } from '../nameMadeThings.ts'

type Change = { row: UnscheduledstopRow; isLast: boolean }

const state = record(() => ({
  /** The `fld5` of the changes that this upload has sent, and of those that the carrier has refused. */
  sent: new Set<number>(),
  refused: new Set<number>(),
  isCutOff: false,
}))

/** One change a request, the oldest first: the next one may need an id from the carrier's answer. */
const changes = uploader<Change>({
  async select() {
    await dropTwins()
    const { rows, standings } = await readChanges(state.sent)
    const those = (wanted: Standing) => rows.filter((_, place) => standings[place] === wanted)
    await seekRoutes(those('no route'))
    const [row, ...others] = those('may go')
    return row ? [{ row, isLast: others.length + those('waits').length === 0 }] : []
  },
  send({ row, isLast }) {
    state.sent.add(row.fld5)
    state.isCutOff = false
    return request(SET_UNSCHEDULED_STOP, fieldsOf(row, isLast))
  },
  acknowledge: ({ row }, reply) => acknowledge(row, reply),
  failed({ why }, { row }) {
    state.isCutOff = why !== 'refused'
    if (!state.isCutOff) noteRefused(row)
  },
  // A refused change must not hold up those of other stops.
  goesOn({ sent }) {
    if (sent > 0 && !state.isCutOff) return true
    state.sent.clear()
    return false
  },
})

/** Sends the driver's waiting changes of the route. `routeCame`: the carrier's route days have just come. */
export function uploadUnscheduledStop({ routeCame = false } = {}): Promise<void> {
  if (routeCame) noteRoute()
  return changes.upload()
}

export const routeChangesQueue: QueueTable = {
  table: 'unscheduledstop',
  name: 'Changes to your route',
  upload: () => uploadUnscheduledStop(),
  holdsHim: 'for a minute',
  supportNumber: 4,
  namesMade: ['jobid', 'fld2'],
}

/** Whether changes are still to be sent. Until then, the carrier's route lacks them and must not replace the phone's. */
export async function hasRouteChanges(): Promise<boolean> {
  const { standings } = await readChanges(state.refused)
  return standings.includes('may go') || standings.includes('waits')
}

/** The waiting changes that a route from the carrier, or from an older snapshot, may lack. */
export async function openRouteChanges(): Promise<UnscheduledstopRow[]> {
  const rows = await waitingRouteChanges()
  // Editions without a category hold the present route only.
  const isHeld = ({ type, stoptime }: UnscheduledstopRow) =>
    build.server40 === 1 || type !== 'N' || stoptime >= todayMidnight()
  return rows.filter((row) => !state.refused.has(row.fld5) && isHeld(row))
}

/** Editions without a category get only the present route. Of past ones they know the id from the day's summary. */
const namedRoutes = (): Named => ({
  items: jobList.joblistAll,
  summaries: build.server40 ? [] : eldSummaryObj.days.filter(({ RouteDay }) => RouteDay < todayMidnight()),
})

async function readChanges(refused: ReadonlySet<number>) {
  const rows = await waitingRouteChanges()
  const underWay = await idsUnderWay(rows.map(({ jobid }) => jobid))
  return { rows, standings: standingsOf(rows, { ...namedRoutes(), underWay, refused }) }
}

const fieldsOf = (row: UnscheduledstopRow, isLast: boolean): Reply => ({
  ROUTEID: routeOf(row, namedRoutes()),
  JOBID: row.jobid,
  STOPTIME: row.stoptime,
  LAT: row.lat,
  LON: row.lon,
  DELETE_STOP: row.fld1 === 1 ? 1 : 0,
  ROUTE_DETAIL_ID: row.fld2 || 0,
  FULL_EMPTY: wholeNumber(row.fld3),
  NEW_TIME: row.fld4 || undefined,
  UNSCHEDULED_TYPE: row.type,
  LAST_REC: isLast ? 1 : 0,
  RECTIME: row.fld5,
})

/**
 * Drops additions that the carrier's route has already. Not those that the app took over from the day before: they go as a whole
 * when the office plans the day.
 */
async function dropTwins(): Promise<void> {
  const carried = carriedOn()
  for (const row of await waitingRouteChanges()) {
    if (row.fld2 && carried.includes(row.fld2)) continue
    const twin = twinOf(row, jobList.joblistAll)
    if (twin) await acknowledge(row, { NEWROUTEDETAILID: twin.RouteDetailID })
  }
}

async function acknowledge(row: UnscheduledstopRow, { NEWROUTEDETAILID }: Reply): Promise<boolean> {
  const own = row.type === 'N' && isLocalID(row.fld2) ? ownID(NEWROUTEDETAILID) : undefined
  const stored = await db.transact([
    whereUnchanged('DELETE FROM unscheduledstop', row),
    ...(own ? nameByCarrier(row.fld2!, own) : []),
  ])
  if (!stored.ok) return false
  state.refused.delete(row.fld5)
  if (own) await nameMadeThings()
  return true
}

function noteRefused(row: UnscheduledstopRow): void {
  deviceLog(`Failed sending complete record: unscheduledstop ${row.jobid}`)
  state.refused.add(row.fld5)
  if (row.type === 'N' && row.fld2) noteRefusal(row.fld2)
}
