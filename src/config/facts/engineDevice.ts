import { build } from '../../core/build.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { roadside } from '../../records/log/roadside.ts'
import { configNumber } from '../settings.ts'

const WIFI_DEVICE = 3
const FIRST_BLE_FIRMWARE = 120

/** 0 none; over Bluetooth serial 1 and 2; 3 over Wi-Fi; 4 over Bluetooth LE or USB. */
export const getCurrentEngineConnection = () => configNumber('ENABLE_ENGINE_CONNECTION')

/** An adapter or a framed device over Bluetooth serial. */
export const isSerialDevice = () => [1, 2].includes(getCurrentEngineConnection())

/** A device of the first generation, or one that still runs its program. */
export const isUsingV1 = () =>
  getCurrentEngineConnection() <= WIFI_DEVICE || Number(firmware.ioSixFwVersion) < FIRST_BLE_FIRMWARE

/** An IOSiX device that is known to be of the second generation. */
export function isUsingV2(): boolean {
  const family = getCurrentEngineConnection()
  const isNewer = family > WIFI_DEVICE || Number(firmware.ioSixFwVersion) > FIRST_BLE_FIRMWARE
  return engineLink.pluginDeviceType === IOSIX && (isNewer || (build.server40 === 1 && family !== 0))
}

export const currentEngineHours = () => obdData.currEngineHours
export const isAdjustEngineOdometer = () => configNumber('ADJUST_ENGINE_ODOMETER') !== 0
export const isConfirmTruckChange = () => configNumber('CONFIRM_TRUCK_CHANGE') !== 0

/** Whether the screens tell of the engine link; an officer doesn't see it. */
export const engineConnectionEnabled = () => getCurrentEngineConnection() !== 0 && !roadside.hideEngineLine
