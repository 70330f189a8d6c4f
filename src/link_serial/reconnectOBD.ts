import { isSerialDevice } from '../config/facts/engineDevice.ts'
import { modalDisplay, modalHideTry } from '../core/screen/prompts/busy.ts'
import { SECOND } from '../core/text/units.ts'
import { closeLinks, linkNow } from '../link_wifi_ble/keepLink.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { connectAdapter } from './connection/link.ts'

/** The driver has tapped the line that says that his engine device is missing. */
export async function reconnectOBD(): Promise<void> {
  modalDisplay('Attemping to reconnect to the engine . . .', 30 * SECOND)
  try {
    if (!isSerialDevice()) return await linkNow()
    // The link may be open while its device is silent. Then it is opened anew.
    if (engineHeard() !== 'talks') closeLinks()
    await connectAdapter({ byTap: true })
  } finally {
    modalHideTry()
  }
}
