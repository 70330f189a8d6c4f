import {
  FRAMED_DEVICE,
  IOSIX_BLE,
  IOSIX_WIFI,
  NO_DEVICE,
  OBD_ADAPTER,
} from '../../../config/facts/engineDevice.ts'
import './texts.ts'

/** Families of engine devices, in the order of the page. */
export const FAMILIES = [
  { family: IOSIX_BLE, name: 'device.ble', note: 'device.bleNote' },
  { family: IOSIX_WIFI, name: 'device.wifi', note: 'device.wifiNote' },
  { family: OBD_ADAPTER, name: 'device.adapter', note: 'device.paired' },
  { family: FRAMED_DEVICE, name: 'device.heavy', note: 'device.paired' },
  { family: NO_DEVICE, name: 'device.none' },
]
