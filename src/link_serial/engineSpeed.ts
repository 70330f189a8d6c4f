import { getLastSpeedAt } from '../config/signIn.ts'
import { SECOND } from '../core/units.ts'
import { isDue } from '../engine/signsOfLife.ts'
import { setLastSpeed } from '../location/motionSpeed.ts'
import { obdData } from '../records/engine/obdData.ts'

/** The speed that a device over Bluetooth serial tells, in whole mph. */
export function takeEngineSpeed(mph: number): void {
  const now = Date.now()
  Object.assign(obdData, { lastTruckSpeed: mph, rawSpeed: mph, speedBroadcasting: true })
  obdData.lastEngineSpeedTime = obdData.lastStreamResponse = now
  // A phone in a truck that stands tells no new position: its last one, taken while the truck still rolled, would show
  // motion for minutes. These devices know no position that would take its place.
  if (mph === 0 && isDue(getLastSpeedAt(), 20 * SECOND)) setLastSpeed(0)
}
