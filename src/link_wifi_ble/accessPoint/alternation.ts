// A device's access point leads to no server: the phone's Wi-Fi belongs to the device and to the internet by turns.
import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { connection } from '../../core/screen/connection.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { forgetWay, getCalcSpeed } from '../../location/motionSpeed.ts'
import { phone } from '../../platform/phone.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { startIoSixConnection, stopIoSixConnection } from '../engineLink.ts'
import { IOSIX_BLE, IOSIX_WIFI, isIos, isUpdateStarting, linkState, wiFiOnly } from '../linkState.ts'

const { after, every, cancel, isRunning } = ownTimers()

const DEVICE = "the device's turn"
const INTERNET = "the internet's turn"
const CHECK = 'a look at the device'

/** Kept connected, or in a group of the phone's own, the device needs no turns; over Bluetooth LE they only send. */
function alternates(): boolean {
  const family = getCurrentEngineConnection()
  return (
    family === IOSIX_BLE || (family === IOSIX_WIFI && wiFiOnly() && configNumber('KEEP_V1_CONNECTED') !== 1)
  )
}

export const isInternetsTurn = () => isRunning(INTERNET)

/** The device's turn begins. */
export function startIoSixConnectTimer(): void {
  clearIoSixAPIConnectTimers()
  if (!alternates()) return
  const { IoSixRuntime, IoSixRuntimeMotion } = mobileSettings
  const lasts = isFast() ? IoSixRuntimeMotion || 150 * SECOND : IoSixRuntime || MINUTE
  after(DEVICE, lasts, startAPIWiFiConnectTimer)
}

/** The phone is on the device's network: without cellular, it must get back to the internet by itself. */
export function keepTurns(): void {
  const isLed = isRunning(DEVICE) || isRunning(INTERNET) || linkState.triesAccessPoint
  if (!isLed && !connection.hasCellConnection) startIoSixConnectTimer()
}

export function clearIoSixAPIConnectTimers(): void {
  for (const timer of [DEVICE, INTERNET, CHECK]) cancel(timer)
}

/** The internet's turn begins; not while the device is given a new program. */
async function startAPIWiFiConnectTimer(): Promise<void> {
  if (isUpdateStarting() || !alternates()) return startIoSixConnectTimer()
  const { InternetRuntime, InternetRuntimeMotion } = mobileSettings
  after(INTERNET, isFast() ? InternetRuntimeMotion || 150 * SECOND : InternetRuntime || 5 * MINUTE, goBack)
  // Not at the first 15 s: the phone needs them to find its other network and to send.
  after(CHECK, 15 * SECOND, () => every(CHECK, 15 * SECOND, lookAtDevice))
  after('log', 4 * SECOND, () => logUploadWanted.emit({ source: 'startAPIWiFiConnectTimer' }))
  for (const seconds of [10, 20, 30])
    after(`positions ${seconds}`, seconds * SECOND, () => phone.backgroundPosition?.sendQueued())
  // An iPhone joins and leaves networks by its driver's hand only.
  if (getCurrentEngineConnection() !== IOSIX_WIFI || (await isIos())) return
  if (engineSaysItStands()) forgetWay()
  await stopIoSixConnection()
}

/** Of an engine that has lately told a speed, too: some never do. The phone's speed takes over from here. */
const engineSaysItStands = () =>
  engineHeard() !== 'none' && obdData.rawSpeed === 0 && !isDue(obdData.lastEngineSpeedTime, 10 * MINUTE)

function goBack(): void {
  void startIoSixConnection()
  startIoSixConnectTimer()
}

/** Some phones and devices can't wait for the end of the internet's turn. */
function lookAtDevice(): void {
  if (getCurrentEngineConnection() !== IOSIX_WIFI || isUpdateStarting()) return
  const { UPDATE_FW, ioSixFwVersion } = firmware
  const isOutdated = UPDATE_FW !== '' && ioSixFwVersion !== 0 && String(ioSixFwVersion) !== UPDATE_FW
  const isMissed = !connection.hasCellConnection && (isFast() || engineHeard() === 'none')
  if (isOutdated || isMissed) goBack()
}

function isFast(): boolean {
  const mph = obdData.speedBroadcasting ? obdData.lastTruckSpeed : getCalcSpeed()
  return mph > configNumber('IOSIX_STAY_CONNECTED_SPEED')
}
