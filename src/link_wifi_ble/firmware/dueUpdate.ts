import { configNumber } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { searchDevice } from '../devices/deviceSearch.ts'
import { isFirmwareDue } from '../devices/firmwareDue.ts'
import { isIoSixName } from '../devices/names.ts'
import { closeObd, isLinkWanted } from '../keepLink.ts'
import { linkState } from '../linkState.ts'
import { mayJoinNetworks } from '../wifi/deviceNetwork.ts'
import { KavrinWifiWizard } from '../wifi/wifiControl.ts'
import { openIOSixBLEDownload } from './overBle.ts'
import { openIOSixSocketDownload } from './webServer.ts'

export const isFlashedOverBle = () => configNumber('USE_BLE_FW_UPDATE') === 1

/** Begins a firmware update if one is due. Over Bluetooth LE it waits until the device is connected. */
export async function startDueUpdate(): Promise<void> {
  if (!(isLinkWanted() || firmware.forceFWUpdate) || !isFirmwareDue()) return
  if (isFlashedOverBle()) {
    if (engineHeard() !== 'talks') return
    firmware.forceFWUpdate = false
    return openIOSixBLEDownload()
  }
  // A phone that can't join the device's Wi-Fi can't update it, and would only lose its link each time.
  if (!(await mayJoinNetworks()) && !isIoSixName(await KavrinWifiWizard.getConnectedSSID())) return
  if (firmware.forceFWUpdate) linkState.okToConnectWifiIoSix = true
  firmware.forceFWUpdate = false
  closeObd()
  // The update begins before the search: only then does the search lead to the device's Wi-Fi.
  const updated = openIOSixSocketDownload({ joins: 15 * SECOND })
  await searchDevice()
  await updated
}
