// Whether the driver's phone is in his truck. Each evening it rides home in his own car, and what it tells there is nothing of the truck's.
import { movingEngineMph } from '../config/facts/drivingSpeeds.ts'
import { engineOf } from '../config/lookups/odometerReadings.ts'
import { hasDriver } from '../config/signIn.ts'
import { isShortHaulFreight } from '../core/build.ts'
import { MINUTE } from '../core/text/units.ts'
import type { Fix } from '../platform/senses/position.ts'
import { tellsSpeed } from '../records/engine/engineHeard.ts'
import { motion } from '../records/engine/motion.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty, NO_MOVE } from '../records/log/duty.ts'
import { DRIVING, OFF_DUTY } from '../records/log/elogRow.ts'
import { BY_NOBODY, hasLeftByCable, routeData } from '../records/route/routeData.ts'
import { noteSpeed, type PhoneMotion, phoneMotion, saveGPSPoint, WALKING } from './motionSpeed.ts'

/** `perhaps`: he is at work, and may fetch a part in another car. If the log then has him drive, it was his truck. */
export type Aboard = 'yes' | 'perhaps' | 'no'

/**
 * An engine that is heard moves with the phone. If only one of the two does, somebody else drives the truck away, or the driver rides in another car.
 * Without an engine, his duty tells where he is; in a team also his word who drives next.
 */
export function judgeAboard({ mph, phone, currentDuty, moveType, ...facts }: Facts): Aboard {
  if (mph !== undefined) {
    const isApart = mph > movingEngineMph() ? phone === 'stands' : mph === 0 && phone === 'moves'
    return isApart ? 'no' : 'yes'
  }
  if (facts.hasLeftByCable) return 'no'
  if (moveType !== NO_MOVE) return 'yes'
  if (currentDuty === OFF_DUTY) return 'no'
  const mayLeave = facts.isParked || (currentDuty !== DRIVING && !facts.hasSeat)
  return mayLeave ? 'perhaps' : 'yes'
}

const factsNow = (phone: PhoneMotion) => ({
  phone,
  mph: tellsSpeed() ? engineMph() : undefined,
  // A tablet that is paired with the truck by cable tells it itself.
  hasLeftByCable: hasLeftByCable(),
  currentDuty: duty.currentDuty,
  moveType: duty.moveType,
  hasSeat: routeData.seatSaidBy !== BY_NOBODY,
  isParked: motion.isParked,
})
export type Facts = ReturnType<typeof factsNow>

export const aboard = (phone = phoneMotion(Date.now() - MINUTE)) => judgeAboard(factsNow(phone))

/** By one position. A phone that stands proves nothing: some tell a speed of 0 on the whole drive. */
export const aboardAt = ({ speedMetersPerSecond = 0 }: Fix) =>
  aboard(speedMetersPerSecond > WALKING ? 'moves' : 'unknown')

/**
 * Whether his truck stands where he has gone off duty, unless its engine is heard. Without a device, he may as well have forgotten "On Duty", and
 * drivers of short-haul freight never tap it.
 */
export const isTruckLeftOffDuty = () =>
  !isShortHaulFreight() && engineOf(routeData.routeTractorID) !== undefined

/** Takes a position of the phone's own. The way and the speed that it tells are the truck's, unless the driver has left that. */
export function noteWay(fix: Fix): void {
  const isElsewhere = hasDriver() && aboardAt(fix) === 'no'
  saveGPSPoint(fix, isElsewhere)
  noteSpeed(fix, isElsewhere)
}

/** The broadcast speed stays 0 while the driver rests, however fast the truck goes. */
export const engineMph = () => Math.max(obdData.lastTruckSpeed, obdData.rawSpeed)
