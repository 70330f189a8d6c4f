// How fast the truck is by its engine and by the phone. Neither is believed for ever.
import { motionThreshHold } from '../../config/facts/aobrd.ts'
import { MINUTE, MPS_TO_MPH, SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { getCalcSpeed, phoneMotion } from '../../location/motionSpeed.ts'
import { handedIn } from '../../location/track/keepPosition.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { BY_HAND, duty, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'

const FRESH_FOR = 5 * MINUTE

/** Positions of a driver who rests don't count: he may sit in another car. */
const hasFreshSpeed = () => !isDue(lastPosition.speedAt, FRESH_FOR)

/** By the way between the last positions. */
export function gpsMph(): number {
  // Asked in any case: it forgets the old ones.
  const mph = getCalcSpeed()
  return hasFreshSpeed() ? mph : 0
}

/** As the phone told it with its last position, in m/s. */
export const phoneSpeed = () =>
  hasFreshSpeed() && !hasStoodSince(lastPosition.speedAt) ? lastPosition.speed : 0

/** A phone in a truck that stands tells no new position: its last one was taken while the truck still rolled. */
const hasStoodSince = (at: number) => obdData.rawSpeed === 0 && obdData.speedHeardAt - at > 20 * SECOND

/** By the very last position. A driver who rests is told one a minute, and they don't count as his truck's. */
export function isPhoneRiding(): boolean {
  const { receivedAt = 0, speedMetersPerSecond = 0 } = handedIn.lastTabletPosition ?? {}
  return !isDue(receivedAt, 2 * MINUTE) && speedMetersPerSecond * MPS_TO_MPH > motion.gpsMotionThreshHold
}

/** Its device talks, but the engine tells it no speed. An engine that is off, or says 0, counts: the truck is on a ferry. */
export const isEngineMute = () =>
  engineHeard() === 'talks' && obdData.ignitionOn !== false && isDue(obdData.speedHeardAt, 30 * SECOND)

/** By the engine while it tells its speed; else by the phone, which must show more than `phoneMph`. */
export function isTruckMoving(phoneMph: number): boolean {
  if (!tellsSpeed()) return phoneSpeed() * MPS_TO_MPH > phoneMph
  // The broadcast speed stays 0 while the driver rests, however fast the truck goes.
  const isMoving = Math.max(obdData.lastTruckSpeed, obdData.rawSpeed) > motionThreshHold()
  // Another one may drive it away from him.
  return isMoving && phoneMotion(Date.now() - 20 * SECOND) !== 'stands'
}

/**
 * The truck moves, and the log doesn't say that its driver drives, nor that another one does. Driving needs some seconds to
 * begin by itself. A yard move or personal use that the driver began goes on until he ends it: he may have forgotten.
 */
export function movesBesideLog(): boolean {
  const { currentDuty, moveType, moveOrigin } = duty
  const endsByItself = moveType !== NO_MOVE && moveOrigin !== BY_HAND
  const isTold = currentDuty === DRIVING || endsByItself || routeData.coDriverNotDriving
  const isAboutToBe = currentDuty === ON_DUTY && !isDue(motion.motionActivated, MINUTE)
  return !isTold && !isAboutToBe && isTruckMoving(motion.gpsMotionThreshHold)
}

const tellsSpeed = () =>
  engineHeard() === 'talks' && (obdData.speedBroadcasting || !isDue(obdData.speedHeardAt, 30 * SECOND))
