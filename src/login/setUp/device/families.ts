/*
 * Lists the engine device families that the driver can pick, with names and, except for no device,
 * a note on how its id looks or where it is paired.
 */
import {
  FRAMED_DEVICE,
  IOSIX_BLE,
  IOSIX_WIFI,
  NO_DEVICE,
  OBD_ADAPTER,
} from '../../../config/facts/engineDevice.ts'

const PAIRED = 'Paired over Bluetooth in the phone’s settings'

/** Families of engine devices, in the order of the page. */
export const FAMILIES = [
  { family: IOSIX_BLE, name: 'Bluetooth', note: 'Its id has 12 characters' },
  { family: IOSIX_WIFI, name: 'Wi-Fi', note: 'A shorter id' },
  { family: OBD_ADAPTER, name: 'OBD-II adapter', note: PAIRED },
  { family: FRAMED_DEVICE, name: 'J1939/J1708 adapter', note: PAIRED },
  { family: NO_DEVICE, name: "None - I don't need an engine connection" },
]
