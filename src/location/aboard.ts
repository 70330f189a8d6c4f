// Whether the driver's phone is in his truck. Each evening it rides home in his own car, and what it tells there is nothing of the truck's.
import { movingEngineMph } from '../config/facts/drivingSpeeds.ts'
import { engineOf } from '../config/lookups/odometerReadings.ts'
import { hasDriver } from '../config/signIn.ts'
import { isShortHaulFreight } from '../core/build.ts'
import { MINUTE } from '../core/text/units.ts'
import type { Fix } from '../platform/senses/position.ts'
import { tellsSpeed } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty, NO_MOVE } from '../records/log/duty.ts'
import { OFF_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { BY_CABLE, isTeamToday, routeData } from '../records/route/routeData.ts'
import { noteSpeed, type PhoneMotion, phoneMotion, saveGPSPoint, WALKING } from './motionSpeed.ts'

/**
 * An engine that is heard moves with the phone. If only one of the two does, somebody else drives the truck away, or the driver rides in another car.
 * Without an engine, his duty tells where he is. At work he may ride in another car all the same: the log goes by the guess that he is in his truck,
 * and `guessedDrives.ts` puts it right.
 */
export function aboard(phone: PhoneMotion = phoneMotion(Date.now() - MINUTE)): boolean {
  if (tellsSpeed())
    return engineMph() > movingEngineMph() ? phone !== 'stands' : engineMph() > 0 || phone !== 'moves'
  // Who sleeps alone sits in his truck only if that stands, or its engine is heard.
  const restsOutside = engineOf(routeData.routeTractorID) && !isTeamToday() ? SLEEPER : OFF_DUTY
  return routeData.seatSaidBy !== BY_CABLE && (duty.moveType !== NO_MOVE || duty.currentDuty > restsOutside)
}

/** By one position. A phone that stands proves nothing: some tell a speed of 0 on the whole drive. */
export const aboardAt = ({ speedMetersPerSecond = 0 }: Fix) =>
  aboard(speedMetersPerSecond > WALKING ? 'moves' : 'unknown')

/**
 * Whether his truck stands where he has gone off duty, unless its engine is heard. Without a device, he may as well have forgotten "On Duty", and
 * drivers of short-haul freight never tap it.
 */
export const isTruckLeftOffDuty = () =>
  !isShortHaulFreight() && engineOf(routeData.routeTractorID) !== undefined

/** Takes a position of the phone's own. The speed that it tells is the truck's, unless the driver has left that. */
export function noteWay(fix: Fix): void {
  saveGPSPoint(fix)
  noteSpeed(hasDriver() && !aboardAt(fix) ? { ...fix, speedMetersPerSecond: 0 } : fix)
}

/** The broadcast speed stays 0 while the driver rests, however fast the truck goes. */
export const engineMph = () => Math.max(obdData.lastTruckSpeed, obdData.rawSpeed)
