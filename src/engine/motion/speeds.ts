// How fast the truck is, by its engine and by the phone. Old speeds of either don't count.
import { MOVING_PHONE_MPH, movingEngineMph } from '../../config/facts/drivingSpeeds.ts'
import { MINUTE, MPS_TO_MPH, SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { aboard, engineMph } from '../../location/aboard.ts'
import { getCalcSpeed, phoneMotion } from '../../location/motionSpeed.ts'
import { handedIn } from '../../location/track/keepPosition.ts'
import { engineHeard, tellsSpeed } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { BY_HAND, duty, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'

const FRESH_FOR = 5 * MINUTE

/** By the distance between the phone's last positions, while it is in the truck. */
export const gpsMph = () => (aboard() ? getCalcSpeed() : 0)

/** In m/s, as the phone told it with its last position. 0 while the driver seems to be in another car (`noteWay`). */
export const phoneSpeed = () =>
  isDue(lastPosition.speedAt, FRESH_FOR) || hasStoodSince(lastPosition.speedAt) ? 0 : lastPosition.speed

/** A phone that stands tells no new position. Its last one is of the rolling truck, while the engine already tells 0. */
const hasStoodSince = (at: number) => obdData.rawSpeed === 0 && obdData.speedHeardAt - at > 20 * SECOND

/** Whether the phone moves, in whatever car. This also counts positions of a driver who rests, which come once a minute. */
export function isPhoneRiding(): boolean {
  const { receivedAt = 0, speedMetersPerSecond = 0 } = handedIn.lastTabletPosition ?? {}
  return !isDue(receivedAt, 2 * MINUTE) && speedMetersPerSecond * MPS_TO_MPH > MOVING_PHONE_MPH
}

/**
 * Whether the phone's speed must stand in for the engine's: no device talks, or it gets no speed from the engine. An engine that is off
 * isn't mute: on a ferry, the truck stands. A carrier that pairs its phones with trucks goes by their devices alone.
 */
export const isEngineMute = () =>
  engineHeard() === 'talks'
    ? obdData.ignitionOn !== false && !tellsSpeed()
    : !pairingReport.companyTabletPairing

/** By the engine, while it tells a speed. Otherwise by the phone, which must be faster than `phoneMph`. */
export function isTruckMoving(phoneMph = MOVING_PHONE_MPH): boolean {
  if (!tellsSpeed()) return phoneSpeed() * MPS_TO_MPH > phoneMph
  return engineMph() > movingEngineMph() && aboard(phoneMotion(Date.now() - 20 * SECOND))
}

/** Engine or phone tells that the truck stands. Without a link and without satellites, nobody knows. */
export const isSeenStanding = () =>
  !isTruckMoving() && (tellsSpeed() || phoneMotion(Date.now() - MINUTE) === 'stands')

/**
 * The truck moves, and the driver's log tells neither his driving nor a co-driver's: the home page warns him. On Duty, he has a minute
 * in which driving begins by itself. A yard move or personal use that he began by hand doesn't count as told: he may have forgotten to
 * end it.
 */
export function movesBesideLog(): boolean {
  const { currentDuty, moveType, moveOrigin } = duty
  const endsByItself = moveType !== NO_MOVE && moveOrigin !== BY_HAND
  const isTold = currentDuty === DRIVING || endsByItself || routeData.coDriverNotDriving
  const isAboutToBe = currentDuty === ON_DUTY && !isDue(motion.motionActivated, MINUTE)
  return !isTold && !isAboutToBe && isTruckMoving()
}
