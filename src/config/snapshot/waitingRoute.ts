import { dayHere, todayMidnight } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { FACT_NAMES, FACTS, OF_DAY } from '../../records/route/papers.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { db } from '../db.ts'
import { joinOdometers } from '../lookups/routeOdometers.ts'
import { takeTruck } from '../lookups/routeVehicle.ts'
import { fieldsOf } from './snapshotParts.ts'

/**
 * Reads the driver's last change of vehicle that still waits for the carrier. It may be newer than the snapshot. Returns a function that
 * puts it into the route, or undefined if none waits.
 */
export async function waitingRoute(): Promise<(() => void) | undefined> {
  // `fld1` is a past day that the driver has completed. Today's route has none.
  const [row] = await db.read<Pick<RoutedetailsRow, 'routedata'>>(
    'SELECT routedata FROM routedetails WHERE fld1 IS NULL ORDER BY rowid DESC LIMIT 1',
  )
  const waiting = fromJson(row?.routedata ?? '') as Partial<RouteData> | undefined
  return waiting && (() => takeUp(waiting))
}

const namesOf = (isOfDay: boolean) =>
  FACT_NAMES.filter((fact) => OF_DAY.includes(fact) === isOfDay).map((fact) => FACTS[fact][1])
const VEHICLE = namesOf(false)
const DAY = [...(['RouteID', 'RouteDate', 'checksOfDay'] as const), ...namesOf(true)]

function takeUp(waiting: Partial<RouteData>): void {
  const { RouteDate, routeTractorID, routeODEnd } = routeData
  // `RouteDate` is a midnight at the driver's home terminal. At a sign-in that isn't known yet, so it may be another one's.
  const itsDay = dayHere(waiting.RouteDate ?? 0)
  // If it is of the snapshot's day, or of today, all of it counts. Of another day, only the vehicle does: the driver has kept that since.
  const isOfThisDay = waiting.RouteDate === RouteDate || itsDay === todayMidnight()
  if (!isOfThisDay && waiting.routeTractorID) takeTruck(waiting.routeTractorID)
  fieldsOf(routeData, isOfThisDay ? [...DAY, ...VEHICLE] : VEHICLE).bringBack(waiting as never)
  if (routeTractorID === routeData.routeTractorID) joinOdometers({ routeODEnd })
}
