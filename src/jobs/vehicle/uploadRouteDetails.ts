import { agreeOn } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { SET_ROUTE_DETAILS } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { QueueTable } from '../../core/queues.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { setToMidnightTz } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { appState } from '../../records/app/appState.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { type PastRoute, routeData, type Vehicle, vehicleOf } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { numberOrNull, objectOf } from '../../server/fields.ts'
import { getELDSummary, storeEldSummary } from '../../server/lists/daySummaries.ts'
import { noteSent } from '../../server/lists/ownWords.ts'
import { whole } from '../../server/reader.ts'
import { type Reply, request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { tellable } from '../made/ownIDs.ts'
import { getJobs, WHOLE_LIST } from '../sync/getJobs.ts'
import { agreeOnVehicle, knownVehicle, noteVehicleSent } from './knownVehicle.ts'
import { officeFirst } from './officeFirst.ts'
import { addedIn } from './pastPapers.ts'
import { isPresentRoute, presentRouteAnew, waitingRoutes } from './routeRows.ts'
import { isAllStored } from './storeSurely.ts'

/** With the list a new day may begin: what waits then tells of the last one. */
const isOfficeHeard = officeFirst(
  async () => (await getJobs(WHOLE_LIST)) && (!(await isPastTold()) || (await getELDSummary())),
)

/** One row tells of a past day, or is that day's own. */
const isPastTold = async () =>
  (await waitingRoutes()).some(({ fld1, routeid }) => fld1 || !isPresentRoute(routeid))

const tellableRoutes = async () =>
  tellable(await waitingRoutes(), ({ routetractorid, routetrailerid }) => [routetractorid, routetrailerid])

const routes = uploader<RoutedetailsRow>({
  async select() {
    const waits = (await tellableRoutes()).length > 0
    if (!waits || !(await isOfficeHeard()) || !isAllStored()) return []
    // Older than what he has said elsewhere, it would take that back. Who wants to leave isn't kept.
    if (!appState.logoutInProcess && (await knownVehicle()).overtaken) return []
    // A full phone may not have stored what the office has changed: sent as it stands, the row would take that back.
    if (!(await db.transact([presentRouteAnew()])).ok) return []
    const rows = await tellableRoutes()
    const present = rows.find(({ routeid }) => isPresentRoute(routeid))
    const isNoted = !present || (await noteVehicleSent(vehicleIn(present)))
    return isNoted && (await noteSent(rows.flatMap(addedIn))) ? rows : []
  },
  send: (row) => request(SET_ROUTE_DETAILS, fieldsOf(row)),
  async acknowledge(row, reply) {
    if (!isAbout(row, reply)) return false
    const leaves = whereUnchanged('DELETE FROM routedetails', row)
    const deleted = isPresentRoute(row.routeid)
      ? await agreeOnVehicle(vehicleIn(row), [leaves, ...agreeOn('word', 0)])
      : await db.transact([leaves])
    const isUnchanged = deleted.ok && deleted.value[0].rowsAffected > 0
    if (isUnchanged && isPresent(row)) takeReply(reply)
    await storeEldSummary(reply)
    return isUnchanged
  },
})

const vehicleIn = ({ routedata }: RoutedetailsRow) =>
  vehicleOf(objectOf(fromJson(routedata ?? '')) as Vehicle)

/** Sends every route that waits, each as it was last saved. One with a trailer made on the phone waits for the carrier's id. */
export const uploadRouteDetails = () => routes.upload()

export const routesQueue: QueueTable = {
  table: 'routedetails',
  name: 'Your truck and route',
  upload: uploadRouteDetails,
  holdsHim: 'until it is sent',
  refused: routes.refused,
  supportNumber: 1,
  namesMade: ['routetractorid', 'routetrailerid'],
  isPresentDrivers: true,
}

const fieldsOf = (row: RoutedetailsRow): Reply => ({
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
  ROUTEDATA: routeDataOf(row),
})

/** One that goes by its day. */
export const routeHere = (routeid: number) => (routeid > 366 * DAY_UNIX ? dayHere(routeid) : routeid)
/** It may have been saved at another home terminal, whose midnight the carrier doesn't know. */
const dayHere = (midnight: number) => setToMidnightTz(midnight + DAY_UNIX / 2)

/** The whole record; with a past day's row also what the driver added to that day. */
function routeDataOf({ rowid, routedata, fld2 }: RoutedetailsRow): Reply | '' {
  const stored = fromJson(routedata ?? '')
  if (stored === undefined) {
    deviceLog(`routedata is not JSON: row ${rowid}`)
    return ''
  }
  const { manifest, ...route } = objectOf(stored)
  if (!fld2) return route
  const past = fromJson(fld2) as PastRoute
  return { ...route, pastRoute: { ...past, date: dayHere(past.date) } }
}

/** The server may have given the route another id. */
function isAbout({ routeid }: RoutedetailsRow, { ROUTEID, PassedRouteID }: Reply): boolean {
  const sent = routeHere(routeid)
  return whole(ROUTEID) === sent || (sent > 0 && whole(PassedRouteID) === sent)
}

/** What the server says of another truck, or of an older route, is nothing for this one. */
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
}
