// The odometers of the route's day. Nobody else writes them, but for `takeTruck`: another truck has its own.
import { record } from '../../core/record.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { isEngineOfRoute } from './routeVehicle.ts'

type Odometers = Partial<Pick<RouteData, 'routeODStart' | 'routeODEnd'>>

const engine = record(() => ({ isDoubted: false }))

/** Somebody says what they were. */
export const setOdometers = (said: Odometers) => Object.assign(routeData, said)

/** The truck has come so far: its day can't have begun beyond. */
export function countTo(miles: number): void {
  setOdometers({ routeODEnd: miles })
  if ((routeData.routeODStart ?? 0) > miles) setOdometers({ routeODStart: miles })
}

/** An engine has told its odometer. True when the day begins with another one now. */
export function followEngine(miles: number): boolean {
  if (miles <= 0 || !isEngineOfRoute()) return false
  // Nobody drives backwards: a single low reading is a slip of the device. If the next one is low too, the route was wrong.
  engine.isDoubted = !engine.isDoubted && miles < (routeData.routeODEnd ?? 0)
  if (engine.isDoubted) return false
  const { RouteID, routeODStart } = routeData
  countTo(miles)
  // Before the route is known, the day may have begun long ago.
  if (RouteID && !routeODStart) setOdometers({ routeODStart: miles })
  return routeData.routeODStart !== routeODStart
}

/** What the carrier or an older copy knows of the same truck, which may have counted on since. */
export function joinOdometers({ routeODStart, routeODEnd }: Odometers): void {
  setOdometers({ routeODStart: routeODStart ?? routeData.routeODStart })
  if ((routeODEnd ?? 0) > (routeData.routeODEnd ?? 0)) setOdometers({ routeODEnd })
}
