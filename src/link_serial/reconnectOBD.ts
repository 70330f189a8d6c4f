import { isSerialDevice } from '../config/facts/engineDevice.ts'
import { modalDisplay, modalHideTry } from '../core/screen/prompts/busy.ts'
import { SECOND } from '../core/text/units.ts'
import { closeLinks, linkNow } from '../link_wifi_ble/keepLink.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { connectAdapter } from './connection/link.ts'

/** The driver has tapped the line that says that his engine device is missing. */
export async function reconnectOBD(): Promise<void> {
  modalDisplay('Attempting to reconnect to the engine . . .', 30 * SECOND)
  await (isSerialDevice() ? reconnectAdapter() : linkNow()).finally(modalHideTry)
}

function reconnectAdapter(): Promise<void> {
  // The link may be open while its device is silent. Then it is opened anew.
  if (engineHeard() !== 'talks') closeLinks()
  return connectAdapter({ byTap: true })
}
