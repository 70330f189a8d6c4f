import { isDue } from '../core/time/timeSince.ts'
import { forgetEngineValues } from '../link_wifi_ble/ble/afterLoss.ts'
import { deviceSpoke, hearing } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'

/** The speed that a device over Bluetooth serial tells, in whole mph. */
export function takeEngineSpeed(mph: number): void {
  const now = Date.now()
  deviceSpoke()
  Object.assign(obdData, { lastTruckSpeed: mph, rawSpeed: mph })
  obdData.lastEngineSpeedTime = obdData.speedHeardAt = now
}

/** Forgets the last speed once no new one comes: the engine may have been switched off while the truck still rolled. */
export function dropOldSpeed(): void {
  if (!obdData.lastEngineSpeedTime || !isDue(obdData.lastEngineSpeedTime, hearing.patience)) return
  Object.assign(obdData, { lastTruckSpeed: 0, lastEngineSpeedTime: 0 })
  forgetEngineValues()
}
