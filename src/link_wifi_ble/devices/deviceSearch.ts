import { getCurrentEngineConnection, IOSIX_BLE, IOSIX_WIFI } from '../../config/facts/engineDevice.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { getLoginStatus } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isPhoneRiding } from '../../engine/motion/speeds.ts'
import { appState } from '../../records/app/appState.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { linkOverBle } from '../ble/iosixLink.ts'
import { isLeftAlone } from '../ble/linkGate.ts'
import { listenForDevices } from '../ble/presence.ts'
import { hasOwnIds, isBleBarred, isDownloading, isUpdateStarting, linkState, wiFiOnly } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { joinDeviceWifi, mayJoinNetworks, turnWifiOn } from '../wifi/deviceNetwork.ts'
import { isHeldToTruck, isOfRouteTruck } from './fobCheck.ts'
import { addressOf, isSameDevice, isSecondGeneration, nameOf } from './names.ts'
import { findOldDevices, iosixNear, storeModem } from './nearDevices.ts'
import { deviceToTry } from './triedFirst.ts'

/** Finds out which device to try first, and over which road it is reached; then begins to link to it. */
export async function searchDevice(): Promise<void> {
  if (appState.adminMode) return
  const { fobID, assetID, connectLoggedOut } = tabletPair
  // Nobody is signed in, and the tablet stays linked to its truck.
  if (build.agriculture && fobID && assetID && connectLoggedOut && !getLoginStatus()) {
    void takeRoad('Bluetooth LE')
    storeModem({ name: fobID, serial: fobID })
  }
  if (isLeftAlone())
    return deviceLog(`startInternetRedirect: Logged out and timed out: ${configText('MODEM_ADDRESS')}`)

  const family = getCurrentEngineConnection()
  if (family === IOSIX_BLE || (family === IOSIX_WIFI && configNumber('KEEP_V1_CONNECTED') === 1))
    linkState.mayJoinDevice = true
  if (!linkState.mayJoinDevice && wiFiOnly()) return
  if (!isDue(linkState.searchedAt, 5 * SECOND)) return
  linkState.searchedAt = Date.now()
  await ((await hasOwnIds()) ? searchWithoutWifi() : searchWithWifi())
}

/** For an iPhone or a browser: the app can join no network there. The driver joins the device's in the phone's settings. */
async function searchWithoutWifi(): Promise<void> {
  if (engineHeard() !== 'none') return
  const serial = deviceToTry()
  const isSecond = isSecondGeneration(serial) || linkState.chosenByDriver !== undefined
  if (!isSecond && !isDownloading()) void takeRoad('access point')

  const isForBle = isSecond && !isBleBarred() && !isDownloading()
  if (isForBle && serial) storeModem({ name: nameOf(serial), serial })
  if (isForBle || getCurrentEngineConnection() === IOSIX_BLE || build.server40) {
    if (isUpdateStarting() || isBleBarred()) return
    void takeRoad('Bluetooth LE')
    return linkOverBle()
  }
  await (configText('LAST_IOS_BLE_CONNECTED') ? linkOverBle() : void listenForDevices())
}

async function searchWithWifi(): Promise<void> {
  if (routeData.coDriverNotDriving) return
  if (engineHeard() === 'none') {
    // The office may have had the Wi-Fi switched off, and the truck may have got an older device since, which needs it.
    if (isPhoneRiding()) await turnWifiOn()
    await findOldDevices()
  }
  const serial = engineHeard() === 'none' && deviceToTry()
  if (!serial) return
  if (isSecondGeneration(serial) && !isBleBarred() && !isWifiNeeded()) await goOverBle(serial)
  else await goOverWifi(nameOf(serial))
}

/** New firmware goes up through the device's web server, for which the phone must be on the device's Wi-Fi. */
export const isWifiNeeded = () =>
  isUpdateStarting() ||
  isDownloading() ||
  (firmware.manualButtonCommInProcess && configNumber('USE_BLE_FW_UPDATE') !== 1)

function goOverBle(serial: string): Promise<void> {
  if (!tabletPair.fobID) storeModem({ name: nameOf(serial), serial, address: addressOf(serial) })
  void takeRoad('Bluetooth LE')
  return linkOverBle()
}

async function goOverWifi(name: string): Promise<void> {
  if (!(await mayJoinNetworks())) return
  // The search took a while: look again whether the Wi-Fi is still the device's.
  if ((!linkState.mayJoinDevice && wiFiOnly()) || routeData.coDriverNotDriving) return
  if (isHeldToTruck() && !isOfRouteTruck(name)) return
  // The phone would leave its own network for the device's, so the device must really be near.
  if (!tabletPair.fobID && !iosixNear().some(({ serial }) => isSameDevice(serial, name))) return
  if (engineHeard() !== 'talks') void takeRoad('access point')
  await joinDeviceWifi(name)
}
