/*
 * Brings back a lost link to the engine device. A timer tries a paired tablet's own device, and
 * two further functions revive the Wi-Fi and Bluetooth LE search and Wi-Fi Direct. They share the
 * pairing, the chosen kind of connection and the state of the link, and hold back while the device
 * talks, save where the phone's Wi-Fi has to be freed for the internet.
 */
import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import { getLoginStatus } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { deviceTalk } from '../records/engine/deviceTalk.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { motion } from '../records/engine/motion.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { isInternetsTurn } from './accessPoint/alternation.ts'
import { accessPointSocket } from './accessPoint/socket.ts'
import { startInternetRedirect } from './devices/deviceSearch.ts'
import { forgetModem, initializeIoSix } from './devices/nearDevices.ts'
import { startWiFiDirect } from './direct/group.ts'
import { isLinkUp, startOBD } from './engineLink.ts'
import { IOSIX_BLE, IOSIX_WIFI, isIos, isUpdateStarting, linkState, wiFiOnly } from './linkState.ts'
import { disconnectIoSixWiFi } from './wifi/deviceNetwork.ts'

const { after, every } = ownTimers()
const FOR_EVER = 1e12

/** A paired tablet looks for its device often in the first minute; in Canada it goes on so. */
export function startReconnects(): void {
  every('reconnect', 10 * SECOND, connectToPluginNow)
  if (build.canadaSpecific) return
  // The extra second lets the quick try that is due at 60 seconds go first.
  after('slow down', MINUTE + SECOND, () => every('reconnect', MINUTE, connectToPluginNow))
}

function connectToPluginNow(): void {
  // A try skipped here isn't made up for; the timer's next round looks again.
  if (isLinkUp() || isUpdateStarting() || isInternetsTurn()) return
  // No standing time reaches this limit, so in Canada a long stop doesn't end the tries.
  if (build.canadaSpecific) tabletPair.connectLoggedOut = FOR_EVER
  if (getLoginStatus() || build.canadaSpecific) connectPaired()
}

export function connectLoggedOut(): void {
  if (!getLoginStatus()) connectPaired()
}

/** While the truck has moved lately, or its device has more to tell. */
function connectPaired(): void {
  // With a limit of 600000, a truck that has stood for 700000 is tried only while `bufferUpdated`
  // is false.
  const isWorthIt = motion.elapsedStationaryTime < tabletPair.connectLoggedOut || !engineLink.bufferUpdated
  if (!tabletPair.assetID || !isWorthIt) return
  if (tabletPair.pluginType === 'V2') void setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', IOSIX_BLE)
  linkState.okToConnectWifiIoSix = true
  // Until something sets this to true again, later rounds stay worth it, however long the truck
  // stands.
  engineLink.bufferUpdated = false
  void startOBD()
}

/** A driver at work whose device is silent: it is searched for again. */
export async function keepWFOnlyAlive(): Promise<void> {
  const family = getCurrentEngineConnection()
  // Comes before the test for a talking device: in the internet's turn the device's network is
  // left even if it talks.
  if (family === IOSIX_WIFI && wiFiOnly() && isInternetsTurn()) return void disconnectIoSixWiFi()
  // A duty below `DRIVING` starts no search, so a resting driver's device may stay silent.
  if (![IOSIX_WIFI, IOSIX_BLE].includes(family) || engineHeard() === 'talks' || duty.currentDuty < DRIVING)
    return
  if (family === IOSIX_WIFI && (await isIos())) forgetModem()
  await initializeIoSix()
  await startInternetRedirect()
}

export async function keepWDAlive(): Promise<void> {
  // Wi-Fi Direct is for the Wi-Fi family only, and neither for iOS nor for a phone held to the
  // access point.
  if (getCurrentEngineConnection() !== IOSIX_WIFI || wiFiOnly() || (await isIos())) return
  // A device that talks on its own network keeps the phone off the internet.
  if (engineHeard() === 'talks' && !accessPointSocket()) return
  // Cleared before the start, so that the former group's address isn't taken for the new one's.
  deviceTalk.wifiDirectIP = ''
  await startWiFiDirect()
}
