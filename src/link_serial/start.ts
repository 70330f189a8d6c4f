import type { Folder } from '../core/folder.ts'
import { useSerialRoad } from '../link_wifi_ble/serialRoad.ts'
import { bluetoothSerial } from './connection/link.ts'

export default {
  listen() {
    useSerialRoad(bluetoothSerial)
  },
} satisfies Folder
