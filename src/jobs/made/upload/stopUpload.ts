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
import { NEW_STOP } from '../../../records/rows/route/unscheduledstop.ts'
import {
  idsUnderWay,
  isLocalID,
  noteRefusal,
  readCarriersID,
  storeCarriersID,
} from '../../../server/lists/localIDs.ts'
import { type Reply, request } from '../../../server/request.ts'
import { uploader, whereUnchanged } from '../../../server/uploader.ts'
import { carriedOn } from '../carriedOn.ts'
import { noteRoute, seekRoutes } from '../changes/lostChanges.ts'
import { type WaitingChange, waitingRouteChanges } from '../changes/routeChanges.ts'
import { type Named, routeOf, type Standing, standingsOf, twinOf } from '../changes/standing.ts'
import { replaceLocalIDs } from '../replaceLocalIDs.ts'

type Next = { change: WaitingChange; isLast: boolean }

const state = record(() => ({
  /** The `queuedAt` of the changes that this upload has sent, and of those that the carrier has refused. */
  sent: new Set<number>(),
  refused: new Set<number>(),
  isCutOff: false,
}))

/** One change a request, the oldest first: the next one may need an id from the carrier's answer. */
const changes = uploader<Next>({
  async select() {
    await dropTwins()
    const { waiting, standings } = await readChanges(state.sent)
    const those = (wanted: Standing) => waiting.filter((_, place) => standings[place] === wanted)
    await seekRoutes(those('no route'))
    const [change, ...others] = those('may go')
    return change ? [{ change, isLast: others.length + those('waits').length === 0 }] : []
  },
  send({ change, isLast }) {
    state.sent.add(change.queuedAt)
    state.isCutOff = false
    return request(SET_UNSCHEDULED_STOP, fieldsOf(change, isLast))
  },
  acknowledge: ({ change }, reply) => acknowledge(change, reply),
  failed({ why }, { change }) {
    state.isCutOff = why !== 'refused'
    if (!state.isCutOff) noteRefused(change)
  },
  // A refused change must not hold up those of other stops.
  goesOn({ sent }) {
    if (sent > 0 && !state.isCutOff) return true
    state.sent.clear()
    return false
  },
})

/** Sends the driver's waiting changes of the route. `routeCame`: the carrier's route days have just come. */
export function uploadRouteChanges({ routeCame = false } = {}): Promise<void> {
  if (routeCame) noteRoute()
  return changes.upload()
}

export const routeChangesQueue: QueueTable = {
  table: 'unscheduledstop',
  name: 'Changes to your route',
  upload: () => uploadRouteChanges(),
  holdsDriver: 'for a minute',
  supportNumber: 4,
  localIDsIn: ['jobid', 'fld2'],
}

/** Whether changes are still to be sent. Until then, the carrier's route lacks them and must not replace the phone's. */
export async function hasRouteChanges(): Promise<boolean> {
  const { standings } = await readChanges(state.refused)
  return standings.includes('may go') || standings.includes('waits')
}

/** The waiting changes that a route from the carrier, or from an older snapshot, may lack. */
export async function openRouteChanges(): Promise<WaitingChange[]> {
  const waiting = await waitingRouteChanges()
  // Editions without the agriculture server hold the present route only.
  const isHeld = ({ type, stoptime }: WaitingChange) =>
    build.server40 === 1 || type !== NEW_STOP || stoptime >= todayMidnight()
  return waiting.filter((change) => !state.refused.has(change.queuedAt) && isHeld(change))
}

/** Of past routes, editions without the agriculture server know only the id, from the day's summary. */
const namedRoutes = (): Named => ({
  items: jobList.joblistAll,
  summaries: build.server40 ? [] : eldSummaryObj.days.filter(({ RouteDay }) => RouteDay < todayMidnight()),
})

async function readChanges(refused: ReadonlySet<number>) {
  const waiting = await waitingRouteChanges()
  const underWay = await idsUnderWay(waiting.map(({ jobid }) => jobid))
  return { waiting, standings: standingsOf(waiting, { ...namedRoutes(), underWay, refused }) }
}

const fieldsOf = (change: WaitingChange, isLast: boolean): Reply => ({
  ROUTEID: routeOf(change, namedRoutes()),
  JOBID: change.jobid,
  STOPTIME: change.stoptime,
  LAT: change.lat,
  LON: change.lon,
  DELETE_STOP: change.deletesLocation ? 1 : 0,
  ROUTE_DETAIL_ID: change.stopID || 0,
  FULL_EMPTY: wholeNumber(change.workName),
  NEW_TIME: change.newTime || undefined,
  UNSCHEDULED_TYPE: change.type,
  LAST_REC: isLast ? 1 : 0,
  RECTIME: change.queuedAt,
})

/**
 * Drops additions that the carrier's route has already. Not those that the app took over from the day before: they go as a whole
 * when the office plans the day.
 */
async function dropTwins(): Promise<void> {
  const carried = carriedOn()
  for (const change of await waitingRouteChanges()) {
    if (change.stopID && carried.includes(change.stopID)) continue
    const twin = twinOf(change, jobList.joblistAll)
    if (twin) await acknowledge(change, { NEWROUTEDETAILID: twin.RouteDetailID })
  }
}

async function acknowledge(change: WaitingChange, { NEWROUTEDETAILID }: Reply): Promise<boolean> {
  const carriersID =
    change.type === NEW_STOP && isLocalID(change.stopID) ? readCarriersID(NEWROUTEDETAILID) : undefined
  const stored = await db.transact([
    whereUnchanged('DELETE FROM unscheduledstop', change.row),
    ...(carriersID ? storeCarriersID(change.stopID!, carriersID) : []),
  ])
  if (!stored.ok) return false
  state.refused.delete(change.queuedAt)
  if (carriersID) await replaceLocalIDs()
  return true
}

function noteRefused(change: WaitingChange): void {
  deviceLog(`Failed sending complete record: unscheduledstop ${change.jobid}`)
  state.refused.add(change.queuedAt)
  if (change.type === NEW_STOP && change.stopID) noteRefusal(change.stopID)
}
