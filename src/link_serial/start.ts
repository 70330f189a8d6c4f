import type { Folder } from '../core/folder.ts'
import { FRAMED_DEVICE, OBD_ADAPTER } from '../link_wifi_ble/linkState.ts'
import { useSerialRoad } from '../link_wifi_ble/serialRoad.ts'
import { start, stop, useSerialFamilies } from './connection/connect.ts'
import { bluetoothSerial } from './connection/link.ts'
import { reconnectWished } from './connection/serialState.ts'
import { framedDevice } from './framed/framedDevice.ts'
import { obdAdapter } from './obd/adapter.ts'

export default {
  pages: { doser: () => import('./doser/DoserPage.vue') },
  listen() {
    useSerialFamilies({ [OBD_ADAPTER]: obdAdapter, [FRAMED_DEVICE]: framedDevice })
    useSerialRoad(bluetoothSerial)
    reconnectWished.on(() => {
      stop()
      void start()
    })
  },
} satisfies Folder
