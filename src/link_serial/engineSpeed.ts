import { linkedEngine, whoseEngine } from '../config/lookups/whoseEngine.ts'
import { isDue } from '../core/time/timeSince.ts'
import { isPhoneRiding } from '../engine/motion/speeds.ts'
import { forgetEngineValues } from '../link_wifi_ble/ble/afterLoss.ts'
import { deviceSpoke, hearing } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'
import { positionLoss } from '../records/route/positionLoss.ts'

/** The speed that a device over Bluetooth serial tells, in whole mph. */
export function takeEngineSpeed(mph: number): void {
  const now = Date.now()
  deviceSpoke()
  if (isLeftBehind()) return
  Object.assign(obdData, { lastTruckSpeed: mph, rawSpeed: mph, speedBroadcasting: true })
  obdData.lastEngineSpeedTime = obdData.speedHeardAt = now
}

/** The adapter of the truck that the driver has left is heard until a colleague drives it off. */
const isLeftBehind = () =>
  whoseEngine(linkedEngine()) === 'other' && !isPhoneRiding() && !positionLoss.locationError

/** The engine was switched off while the truck still rolled, or its bus is silent: nobody drives on at the last speed for ever. */
export function dropOldSpeed(): void {
  if (!obdData.speedBroadcasting || !isDue(obdData.lastEngineSpeedTime, hearing.patience)) return
  obdData.lastTruckSpeed = 0
  forgetEngineValues()
}
