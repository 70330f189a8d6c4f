import { build } from '../../core/build.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { roadside } from '../../records/log/roadside.ts'
import { configNumber } from '../settings.ts'

/**
 * The family of engine devices that was chosen. An IOSiX device has two numbers, by the road on which it is reached: Wi-Fi, or
 * Bluetooth LE and USB. The links alone change the one for the other (`takeRoad`).
 */
export const NO_DEVICE = 0
export const OBD_ADAPTER = 1
export const FRAMED_DEVICE = 2
export const IOSIX_WIFI = 3
export const IOSIX_BLE = 4

const FIRST_BLE_FIRMWARE = 120

export const getCurrentEngineConnection = () => configNumber('ENABLE_ENGINE_CONNECTION')

/** An adapter or a framed device over Bluetooth serial. */
export const isSerialDevice = () => [OBD_ADAPTER, FRAMED_DEVICE].includes(getCurrentEngineConnection())

/** An IOSiX device, or a PT30. */
export const isIoSixFamily = () => getCurrentEngineConnection() >= IOSIX_WIFI

/** A device of the first generation, or one that still runs its program. */
export const isUsingV1 = () =>
  getCurrentEngineConnection() <= IOSIX_WIFI || Number(firmware.ioSixFwVersion) < FIRST_BLE_FIRMWARE

/** An IOSiX device that is known to be of the second generation. */
export function isUsingV2(): boolean {
  const family = getCurrentEngineConnection()
  const isNewer = family > IOSIX_WIFI || Number(firmware.ioSixFwVersion) > FIRST_BLE_FIRMWARE
  return engineLink.pluginDeviceType === IOSIX && (isNewer || (build.server40 === 1 && family !== NO_DEVICE))
}

export const currentEngineHours = () => obdData.currEngineHours
export const isAdjustEngineOdometer = () => configNumber('ADJUST_ENGINE_ODOMETER') !== 0
export const isConfirmTruckChange = () => configNumber('CONFIRM_TRUCK_CHANGE') !== 0

/** Whether the screens tell of the engine link; an officer doesn't see it. */
export const engineConnectionEnabled = () =>
  getCurrentEngineConnection() !== NO_DEVICE && !roadside.hideEngineLine
