// The odometers of the route's day. Only this file writes them, and `takeTruck`, as another truck has its own odometer.
import { isDue } from '../../core/time/timeSince.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'
import {
  isBelieved,
  isSameCount,
  NO_TRUCK,
  noteStand,
  type Reading,
  standOf,
  told,
} from './odometerReadings.ts'
import { isEngineKnownHere, isEngineOfOther, isEngineOfRoute, linkedEngine, nameOf } from './whoseEngine.ts'

type Odometers = Partial<Pick<RouteData, 'routeODStart' | 'routeODEnd'>>
type Entered = Pick<RouteData, 'startOdometerAOBRD' | 'endOdometerAOBRD' | 'editedOdometer'>
type Calibration = Pick<RouteData, 'currMileage' | 'currDistance'>

/** For the driver, the carrier or a calculation that knows the odometers. Fields that are left out stay. */
export const setOdometers = (said: Odometers & Partial<Entered & Calibration>) =>
  Object.assign(routeData, said)

/** The truck's odometer stands at `miles` now. A first odometer above that was wrong, and becomes `miles`, too. */
export function countTo(miles: number): void {
  setOdometers({ routeODEnd: miles })
  if ((routeData.routeODStart ?? 0) > miles) setOdometers({ routeODStart: miles })
}

/** A new day begins with the odometer at which the last one ended. */
export function beginOdometers(): void {
  const { routeODStart, routeODEnd, startOdometerAOBRD, endOdometerAOBRD } = routeData
  setOdometers({ routeODStart: routeODEnd || routeODStart })
  // Only a driver with an AOBRD enters odometers himself.
  if (isConfigTrue('ALLOW_DRIVE_UPDATE'))
    setOdometers({ startOdometerAOBRD: endOdometerAOBRD || startOdometerAOBRD })
  else setOdometers({ startOdometerAOBRD: null, endOdometerAOBRD: null })
}

/**
 * Call it when the engine tells its odometer. The head of odometerReadings.ts tells which readings are believed. `phoneStands`: the
 * driver's phone stands still, so the truck may be driving without him. If earlier readings of today change with it, it
 * returns a function that corrects them: the caller needs that for the rows of the running drive.
 */
export function followEngine(miles: number, { phoneStands = false } = {}): Count | undefined {
  if (miles <= 0) return undefined
  const before = { ...told }
  const { RouteID, routeTractorID: truck, routeODStart } = routeData
  const stand = standOf(truck)
  Object.assign(told, { truck: NO_TRUCK, engine: nameOf(linkedEngine()), miles, at: Date.now() })
  const since = countsSince(before, phoneStands, stand)
  if (!since) return undefined
  const last = lastMiles()
  told.truck = truck
  noteStand(told)
  // Others may have driven the truck since the driver left it, or another engine counts for it now. Then an earlier odometer is the new one
  // less the miles that the driver has driven since: 256,391 if he has driven 40 and the engine tells 256,431.
  const isMoved =
    since < miles || [stand, before].some((reading) => reading?.at && reading.engine !== told.engine)
  const counted = (earlier: number) =>
    isMoved || !earlier || earlier > miles || !isSameCount(earlier, miles)
      ? Math.max(0, since - milesBetween(earlier, last))
      : earlier
  setOdometers({ routeODEnd: miles })
  // Only if the route is known: before that, the day may have begun long ago.
  if (routeODStart || RouteID) setOdometers({ routeODStart: counted(routeODStart ?? 0) })
  return routeData.routeODStart !== routeODStart || miles < last ? counted : undefined
}

const lastMiles = () => routeData.routeODEnd || routeData.routeODStart || 0

/**
 * Tells since which odometer the engine that has just told one (`told`) counts for the route's truck; 0 while it isn't believed. That is mostly
 * `told` itself. Where the truck has another dashboard, it is the reading `before` that: truck and phone have gone on together since.
 */
function countsSince(before: Reading, phoneStands: boolean, stand?: Reading): number {
  const goesOn = stand?.engine === told.engine && isBelieved(told.miles, stand.miles)
  if ((goesOn || isEngineOfRoute()) && isBelieved(told.miles, lastMiles())) return told.miles
  // The phone has counted another way since. A drive that is under way ends with that count.
  if (goesOn && phoneStands) return told.miles
  // A new phone may have counted a way in a truck that the driver hadn't named.
  const isNear = !isEngineOfOther() && isSameCount(told.miles, lastMiles())
  const mayCount = isNear || isEngineOfRoute() || isEngineKnownHere()
  const miles = told.miles - before.miles
  const ridesAlong = before.engine === told.engine && miles > 0 && miles <= 2 && !phoneStands
  return mayCount && ridesAlong && before.truck === NO_TRUCK ? before.miles : 0
}

/** An odometer that was read earlier today, as the engine counts now. */
type Count = (earlier: number) => number

/** Whether the engine's odometer is believed, as that of the route's truck. While it isn't, the phone counts by its positions. */
export const doesEngineCount = () =>
  told.truck === routeData.routeTractorID && !isDue(told.at, hearing.patience)

const milesBetween = (earlier: number, later: number) =>
  isSameCount(earlier, later) ? Math.max(0, later - earlier) : 0

/**
 * Joins odometers of the same truck that the carrier tells, or an older copy. The higher last odometer counts, as the truck may have driven
 * on. A first odometer counts unless it is above the last one: the phone may have counted from 0, without an engine.
 */
export function joinOdometers({ routeODStart, routeODEnd }: Odometers): void {
  if ((routeODEnd ?? 0) > (routeData.routeODEnd ?? 0)) setOdometers({ routeODEnd })
  const isReached = !routeData.routeODEnd || (routeODStart ?? 0) <= routeData.routeODEnd
  if (isReached) setOdometers({ routeODStart: routeODStart ?? routeData.routeODStart })
}
