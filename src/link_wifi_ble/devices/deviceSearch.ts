import { configText } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isPhoneRiding } from '../../engine/motion/speeds.ts'
import { linkOverBle } from '../ble/iosixLink.ts'
import { listenForDevices } from '../ble/presence.ts'
import { hasOwnIds, isWifiNeeded, linkState } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { joinDeviceWifi, mayJoinNetworks, turnWifiOn } from '../wifi/deviceNetwork.ts'
import { isSameDevice, isSecondGeneration, nameOf } from './names.ts'
import { findOldDevices, iosixNear } from './nearDevices.ts'
import { deviceToTry } from './triedFirst.ts'

/** Finds out which device to try first, and over which road it is reached; then begins to link to it. */
export async function searchDevice(): Promise<void> {
  const seesNetworks = !(await hasOwnIds())
  if (seesNetworks) await lookForNetworks()
  const serial = deviceToTry()
  // A browser may not tell the serial of the device that the driver has picked, now or in an earlier run.
  const isPicked = linkState.chosenByDriver !== undefined || configText('LAST_IOS_BLE_CONNECTED') !== ''
  const hasBle = isPicked || isSecondGeneration(serial)
  if (hasBle && !isWifiNeeded()) return linkOverBle()
  if (seesNetworks) return goOverWifi(serial)
  // On an iPhone and in a browser, the driver joins the device's Wi-Fi in the phone's settings.
  void takeRoad('access point')
  void listenForDevices()
}

/** Looks for the Wi-Fi of older devices. A phone allows few such scans. */
async function lookForNetworks(): Promise<void> {
  if (!isDue(linkState.scannedAt, 30 * SECOND)) return
  linkState.scannedAt = Date.now()
  // The office may have had the Wi-Fi switched off, and the truck may have got an older device since, which needs it.
  if (isPhoneRiding()) await turnWifiOn()
  await findOldDevices()
}

async function goOverWifi(serial: string): Promise<void> {
  const isAllowed = await mayJoinNetworks()
  // The phone would leave its own network for the device's, so the device must really be near. The search took a while: look again whether
  // the link is still wanted.
  const isNear = iosixNear().some((device) => isSameDevice(device.serial, serial))
  if (!isAllowed || !isNear || !linkState.wantedRoad) return
  linkState.mayJoinDevice = true
  void takeRoad('access point')
  await joinDeviceWifi(nameOf(serial))
}
