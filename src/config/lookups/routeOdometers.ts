// The odometers of the route's day. Nobody else writes them, but for `takeTruck`: another truck has its own.
import { record } from '../../core/record.ts'
import { engineHeard, hearing } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'
import { countsOn, isBackIn, isFromZero, knownMiles, noteTold } from './odometerReadings.ts'
import { isEngineOfRoute, linkedEngine, mayBeRoutes, nameOf } from './whoseEngine.ts'

type Odometers = Partial<Pick<RouteData, 'routeODStart' | 'routeODEnd'>>
type Entered = Pick<RouteData, 'startOdometerAOBRD' | 'endOdometerAOBRD' | 'editedOdometer'>
type Calibration = Pick<RouteData, 'currMileage' | 'currDistance'>

const odometers = record(() => ({
  /** What the engine told last, if that wasn't believed; else Infinity. */
  doubted: Infinity,
}))

/** Somebody says what they were. */
export const setOdometers = (said: Odometers & Partial<Entered & Calibration>) =>
  Object.assign(routeData, said)

/** The truck has come so far: its day can't have begun beyond. */
export function countTo(miles: number): void {
  setOdometers({ routeODEnd: miles })
  if ((routeData.routeODStart ?? 0) > miles) setOdometers({ routeODStart: miles })
}

/** A day begins where the last one ended. */
export function beginOdometers(): void {
  const { routeODStart, routeODEnd, startOdometerAOBRD, endOdometerAOBRD } = routeData
  setOdometers({ routeODStart: routeODEnd || routeODStart })
  // A day with odometers that the driver has entered is one in which he may edit driving.
  if (isConfigTrue('ALLOW_DRIVE_UPDATE'))
    setOdometers({ startOdometerAOBRD: endOdometerAOBRD || startOdometerAOBRD })
  else setOdometers({ startOdometerAOBRD: null, endOdometerAOBRD: null })
}

/**
 * An engine has told its odometer; `withoutHim` while the driver's phone stands. True when the day begins with another odometer now.
 * The head of odometerReadings.ts tells which readings are believed.
 */
export function followEngine(miles: number, { withoutHim = false } = {}): boolean {
  noteTold(nameOf(linkedEngine()), miles)
  if (miles <= 0 || !mayBeRoutes()) return false
  const { RouteID, routeTractorID, routeODStart, routeODEnd } = routeData
  const known = knownMiles()[routeTractorID] ?? (routeODEnd || routeODStart || 0)
  const ridesAlong = miles === odometers.doubted + 1 && !withoutHim
  const isBelieved = countsOn(known, miles) || isFromZero(known) || ridesAlong
  odometers.doubted = isBelieved ? Infinity : miles
  if (!isBelieved) return false

  const driven = milesBetween(routeODStart ?? 0, routeODEnd ?? 0) + Number(ridesAlong)
  countTo(miles)
  // Others may have driven the truck since the driver left it, or the day began by another count: what he has driven stays driven.
  if (isBackIn(routeTractorID) || (routeODStart && !countsOn(routeODStart, miles)))
    setOdometers({ routeODStart: Math.max(0, miles - driven) })
  // Before the route is known, the day may have begun long ago.
  else if (RouteID && !routeODStart) setOdometers({ routeODStart: miles })
  return routeData.routeODStart !== routeODStart
}

/** The engine of the route's truck tells its odometer. While it doesn't, the phone counts the way. */
export const doesEngineCount = () =>
  engineHeard() === 'talks' && obdData.lastTruckDistanceTimeStamp >= hearing.linkedAt && isEngineOfRoute()

const milesBetween = (earlier: number, later: number) =>
  countsOn(earlier, later) ? Math.max(0, later - earlier) : 0

/** What the carrier or an older copy knows of the same truck, which may have counted on since: without an engine, from 0. */
export function joinOdometers({ routeODStart, routeODEnd }: Odometers): void {
  if ((routeODEnd ?? 0) > (routeData.routeODEnd ?? 0)) setOdometers({ routeODEnd })
  const isReached = !routeData.routeODEnd || (routeODStart ?? 0) <= routeData.routeODEnd
  if (isReached) setOdometers({ routeODStart: routeODStart ?? routeData.routeODStart })
}
