// `routedetails`: the routes that wait for the server, one row each. What the driver enters to complete a past day has a row of its own, in
// which `fld1` is that day: a later save of the route can't replace it.
import { db } from '../../config/db.ts'
import { isEngineOfRoute } from '../../config/lookups/whoseEngine.ts'
import { configText } from '../../config/settings.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { dayHere } from '../../core/time/clock.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import { isClockBehind } from '../../recording/clock/trustedClock.ts'
import { speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { papersOf } from '../declared.ts'

type Fields = Omit<RoutedetailsRow, 'rowid' | 'fld1' | 'fld2' | 'fld3' | 'fld4' | 'fld5'>

/** The server's id of today's route, or the day's midnight while it has none. */
const routeKey = () => routeData.RouteID || routeData.RouteDate

/** The `routeid` of a row that belongs to today's route, whichever that is when the row is sent. */
export const PRESENT_ROUTE = 0

/** A row that was saved before the carrier gave the route its id still has the day there. */
export const isPresentRoute = (routeid: number) =>
  [routeData.RouteID, routeData.RouteDate, PRESENT_ROUTE].includes(routeid)

/** Above a year in ms, a `routeid` is no id but a day's midnight. */
const HIGHEST_ID = 366 * DAY_UNIX

/** A `routeid` as it is sent. A midnight may be another home terminal's, and becomes the present one's. */
export const routeHere = (routeid: number) => (routeid > HIGHEST_ID ? dayHere(routeid) : routeid)

/** Brings all waiting rows of today's route up to date with the present vehicle. */
export const presentRouteAnew = () => updateOf(fieldsOfRoute())

/** Today's route gets a new row behind all others: the carrier takes the last one that it hears for the driver's present vehicle. */
export const savedRoute = () => inPlaceOf(null, {})

/** What the driver has added to a past `day` goes up with today's route, but in a row of its own. */
export const completion = (day: number) => inPlaceOf(day, { fld2: JSON.stringify(pastRouteOf(day)) })

function inPlaceOf(day: number | null, more: Partial<RoutedetailsRow>): Statement[] {
  const fields = fieldsOfRoute()
  return [
    // All rows of the route get the present state: an older copy must not reach the server after a newer one.
    updateOf(fields),
    { sql: 'DELETE FROM routedetails WHERE routeid = ? AND fld1 IS ?', values: [fields.routeid, day] },
    insertInto('routedetails', { ...fields, fld1: day, ...more }),
  ]
}

/** What completes a past day, by the carrier's names. */
export type PastRoute = Pick<RouteData, 'routeODEnd' | 'routeTractorID' | 'routeTrackingID'> & {
  /** The log day. */
  date: number
  routeID: number
}

export function pastRouteOf(date: number): PastRoute {
  const { truck, document, lastMiles } = papersOf(date)
  const routeID = summaryOf(date)?.LogID ?? 0
  return { date, routeID, routeODEnd: lastMiles ?? 0, routeTractorID: truck, routeTrackingID: document }
}

/**
 * All waiting rows. Those that were saved while the phone's clock ran ahead may belong to days to come, of which the carrier knows no
 * route: they become today's.
 */
export async function waitingRoutes(): Promise<RoutedetailsRow[]> {
  const rows = await readRoutes()
  const now = Date.now()
  const isAnyAhead = rows.some(({ routeid }) => routeid > now)
  if (!isAnyAhead || isClockBehind() || routeKey() > now || !(await db.transact(savedRoute())).ok) return rows
  await db.transact([
    { sql: 'DELETE FROM routedetails WHERE routeid > ? AND fld1 IS NULL', values: [now] },
    { sql: 'UPDATE routedetails SET routeid = ? WHERE routeid > ?', values: [routeKey(), now] },
  ])
  return readRoutes()
}

const readRoutes = () => db.read<RoutedetailsRow>('SELECT rowid, * FROM routedetails ORDER BY rowid')

function updateOf(fields: Fields): Statement {
  const columns = Object.keys(fields).map((column) => `${column} = ?`)
  // The same day's midnight at another home terminal lies less than half a day from this one's.
  const isOfDay = `routeid > ${HIGHEST_ID} AND abs(routeid - ?) < ${DAY_UNIX / 2}`
  return {
    sql: `UPDATE routedetails SET ${columns.join(', ')} WHERE routeid IN (?, 0) OR (${isOfDay})`,
    values: [...Object.values(fields), fields.routeid, routeData.RouteDate],
  }
}

/** Sent while the engine that the phone hears is another truck's. */
const UNHEARD = {
  lastVIN: '',
  lastOBDLinkSN: '',
  lastTruckDistance: -1,
  odometerBroadcasting: false,
}

function fieldsOfRoute(): Fields {
  // The manifests of half a year stay on the phone.
  const { manifest, ...route } = routeData
  const { lastVIN, lastOBDLinkSN, lastTruckDistance, odometerBroadcasting } = isEngineOfRoute()
    ? obdData
    : UNHEARD
  return {
    ...columnsOf(route),
    routeid: routeKey(),
    vin: lastVIN.trim() || null,
    modemsn: lastOBDLinkSN.trim() || null,
    distance: lastTruckDistance === -1 ? null : String(lastTruckDistance),
    modemaddress: configText('MODEM_ADDRESS') || null,
    speedsource: isEngineOfRoute() && speedBroadcasting() ? '1' : '0',
    odometersource: odometerBroadcasting ? '1' : '0',
  }
}

export type Route = Omit<RouteData, 'manifest' | 'checksOfDay'>

export const columnsOf = (route: Route) => ({
  routedata: JSON.stringify(route),
  routeodstart: route.routeODStart,
  routeodend: route.routeODEnd,
  routetractorid: route.routeTractorID,
  routetrailerid: route.routeTrailerID,
  routecodriverid: String(route.routeCoDriverID),
  codrivername: cleanReason(route.CoDriverName),
  driverenteredvin: cleanReason(route.driverEnteredVin),
  trucknumber: cleanReason(route.truckNumber),
  trucklicense: cleanReason(route.truckLicense),
  editedodometer: String(route.editedOdometer),
  trailerlicense: cleanReason(route.trailerLicense),
  trailervin: cleanReason(route.trailerVin),
  ltetrailernum: cleanReason(route.lteTrailerNumber),
})
