import { restartDevice } from '../../../link_wifi_ble/ble/iosixReset.ts'
import { renewLink } from '../../../link_wifi_ble/keepLink.ts'
import { initialReset } from '../../../link_wifi_ble/wifi/initialReset.ts'
import { deviceTalk } from '../../../records/engine/deviceTalk.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { loadLanguages } from '../../../server/files/languageFile.ts'
import { restartWished } from '../wishes.ts'

/** What the carrier can restart, by the number in `RestartApp`. */
const RESTARTS: Record<number, () => unknown> = {
  1: () => restartWished.emit('when idle'),
  2: renewLink,
  3() {
    engineLink.initialResetComplete = 0
  },
  4() {
    deviceTalk.debugDataRequest = Date.now()
  },
  5() {
    engineLink.isBleResetOrdered = true
  },
  6: () => restartWished.emit('now'),
  7: loadLanguages,
}

export function restart(code: number): void {
  RESTARTS[code]?.()
  // A reset of the engine device is tried with each answer until it has worked.
  if (engineLink.initialResetComplete === 0) void initialReset()
  if (engineLink.isBleResetOrdered) void restartDevice()
}
