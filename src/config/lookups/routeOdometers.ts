// The odometers of the route's day. Only this file writes them, and `takeTruck`, as another truck has its own odometer.
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'
import {
  engineOf,
  isBelieved,
  isSameCount,
  keepOdometers,
  NO_TRUCK,
  odometersOf,
  type Reading,
  type Stand,
  told,
  wayBetween,
} from './odometerReadings.ts'
import { isEngineKnownHere, isEngineOfRoute, linkedEngine, nameOf } from './whoseEngine.ts'

type Odometers = Partial<Pick<RouteData, 'routeODStart' | 'routeODEnd'>>
type Entered = Pick<RouteData, 'startOdometerAOBRD' | 'endOdometerAOBRD' | 'editedOdometer'>
type Calibration = Pick<RouteData, 'currMileage' | 'currDistance'>

/** For the driver, the carrier or a calculation that knows the odometers. Fields that are left out stay. */
export function setOdometers(
  said: Odometers & Partial<Entered & Calibration>,
  read?: Reading,
  here?: Stand,
): void {
  Object.assign(routeData, said)
  keepOdometers(said.routeODStart, read, here)
}

/** The truck's odometer stands at `miles` now. A first odometer above that was wrong, and becomes `miles`, too. */
export function countTo(miles: number, here?: Stand): void {
  const { routeODStart } = routeData
  const first = routeODStart && Math.min(routeODStart, miles)
  setOdometers({ routeODStart: first, routeODEnd: miles }, undefined, here)
}

/** A new day begins with the odometer at which the last one ended. If others have driven the truck since, its engine will tell. */
export function beginOdometers(): void {
  const { routeODStart, routeODEnd, startOdometerAOBRD, endOdometerAOBRD } = routeData
  setOdometers({ routeODStart: routeODEnd || routeODStart })
  // Only a driver with an AOBRD enters odometers himself.
  if (isConfigTrue('ALLOW_DRIVE_UPDATE'))
    setOdometers({ startOdometerAOBRD: endOdometerAOBRD || startOdometerAOBRD })
  else setOdometers({ startOdometerAOBRD: null, endOdometerAOBRD: null })
}

/**
 * `since` the truck's engine was heard last, the log has reckoned up to `counted` where the truck stood at `begin`. It never stood below `least`.
 * `isUnheard`: the truck was driven while no engine was heard.
 */
export type Reckoned = { since: number; counted: number; begin: number; least: number; isUnheard: boolean }

/**
 * Call it when the engine tells its odometer. The head of odometerReadings.ts tells which readings are believed. `isApart`: the
 * driver's phone isn't in the truck, so that one may be driving without him. `place`: where the phone is. It returns what the caller has to
 * correct in the log.
 */
export function followEngine(
  miles: number,
  { isApart = false, place }: { isApart?: boolean; place?: Omit<Stand, 'miles'> } = {},
): Reckoned | undefined {
  if (miles <= 0) return undefined
  const { RouteID, routeTractorID: truck, routeODStart } = routeData
  const [before, counted] = [{ ...told }, lastMiles()]
  Object.assign(told, { truck: NO_TRUCK, engine: nameOf(linkedEngine()), miles, at: Date.now() })
  const begin = countsSince(before, isApart)
  if (!begin) return undefined
  told.truck = truck
  const { first, last, at, heard } = odometersOf(truck)
  // An engine that has told nothing today, and tells less now than the phone has counted, shows that part of that way was another car's.
  // A new device may count somewhat less than the last one.
  const isSame = isBelieved(begin, heard)
  const goesOn = isSame && (at > 0 ? isSameCount(first, miles) : first <= miles && miles < last)
  const least = isSame ? heard : 0
  // Others may have driven the truck since the driver left it, or the phone has counted from 0. The day begins with what the engine tells,
  // less the way that he had driven by then. Before the route is known, the day may have begun long ago.
  const dayBegin = goesOn ? first : Math.min(begin, Math.max(least, begin - wayBetween(first, last)))
  setOdometers(
    { routeODEnd: miles, ...((routeODStart || RouteID) && { routeODStart: dayBegin }) },
    told,
    place && { lat: place.lat, lon: place.lon, miles },
  )
  // What the driver's phone hasn't counted while the engine was silent, he has driven unheard, or somebody else has.
  const isUnheard = begin > counted && isSameCount(first, miles) && isDue(before.at, SILENT)
  const isRight = begin >= counted && goesOn && !isUnheard
  return isRight ? undefined : { since: at, counted, begin, least, isUnheard }
}

const SILENT = 2 * MINUTE

const lastMiles = () => routeData.routeODEnd ?? 0

/**
 * Tells since which odometer the engine that has just told one (`told`) counts for the route's truck; 0 while it isn't believed. That is mostly
 * `told` itself. Where the truck has another dashboard, it is the reading `before` that: truck and phone have gone on together since.
 */
function countsSince(before: Reading, isApart: boolean): number {
  const isKnown = isEngineOfRoute() || engineOf(routeData.routeTractorID) === told.engine
  if (isKnown && isBelieved(told.miles, lastMiles())) return told.miles
  const miles = told.miles - before.miles
  const ridesAlong = miles > 0 && miles <= 2 && !isApart
  return ridesAlong && (isKnown || isEngineKnownHere()) ? before.miles : 0
}

/** Whether the engine's odometer is believed, as that of the route's truck. While it isn't, the phone counts by its positions. */
export const doesEngineCount = () =>
  told.truck === routeData.routeTractorID && !isDue(told.at, hearing.patience)

/**
 * Joins odometers of the same truck that the carrier tells, or an older copy. The higher last odometer counts, as the truck may have driven
 * on. A first odometer counts unless it is above the last one: the phone may have counted from 0, without an engine.
 */
export function joinOdometers({ routeODStart, routeODEnd }: Odometers): void {
  if ((routeODEnd ?? 0) > lastMiles()) setOdometers({ routeODEnd })
  if (routeODStart && (!lastMiles() || routeODStart <= lastMiles())) setOdometers({ routeODStart })
}
