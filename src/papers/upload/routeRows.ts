// The routes that wait for the server: one row each, as it was last saved. What the driver added to a past day has a row
// of its own, so that a later save can't replace it.
import { db } from '../../config/db.ts'
import { isEngineOfRoute } from '../../config/lookups/whoseEngine.ts'
import { configText } from '../../config/settings.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import { isClockBehind } from '../../recording/clock/trustedClock.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { papersOf } from '../declared.ts'
import { dayHere } from '../words.ts'

type Fields = Omit<RoutedetailsRow, 'rowid' | 'fld1' | 'fld2' | 'fld3' | 'fld4' | 'fld5'>

/** A route without an id of the server's goes by its day. */
export const routeKey = () => routeData.RouteID || routeData.RouteDate

/** Whichever that is when the row is sent. */
export const PRESENT_ROUTE = 0

/** It may have been saved before the carrier gave its id. */
export const isPresentRoute = (routeid: number) =>
  [routeData.RouteID, routeData.RouteDate, PRESENT_ROUTE].includes(routeid)

/** One that goes by its day. */
export const routeHere = (routeid: number) => (routeid > 366 * DAY_UNIX ? dayHere(routeid) : routeid)

/** What waits of it tells of the vehicle as it is now. */
export const presentRouteAnew = () => updateOf(fieldsOfRoute())

/** Its row comes after all others: the last one tells the driver's vehicle. */
export const savedRoute = () => inPlaceOf(null, {})

/** What the driver has said of a day in order to certify it goes with his route, in a row of its own: a later save can't replace it. */
export const completion = (day: number) => inPlaceOf(day, { fld2: JSON.stringify(pastRouteOf(day)) })

function inPlaceOf(day: number | null, more: Partial<RoutedetailsRow>): Statement[] {
  const fields = fieldsOfRoute()
  return [
    // All rows of the route: an older copy must not reach the server behind a newer one.
    updateOf(fields),
    { sql: 'DELETE FROM routedetails WHERE routeid = ? AND fld1 IS ?', values: [fields.routeid, day] },
    insertInto('routedetails', { ...fields, fld1: day, ...more }),
  ]
}

/** As the carrier reads it. */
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

/** The routes that wait. Those of days that a clock had run ahead to are today's: the carrier knows no route of theirs. */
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
  return {
    sql: `UPDATE routedetails SET ${columns.join(', ')} WHERE routeid IN (?, ?, 0)`,
    values: [...Object.values(fields), fields.routeid, routeData.RouteDate],
  }
}

/** What another truck's engine tells is nothing of this one. */
const UNHEARD = {
  lastVIN: '',
  lastOBDLinkSN: '',
  lastTruckDistance: -1,
  speedBroadcasting: false,
  odometerBroadcasting: false,
}

function fieldsOfRoute(): Fields {
  // The manifests of half a year stay on the phone.
  const { manifest, ...route } = routeData
  const { lastVIN, lastOBDLinkSN, lastTruckDistance, speedBroadcasting, odometerBroadcasting } =
    isEngineOfRoute() ? obdData : UNHEARD
  return {
    ...columnsOf(route),
    routeid: routeKey(),
    vin: lastVIN.trim() || null,
    modemsn: lastOBDLinkSN.trim() || null,
    distance: lastTruckDistance === -1 ? null : String(lastTruckDistance),
    modemaddress: configText('MODEM_ADDRESS') || null,
    speedsource: speedBroadcasting ? '1' : '0',
    odometersource: odometerBroadcasting ? '1' : '0',
  }
}

export type Route = Omit<RouteData, 'manifest'>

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
