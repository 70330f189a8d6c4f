// Whether the phone is in the driver's truck. Each evening it rides home in his own car, and what it tells there is nothing of the truck's.
import { movingEngineMph } from '../config/facts/drivingSpeeds.ts'
import { tellsSpeed } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty, NO_MOVE } from '../records/log/duty.ts'
import { OFF_DUTY } from '../records/log/elogRow.ts'
import { hasLeftByCable } from '../records/route/routeData.ts'
import { WALKING } from './motionSpeed.ts'

/**
 * An engine that is heard moves with the phone, or the phone stands. If none tells a speed, the phone is taken to be where the driver's duty
 * has him: the berth is in the truck, and off duty he may sit in any car. `metersPerSecond`: the speed that the phone tells with the position
 * in question.
 */
export function aboard(metersPerSecond = 0): boolean {
  if (!tellsSpeed()) return !hasLeft()
  return metersPerSecond <= WALKING || Math.max(obdData.lastTruckSpeed, obdData.rawSpeed) > movingEngineMph()
}

/** A tablet that is paired with the truck by cable tells it itself. */
const hasLeft = () => hasLeftByCable() || (duty.currentDuty === OFF_DUTY && duty.moveType === NO_MOVE)
