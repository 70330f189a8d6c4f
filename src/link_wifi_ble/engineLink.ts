import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { configText, setConfigSettingsStr } from '../config/settings.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { connection } from '../core/screen/connection.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { appState } from '../records/app/appState.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { getAssetList } from '../server/lists/companyLists.ts'
import { syncWanted } from '../server/syncWanted.ts'
import { accessPointSocket, closeIOSixSocket, openIOSixSocket } from './accessPoint/socket.ts'
import { forgetEngineValues } from './ble/afterLoss.ts'
import { ble, disconnectBLE, disconnectLater } from './ble/connection.ts'
import { startIOSixBLE } from './ble/iosixLink.ts'
import { checkBluetoothIsOn } from './ble/linkGate.ts'
import { startInternetRedirect } from './devices/deviceSearch.ts'
import { addressOf } from './devices/names.ts'
import { initializeIoSix } from './devices/nearDevices.ts'
import { startWiFiDirect, stopWiFiDir } from './direct/group.ts'
import {
  FRAMED_DEVICE,
  hasOwnIds,
  IOSIX_BLE,
  IOSIX_WIFI,
  isBleBarred,
  isDownloading,
  isIos,
  isUpdateStarting,
  linkState,
  OBD_ADAPTER,
  wiFiOnly,
} from './linkState.ts'
import { type EngineLink, serialRoad } from './serialRoad.ts'
import { startIOSixHeartBeat, stopIOSixHeartBeat } from './supervisor.ts'
import { leaveEngineNetwork, turnWifiOn } from './wifi/deviceNetwork.ts'

const { after } = ownTimers()

const bluetoothSerial: EngineLink = {
  start: () => serialRoad()?.start(),
  stop: () => serialRoad()?.stop(),
  isUp: () => serialRoad()?.isUp() ?? false,
}

const wifi: EngineLink = {
  async start() {
    // A Wi-Fi Direct group has its own triggers.
    if (!wiFiOnly()) return
    if (!linkState.okToConnectWifiIoSix && !(await hasOwnIds())) return stopIOSix()
    startIOSixHeartBeat()
    await openIOSixSocket()
    await startInternetRedirect()
  },
  stop: () => void (wiFiOnly() && stopIOSix()),
  isUp: () => engineHeard() !== 'none',
}

const bluetoothLe: EngineLink = {
  start: startInternetRedirect,
  stop: stopIOSix,
  isUp: () => engineHeard() !== 'none',
}

const LINKS: Partial<Record<number, EngineLink>> = {
  [OBD_ADAPTER]: bluetoothSerial,
  [FRAMED_DEVICE]: bluetoothSerial,
  [IOSIX_WIFI]: wifi,
  [IOSIX_BLE]: bluetoothLe,
}

const chosenLink = () => LINKS[getCurrentEngineConnection()]

/** Starts the link to the engine device that the driver uses, if it doesn't run. */
export async function startOBD(): Promise<void> {
  if (routeData.coDriverNotDriving) return deviceLog('startOBD: coDriverNotDriving is true')
  if (isDownloading()) return deviceLog('startOBD: download in process')
  await chosenLink()?.start()
}

/** Ends the link that was started: the settings may name another family by now. */
export function closeObd(): void {
  serialRoad()?.stop()
  stopWiFiDir()
  if (ble.connection || accessPointSocket()) stopIOSix()
  else chosenLink()?.stop()
}

export const isLinkUp = () => chosenLink()?.isUp() ?? false

/** Ends every link to an IOSiX device or a PT30, whichever family is chosen. */
export function stopIOSix(): void {
  stopIOSixHeartBeat()
  void closeIOSixSocket()
  const id = ble.connection?.id ?? (configText('MODEM_ADDRESS') || configText('LAST_MODEM_ADDRESS'))
  if (id) disconnectBLE(id)
  else deviceLog('BLE: stopIOSix: Failed to disconnect MODEM_ADDRESS BLE - Blank address')
  if (tabletPair.fobID) disconnectLater(addressOf(tabletPair.fobID), 5 * SECOND)
}

/** The first start of a driver's run. */
export async function startLinkOfDevice(): Promise<void> {
  const family = getCurrentEngineConnection()
  if (LINKS[family] === bluetoothSerial) return serialRoad()?.checkBlueTooth()
  if (family === IOSIX_BLE && !(await checkBluetoothIsOn())) return
  if (family === IOSIX_WIFI && !wiFiOnly()) {
    await initializeIoSix()
    return after('search', 8 * SECOND, startInternetRedirect)
  }
  if (duty.currentDuty > SLEEPER) linkEngineSoon()
  await (family === IOSIX_WIFI && (await hasOwnIds()) ? startIoSixConnection() : startOBD())
}

/** A link that is silent, garbled or can't be written to. */
export function restartLink(): void {
  if (engineHeard() !== 'none') forgetEngineValues()
  closeObd()
  after('restart', 6 * SECOND, async () => {
    const family = getCurrentEngineConnection()
    if (family === IOSIX_WIFI && !wiFiOnly()) return startWiFiDirect()
    if (family !== IOSIX_BLE) return startOBD()
    if (isBleBarred()) return setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', IOSIX_WIFI)
    if (routeData.coDriverNotDriving) return
    startIOSixHeartBeat()
    await startInternetRedirect()
    await startIOSixBLE()
  })
}

/** Allows the device's access point, and brings the link up. */
export async function startIoSixConnection(): Promise<void> {
  // Who signs out has his log sent first.
  if (engineLink.disableIoSixConnection || appState.logoutInProcess || isLinkUp()) return
  linkState.okToConnectWifiIoSix = true
  void turnWifiOn()
  await startOBD()
}

/** The start of a run leaves the phone on the internet. Whatever first needs the engine then brings the link up. */
export function linkEngineSoon(): void {
  if (engineLink.intitialStartIoSixConnection) return
  engineLink.intitialStartIoSixConnection = true
  after('first link of the run', 10 * SECOND, startIoSixConnection)
}

/** Forbids the device's access point, ends the link and leaves its network. */
export async function stopIoSixConnection(): Promise<void> {
  linkState.okToConnectWifiIoSix = false
  stopIOSix()
  if (await leaveEngineNetwork('stopIoSixConnection'))
    after('synchronisation', 10 * SECOND, () => syncWanted.emit({ quiet: true }))
}

/** Over Bluetooth LE and over its own Wi-Fi the app finds a device by itself, and goes from one to the other. */
const chosenRoad = () => {
  const family = getCurrentEngineConnection()
  return family < IOSIX_WIFI ? family : wiFiOnly() ? IOSIX_WIFI : WIFI_DIRECT
}
const WIFI_DIRECT = -1

/** The carrier may have chosen another road: the link over the last one gives way. */
export async function followRoad({ occasion }: { occasion: string }): Promise<void> {
  // Then the truck may have got another device, too: his list tells.
  if (occasion !== 'start') await getAssetList()
  // A device that gets a new program keeps its link for now.
  if (isUpdateStarting()) return
  const last = linkState.road
  linkState.road = chosenRoad()
  if (occasion === 'start' || last === undefined || last === linkState.road) return
  closeObd()
  await stopIoSixConnection()
  await startIoSixConnection()
}

/** Before a synchronisation: the device's access point leads to no server. */
export async function makeWayForInternet(): Promise<void> {
  const hasOtherWay = (await isIos()) && connection.hasCellConnection
  if (getCurrentEngineConnection() === IOSIX_BLE || hasOtherWay) return
  if (linkState.okToConnectWifiIoSix) after('back to the device', MINUTE, startIoSixConnection)
  await stopIoSixConnection()
}
