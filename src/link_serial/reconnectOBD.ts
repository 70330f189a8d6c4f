import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { modalDisplay, modalHideTry } from '../core/screen/prompts/busy.ts'
import { SECOND } from '../core/text/units.ts'
import { startInternetRedirect } from '../link_wifi_ble/devices/deviceSearch.ts'
import { closeObd, startLinkOfDevice, startOBD } from '../link_wifi_ble/engineLink.ts'
import { IOSIX_BLE, IOSIX_WIFI, wiFiOnly } from '../link_wifi_ble/linkState.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { checkBlueTooth } from './connection/link.ts'

/** The driver has tapped the line that says that his engine device is missing. */
export async function reconnectOBD(): Promise<void> {
  const family = getCurrentEngineConnection()
  if (family === IOSIX_WIFI) {
    if (wiFiOnly()) await Promise.all([startOBD(), startInternetRedirect()])
    return
  }
  modalDisplay('Attemping to reconnect to the engine . . .', 30 * SECOND)
  try {
    if (family === IOSIX_BLE) return await startLinkOfDevice()
    // A link may be open, and its device silent.
    if (engineHeard() !== 'talks') closeObd()
    await checkBlueTooth({ byTap: true })
  } finally {
    modalHideTry()
  }
}
