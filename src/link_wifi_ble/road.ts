import {
  FRAMED_DEVICE,
  getCurrentEngineConnection,
  IOSIX_BLE,
  IOSIX_WIFI,
  OBD_ADAPTER,
} from '../config/facts/engineDevice.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import type { Road } from '../records/engine/engineHeard.ts'
import { wiFiOnly } from './linkState.ts'

/** The roads that the app opens itself. A device on USB talks as soon as it is plugged in. */
export type WantedRoad = Exclude<Road, 'USB'>

const ROADS: Partial<Record<number, WantedRoad>> = {
  [OBD_ADAPTER]: 'Bluetooth serial',
  [FRAMED_DEVICE]: 'Bluetooth serial',
  [IOSIX_BLE]: 'Bluetooth LE',
}

export function roadNow(): WantedRoad | undefined {
  const family = getCurrentEngineConnection()
  if (family === IOSIX_WIFI) return wiFiOnly() ? 'access point' : 'Wi-Fi Direct'
  return ROADS[family]
}

const ON_WIFI: Road[] = ['access point', 'Wi-Fi Direct']

/**
 * From now on the IOSiX device is reached over this road. The setting, which the carrier is told, has only two values for
 * it: Wi-Fi, and Bluetooth LE, which also stands for USB.
 */
export const takeRoad = (road: Road) =>
  setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', ON_WIFI.includes(road) ? IOSIX_WIFI : IOSIX_BLE)
