import { build } from '../../core/build.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { roadside } from '../../records/log/roadside.ts'
import { configNumber } from '../settings.ts'

/**
 * The families of engine devices, as the setting `ENABLE_ENGINE_CONNECTION` numbers them. An IOSiX device has two numbers: 3 while the
 * phone reaches it by Wi-Fi, 4 by Bluetooth LE or USB. The links change the one into the other (`takeRoad`).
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

/** Whether the device is of the first generation, or still has firmware of that time. */
export const isUsingV1 = () =>
  getCurrentEngineConnection() <= IOSIX_WIFI || Number(firmware.ioSixFwVersion) < FIRST_BLE_FIRMWARE

/** Whether the device is an IOSiX that is known to be of the second generation. */
export function isUsingV2(): boolean {
  const family = getCurrentEngineConnection()
  const isNewer = family > IOSIX_WIFI || Number(firmware.ioSixFwVersion) > FIRST_BLE_FIRMWARE
  return engineLink.pluginDeviceType === IOSIX && (isNewer || (build.server40 === 1 && family !== NO_DEVICE))
}

export const currentEngineHours = () => obdData.currEngineHours
export const isAdjustEngineOdometer = () => configNumber('ADJUST_ENGINE_ODOMETER') !== 0
export const isConfirmTruckChange = () => configNumber('CONFIRM_TRUCK_CHANGE') !== 0

/** Whether the screens show the engine link. They don't if there is no device, nor to an officer. */
export const engineConnectionEnabled = () =>
  getCurrentEngineConnection() !== NO_DEVICE && !roadside.hideEngineLine
