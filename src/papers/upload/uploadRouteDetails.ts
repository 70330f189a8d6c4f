import { readAgreed } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SET_ROUTE_DETAILS } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { QueueTable } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { dayHere } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { appState } from '../../records/app/appState.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { papersAs, papersIn } from '../../records/route/papers.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { numberOrNull, objectOf } from '../../server/fields.ts'
import { sendable } from '../../server/lists/localIDs.ts'
import { whole } from '../../server/reader.ts'
import { type Reply, request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { declaredOn, isSaidStill } from '../declared.ts'
import { notePresent } from '../present.ts'
import { getELDSummary, storeEldSummary } from '../summaries/daySummaries.ts'
import { takeCarriersIDs } from '../vehicleIDs.ts'
import { noteHeard, noteSent, type PapersOfDay, storedWords } from '../words.ts'
import { officeFirst, vehicleList } from './officeFirst.ts'
import {
  columnsOf,
  isPresentRoute,
  type PastRoute,
  pastRouteOf,
  presentRouteAnew,
  type Route,
  routeHere,
  waitingRoutes,
} from './routeRows.ts'
import { isAllStored } from './storeSurely.ts'

/** Counts up when the carrier is told of today's vehicle, and again when it answers: a job list that was asked for before may be older. */
export const vehicleTold = record(() => ({ times: 0 }))

/**
 * Rows about a past day need the day summaries, too. They are looked for after the job list has come, as that may begin a new day: the row
 * of today is then about a past one.
 */
const isOfficeHeard = officeFirst(
  async () => (await vehicleList.ask()) && (!(await isPastTold()) || (await getELDSummary())),
)

/** Whether any waiting row completes a past day, or is that day's route. */
const isPastTold = async () =>
  (await waitingRoutes()).some(({ fld1, routeid }) => fld1 || !isPresentRoute(routeid))

type Message = { row: RoutedetailsRow; fields: Reply; papers: PapersOfDay[] }

async function tellableRoutes(): Promise<Message[]> {
  await takeCarriersIDs()
  const messages = (await waitingRoutes()).map(messageOf)
  return sendable(messages, ({ fields }) => [Number(fields.ROUTETRACTORID), Number(fields.ROUTETRAILERID)])
}

const routes = uploader<Message>({
  async select() {
    const waits = (await tellableRoutes()).length > 0
    if (!waits || !(await isOfficeHeard()) || !isAllStored()) return []
    // The driver has said something on another phone since, which these rows would take back: they wait for the job list (`followVehicle`).
    // A driver who signs out isn't kept waiting.
    if (!appState.logoutInProcess && (await readAgreed('overtaken'))) return []
    // The engine has counted on since the rows were saved. If they can't be brought up to date, nothing is sent: they may also lack what
    // the office has changed, which a full phone has in its memory only.
    if (!(await db.transact([presentRouteAnew()])).ok) return []
    const messages = await tellableRoutes()
    vehicleTold.times++
    return (await noteSent(messages.flatMap(({ papers }) => papers))) ? messages : []
  },
  send: ({ fields }) => request(SET_ROUTE_DETAILS, fields),
  async acknowledge({ row, papers }, reply) {
    vehicleTold.times++
    if (!isAbout(row, reply) || !papers.every(isSaidStill)) return false
    await storeEldSummary(reply)
    papers.forEach(noteHeard)
    // Once the row is gone, only the snapshot tells the next run which truck the driver has taken.
    await storeJobState('forced')
    const deleted = await db.transact([whereUnchanged('DELETE FROM routedetails', row), ...storedWords()])
    const isUnchanged = deleted.ok && deleted.value[0].rowsAffected > 0
    if (isUnchanged && isPresent(row)) takeReply(reply)
    return isUnchanged
  },
})

/** Composes the message from what the phone knows now. A past day that it no longer holds is told as it was stored. */
function messageOf(row: RoutedetailsRow): Message {
  const stored = fromJson(row.routedata ?? '')
  if (stored === undefined) {
    deviceLog(`routedata is not JSON: row ${row.rowid}`)
    return { row, fields: fieldsOf(row, ''), papers: [] }
  }
  const { manifest, checksOfDay, ...route } = objectOf(stored) as RouteData
  const day = isPresentRoute(row.routeid) ? routeData.RouteDate : dayHere(route.RouteDate)
  const isPresent = day === routeData.RouteDate
  const own: Route = { ...route, ...(!isPresent && papersAs('route', declaredOn(day) ?? {})) }
  const papers: PapersOfDay[] = [{ day, sent: papersIn('route', own) }]
  const completed = row.fld1 ? completedDay(row) : undefined
  if (completed) papers.push({ day: completed.date, sent: papersIn('route', completed) })
  const message = completed ? { ...own, pastRoute: completed } : own
  return { row, fields: fieldsOf({ ...row, ...columnsOf(own) }, message), papers }
}

function completedDay({ fld1, fld2 }: RoutedetailsRow): PastRoute {
  const date = dayHere(Number(fld1))
  return declaredOn(date) ? pastRouteOf(date) : { ...(objectOf(fromJson(fld2 ?? '')) as PastRoute), date }
}

/** Sends every route that waits. One with a trailer that was made on the phone waits until the carrier has given that its id. */
export const uploadRouteDetails = () => routes.upload()

export const routesQueue: QueueTable = {
  table: 'routedetails',
  name: 'Your truck and route',
  upload: uploadRouteDetails,
  holdsDriver: 'until it is sent',
  refused: routes.refused,
  supportNumber: 1,
  localIDsIn: ['routetractorid', 'routetrailerid'],
  isPresentDrivers: true,
}

const fieldsOf = (row: RoutedetailsRow, ROUTEDATA: object | ''): Reply => ({
  ROUTEID: routeHere(row.routeid),
  ROUTEODSTART: row.routeodstart,
  ROUTEODEND: row.routeodend,
  ROUTETRACTORID: row.routetractorid,
  ROUTETRAILERID: row.routetrailerid,
  ROUTETRAILERVIN: row.trailervin,
  ROUTETRAILERLICENSE: row.trailerlicense,
  ROUTECODRIVERID: row.routecodriverid,
  CODRIVERNAME: row.codrivername,
  LTETRAILERNUM: row.ltetrailernum,
  VIN: cleanReason(row.vin),
  MODEMSN: row.modemsn,
  DISTANCE: row.distance,
  MODEMADDRESS: row.modemaddress,
  COMPLETEACT: 1,
  SPEED_FROM_PLUGIN: row.speedsource,
  ODOMETER_FROM_PLUGIN: row.odometersource,
  EDITED_ODOMETER: row.editedodometer,
  TRUCKNUMBER: row.trucknumber,
  TRUCKLICENSE: row.trucklicense,
  ROUTEDATA,
})

/** Whether the reply is about this row. If the server has given the route another id, `PassedRouteID` is the one that was sent. */
function isAbout({ routeid }: RoutedetailsRow, { ROUTEID, PassedRouteID }: Reply): boolean {
  const sent = routeHere(routeid)
  return whole(ROUTEID) === sent || (sent > 0 && whole(PassedRouteID) === sent)
}

/** Whether the row is about today's route and its present truck. If not, the reply's odometers and truck mean nothing for them. */
const isPresent = ({ routeid, routetractorid }: RoutedetailsRow) =>
  isPresentRoute(routeid) && routetractorid === routeData.routeTractorID

function takeReply({ DISTANCE, ODSTART, ROUTETRACTORID }: Reply): void {
  const [distance, mileage] = [numberOrNull(DISTANCE), numberOrNull(ODSTART)]
  if (distance !== null && mileage !== null) {
    const read = { currDistance: Math.trunc(distance), currMileage: Math.trunc(mileage) }
    setOdometers(read)
    void storeSettings({ CURR_DISTANCE: read.currDistance, CURR_MILEAGE: read.currMileage })
  }
  const truck = tabletPair.assetID || whole(ROUTETRACTORID)
  if (truck !== undefined) takeTruck(truck)
  notePresent()
}
