/*
 * What speaks over Bluetooth serial is a `SerialFamily` (`connection/serialState.ts`), named below. It writes
 * through `commandQueue.ts` only, takes the head out when its reply has come, and says
 * `noteProcessedResponse`: after a minute without, the link is opened anew. Another device gets the phone's
 * one serial client from `openAccessory`, while the engine link waits, and gives it back with
 * `closeAccessory` at every end.
 *
 * Each connection of the framed device leads through `bootloader/pass.ts`, the only place that replaces its
 * program. Its live times are read by the clock that it was last set to (`framed/deviceTime.ts`), not by the
 * home terminal's.
 *
 * `sim/sameDrive.test.ts` holds every kind of device to the same log: a new one joins its table.
 */

import { FRAMED_DEVICE, OBD_ADAPTER } from '../config/facts/engineDevice.ts'
import type { Folder } from '../core/folder.ts'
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
