import {
  FRAMED_DEVICE,
  getCurrentEngineConnection,
  IOSIX_BLE,
  IOSIX_WIFI,
  OBD_ADAPTER,
} from '../config/facts/engineDevice.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import type { Road } from '../records/engine/engineHeard.ts'
import { isWifiNeeded, type WantedRoad, wiFiOnly } from './linkState.ts'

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

export const ON_WIFI: (Road | undefined)[] = ['access point', 'Wi-Fi Direct']

/**
 * From now on the IOSiX device is reached over this road. The setting, which the carrier is told, has only two values for
 * it: Wi-Fi, and Bluetooth LE, which also stands for USB.
 */
export function takeRoad(road: Road): Promise<boolean> {
  const isByWifi = isWifiNeeded() ? road !== 'USB' : ON_WIFI.includes(road)
  return setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', isByWifi ? IOSIX_WIFI : IOSIX_BLE)
}
