/*
 * Devices over Bluetooth serial. Two kinds tell of the engine: an OBD-II adapter, which is asked in lines of text
 * (`obd/`), and the framed device, which reports a heavy truck's J1939 and J1708 values in packets (`framed/`). Two
 * accessories have nothing to do with the engine: a tank that doses fuel additive (`doser/`), and a weight scale.
 *
 * An engine device is a `SerialFamily` (`connection/serialState.ts`), listed below. It writes only through
 * `commandQueue.ts`. When the reply to a command has come, it takes that command out of the queue and calls
 * `noteProcessedResponse`: after a minute without that call the link is opened anew.
 *
 * The phone can hold one Bluetooth-serial connection at a time. An accessory gets it from `openAccessory`, and the engine
 * link waits. Afterwards it must call `closeAccessory`, also after a failure.
 *
 * At each connection the framed device goes through its bootloader (`bootloader/pass.ts`), the only place where its
 * program can be replaced. It has a clock of its own: read the times of live values by the time to which that clock was
 * set (`framed/deviceTime.ts`), not by the home terminal's.
 *
 * `sim/stories/log/sameDrive.test.ts` drives the same way with every kind of device, and expects the same log. Add a new kind there.
 */

import { FRAMED_DEVICE, OBD_ADAPTER } from '../config/facts/engineDevice.ts'
import type { Folder } from '../core/folder.ts'
import { useSerialRoad } from '../link_wifi_ble/serialRoad.ts'
import { passOverSilent } from './connection/adapters.ts'
import { start, stop, useSerialFamilies } from './connection/connect.ts'
import { bluetoothSerial } from './connection/link.ts'
import { reconnectWished, silenceNoticed } from './connection/serialState.ts'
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
    silenceNoticed.on(() => {
      stop()
      void passOverSilent().then(start)
    })
  },
} satisfies Folder
