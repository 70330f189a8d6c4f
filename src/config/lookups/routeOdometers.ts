// The odometers of the route's day. Nobody else writes them, but for `takeTruck`: another truck has its own.
import { record } from '../../core/record.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'
import { isBackIn, isOfSameDay, lastMiles, MOST_IN_A_DAY, noteTold } from './milesCounted.ts'
import { isNamedAsRoutes, linkedEngine, nameOf } from './whoseEngine.ts'

type Odometers = Partial<Pick<RouteData, 'routeODStart' | 'routeODEnd'>>
type Entered = Pick<RouteData, 'startOdometerAOBRD' | 'endOdometerAOBRD' | 'editedOdometer'>
type Calibration = Pick<RouteData, 'currMileage' | 'currDistance'>

const odometers = record(() => ({
  /** What the engine told last, where that can't be his truck's; else Infinity. */
  strange: Infinity,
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

/** An engine has told its odometer; `withoutHim` while his phone stands. True when the day begins with another one now. */
export function followEngine(miles: number, { withoutHim = false } = {}): boolean {
  noteTold(nameOf(linkedEngine()), miles)
  if (miles <= 0 || !isNamedAsRoutes()) return false
  const { RouteID, routeTractorID, routeODStart, routeODEnd } = routeData
  const isAnothers = !isOfSameDay(lastMiles()[routeTractorID] ?? miles, miles)
  const isStrange =
    isAnothers || [routeODStart, routeODEnd].some((known) => known && !isOfSameDay(known, miles))
  const ridesAlong = miles === odometers.strange + 1 && !withoutHim
  // Without an engine the phone has counted from 0: that says nothing of where this one counts.
  const isFromZero = !isAnothers && (routeODEnd ?? 0) <= MOST_IN_A_DAY && miles > MOST_IN_A_DAY
  odometers.strange = isStrange && !ridesAlong && !isFromZero ? miles : Infinity
  // A device may slip, or sit in the truck beside his by now. One that counts mile by mile rides with him: the route was wrong.
  if (odometers.strange === miles) return false
  const driven = milesBetween(routeODStart ?? 0, routeODEnd ?? 0)
  countTo(miles)
  // Others may have driven it since he left it.
  if (isBackIn(routeTractorID)) setOdometers({ routeODStart: miles - driven })
  // What was believed may have been nonsense. Where the day's beginning was, too, what he has driven so far stays driven.
  else if (isStrange && !isOfSameDay(routeODStart ?? 0, miles))
    setOdometers({ routeODStart: Math.max(0, miles - Number(ridesAlong) - driven) })
  // Before the route is known, the day may have begun long ago.
  if (RouteID && !routeODStart) setOdometers({ routeODStart: miles })
  return routeData.routeODStart !== routeODStart
}

const milesBetween = (earlier: number, later: number) =>
  isOfSameDay(earlier, later) ? Math.max(0, later - earlier) : 0

/** What the carrier or an older copy knows of the same truck, which may have counted on since: without an engine, from 0. */
export function joinOdometers({ routeODStart, routeODEnd }: Odometers): void {
  if ((routeODEnd ?? 0) > (routeData.routeODEnd ?? 0)) setOdometers({ routeODEnd })
  const isReached = !routeData.routeODEnd || (routeODStart ?? 0) <= routeData.routeODEnd
  if (isReached) setOdometers({ routeODStart: routeODStart ?? routeData.routeODStart })
}
