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
  Object.assign(obdData, { lastTruckSpeed: mph, rawSpeed: mph })
  obdData.lastEngineSpeedTime = obdData.speedHeardAt = now
}

/** The driver has taken another truck, but the old one's adapter is still heard. A colleague may drive that one off now. */
const isLeftBehind = () =>
  whoseEngine(linkedEngine()) === 'other' && !isPhoneRiding() && !positionLoss.locationError

/** Forgets the last speed once no new one comes: the engine may have been switched off while the truck still rolled. */
export function dropOldSpeed(): void {
  if (!obdData.lastEngineSpeedTime || !isDue(obdData.lastEngineSpeedTime, hearing.patience)) return
  Object.assign(obdData, { lastTruckSpeed: 0, lastEngineSpeedTime: 0 })
  forgetEngineValues()
}
