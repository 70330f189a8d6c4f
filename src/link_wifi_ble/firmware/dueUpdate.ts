import { SECOND } from '../../core/text/units.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { searchDevice } from '../devices/deviceSearch.ts'
import { isFirmwareDue } from '../devices/firmwareDue.ts'
import { isIoSixName } from '../devices/names.ts'
import { closeLinks, isLinkWanted } from '../keepLink.ts'
import { isFlashedOverBle, linkState } from '../linkState.ts'
import { mayJoinNetworks } from '../wifi/deviceNetwork.ts'
import { wifiControl } from '../wifi/wifiControl.ts'
import { giveWifiToDevice } from '../wifiTurns.ts'
import { updateOverBle } from './overBle.ts'
import { updateOverWifi } from './webServer.ts'

/** Begins a firmware update if one is due. Over Bluetooth LE it waits until the device is connected. */
export async function startDueUpdate(): Promise<void> {
  if (!isFirmwareDue()) return
  if (!isLinkWanted()) {
    // What the support forces doesn't wait until the engine is needed: from now on it is, and the next call begins the update.
    if (firmware.forceFWUpdate) await giveWifiToDevice()
    return
  }
  if (isFlashedOverBle()) {
    if (engineHeard() !== 'talks') return
    firmware.forceFWUpdate = false
    return updateOverBle()
  }
  // A phone that can't join the device's Wi-Fi can't update it, and would only lose its link each time.
  if (!(await mayJoinNetworks()) && !isIoSixName(await wifiControl.joinedName())) return
  linkState.mayJoinDevice = true
  firmware.forceFWUpdate = false
  closeLinks()
  // The update begins before the search: only then does the search lead to the device's Wi-Fi.
  const updated = updateOverWifi({ joins: 15 * SECOND })
  await searchDevice()
  await updated
}
