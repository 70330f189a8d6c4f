import { DAY_UNIX } from '../../core/text/units.ts'
import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { DAY, type RouteData, routeData, VEHICLE } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { readAgreed } from '../agreed.ts'
import { db } from '../db.ts'
import { joinOdometers } from '../lookups/routeOdometers.ts'
import { takeTruck } from '../lookups/routeVehicle.ts'
import { fieldsOf } from './snapshotParts.ts'

/**
 * The last word on his vehicle, newer than any snapshot: the driver's, while the carrier hasn't heard it, and else the carrier's.
 * What is answered takes it up; undefined where neither is known.
 */
export async function waitingRoute(): Promise<(() => void) | undefined> {
  const [row] = await db.read<Pick<RoutedetailsRow, 'routedata'>>(
    'SELECT routedata FROM routedetails WHERE fld1 IS NULL ORDER BY rowid DESC LIMIT 1',
  )
  const waiting = (row ? fromJson(row.routedata ?? '') : await readAgreed('vehicle')) as
    | Partial<RouteData>
    | undefined
  return waiting && (() => takeUp(waiting))
}

function takeUp(waiting: Partial<RouteData>): void {
  const { RouteDate, routeTractorID, routeODEnd } = routeData
  // At a sign-in the home terminal isn't known yet, nor its midnight.
  const itsDay = setToMidnightTz((waiting.RouteDate ?? 0) + DAY_UNIX / 2)
  // A day that is over goes on into the next one; one before the snapshot's has done so.
  const isOfThisDay = waiting.RouteDate === RouteDate || itsDay === todayMidnight()
  if (!isOfThisDay && waiting.routeTractorID) takeTruck(waiting.routeTractorID)
  fieldsOf(routeData, [...VEHICLE, ...(isOfThisDay ? DAY : [])]).bringBack(waiting as never)
  if (routeTractorID === routeData.routeTractorID) joinOdometers({ routeODEnd })
}
