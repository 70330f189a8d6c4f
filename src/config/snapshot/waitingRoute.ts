import { todayMidnight } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { db } from '../db.ts'
import { joinOdometers } from '../lookups/routeOdometers.ts'
import { fieldsOf } from './snapshotParts.ts'

const VEHICLE = [
  ...(['routeTractorID', 'truckNumber', 'truckLicense', 'driverEnteredVin'] as const),
  ...(['routeTrailerID', 'lteTrailerNumber', 'trailerLicense', 'trailerVin'] as const),
  ...(['routeCoDriverID', 'CoDriverName', 'routeTrackingID'] as const),
]
const DAY = [
  ...(['RouteID', 'RouteDate', 'routeODStart', 'routeODEnd', 'editedOdometer'] as const),
  ...(['startOdometerAOBRD', 'endOdometerAOBRD'] as const),
]

/**
 * The driver's last word on his vehicle, while the carrier hasn't heard it: newer than any snapshot. What is answered takes it
 * up; undefined where none waits.
 */
export async function waitingRoute(): Promise<(() => void) | undefined> {
  const [row] = await db.read<Pick<RoutedetailsRow, 'routedata'>>(
    'SELECT routedata FROM routedetails WHERE fld1 IS NULL ORDER BY rowid DESC LIMIT 1',
  )
  const waiting = fromJson(row?.routedata ?? '') as Partial<RouteData> | undefined
  return waiting && (() => takeUp(waiting))
}

function takeUp(waiting: Partial<RouteData>): void {
  const { RouteDate, routeTractorID, routeODEnd } = routeData
  // A day that is over goes on into the next one; one before the snapshot's has done so.
  const isOfThisDay = [RouteDate, todayMidnight()].includes(waiting.RouteDate ?? 0)
  fieldsOf(routeData, [...VEHICLE, ...(isOfThisDay ? DAY : [])]).bringBack(waiting as never)
  if (routeTractorID === routeData.routeTractorID) joinOdometers({ routeODEnd })
}
