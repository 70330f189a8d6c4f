import { configNumber } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { connection } from '../core/screen/connection.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue } from '../core/time/timeSince.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { isPhoneRiding } from '../engine/motion/speeds.ts'
import { forgetWay, getCalcSpeed } from '../location/motionSpeed.ts'
import { phone } from '../platform/phone.ts'
import type { Stop } from '../platform/stop.ts'
import { appState } from '../records/app/appState.ts'
import { mobileSettings } from '../records/carrier/mobileSettings.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { firmware } from '../records/engine/firmware.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { syncWanted } from '../server/syncWanted.ts'
import { keepLink, linkNow } from './keepLink.ts'
import { isIos, isUpdateStarting, linkState } from './linkState.ts'
import { roadNow } from './road.ts'
import { leaveEngineNetwork, turnWifiOn } from './wifi/deviceNetwork.ts'

const { after, every, cancel, isRunning } = ownTimers()

const DEVICE = "the device's turn"
const INTERNET = "the internet's turn"
const CHECK = 'a look at the device'

/** For as long as nobody takes it away again. */
export async function giveWifiToDevice(): Promise<void> {
  // Who signs out has his log sent first.
  if (engineLink.disableIoSixConnection || appState.logoutInProcess) return
  linkState.okToConnectWifiIoSix = true
  if (engineHeard() !== 'talks') void turnWifiOn()
  await linkNow()
}

export async function giveWifiToInternet(): Promise<void> {
  linkState.okToConnectWifiIoSix = false
  void keepLink()
  if (await leaveEngineNetwork('stopIoSixConnection'))
    after('synchronisation', 10 * SECOND, () => syncWanted.emit({ quiet: true }))
}

const need = record(() => ({ isMet: false }))

/** The start of a run leaves the phone on the internet. Whatever first needs the engine gets it the Wi-Fi. */
export function needEngine(): void {
  if (need.isMet) return
  need.isMet = true
  after('first link of the run', 10 * SECOND, giveWifiToDevice)
}

/** His work does, whoever has told of it, and a truck that takes the phone along while he rests. */
export function noticeNeed(): void {
  if (roadNow() === 'access point' && (duty.currentDuty > SLEEPER || isPhoneRiding())) needEngine()
}

/** Before a synchronisation. */
export async function makeWayForInternet(): Promise<void> {
  if (roadNow() === 'Bluetooth LE' || ((await isIos()) && connection.hasCellConnection)) return
  if (linkState.okToConnectWifiIoSix) after('back to the device', MINUTE, giveWifiToDevice)
  await giveWifiToInternet()
}

/** While a page is open that needs the Wi-Fi. */
export async function holdOffDeviceWifi(): Promise<void> {
  if (roadNow() !== 'access point' || (await isIos())) return
  engineLink.disableIoSixConnection = true
  await giveWifiToInternet()
}

export function allowDeviceWifi(): void {
  if (!engineLink.disableIoSixConnection) return
  engineLink.disableIoSixConnection = false
  if (!isInternetsTurn()) void giveWifiToDevice()
}

/** Kept connected, or in a group of the phone's own, the device needs no turns; over Bluetooth LE they only send. */
function alternates(): boolean {
  const road = roadNow()
  return road === 'Bluetooth LE' || (road === 'access point' && configNumber('KEEP_V1_CONNECTED') !== 1)
}

export const isInternetsTurn = () => isRunning(INTERNET)

export function beginDevicesTurn(): void {
  endTurns()
  if (!alternates()) return
  const { IoSixRuntime, IoSixRuntimeMotion } = mobileSettings
  const lasts = isFast() ? IoSixRuntimeMotion || 150 * SECOND : IoSixRuntime || MINUTE
  after(DEVICE, lasts, beginInternetsTurn)
}

/** Whoever's turn it is. */
export function giveNextTurnToDevice(): void {
  void giveWifiToDevice()
  beginDevicesTurn()
}

/** A page shows whether the device is found: until the answer is called, no turn of the internet comes between. */
export function tryAccessPoint(): Stop {
  const before = linkState.triesAccessPoint
  linkState.triesAccessPoint = true
  endTurns()
  void giveWifiToDevice()
  return () => {
    linkState.triesAccessPoint = before
    beginDevicesTurn()
  }
}

/** The phone is on the device's network: without cellular, it must get back to the internet by itself. */
export function keepTurns(): void {
  const isLed = isRunning(DEVICE) || isRunning(INTERNET) || linkState.triesAccessPoint
  if (!isLed && !connection.hasCellConnection) beginDevicesTurn()
}

function endTurns(): void {
  for (const timer of [DEVICE, INTERNET, CHECK]) cancel(timer)
}

/** Not while the device is given a new program. */
async function beginInternetsTurn(): Promise<void> {
  if (isUpdateStarting() || !alternates()) return beginDevicesTurn()
  const { InternetRuntime, InternetRuntimeMotion } = mobileSettings
  after(
    INTERNET,
    isFast() ? InternetRuntimeMotion || 150 * SECOND : InternetRuntime || 5 * MINUTE,
    giveNextTurnToDevice,
  )
  // Not at the first 15 s: the phone needs them to find its other network and to send.
  after(CHECK, 15 * SECOND, () => every(CHECK, 15 * SECOND, lookAtDevice))
  after('log', 4 * SECOND, () => logUploadWanted.emit({ source: 'startAPIWiFiConnectTimer' }))
  for (const seconds of [10, 20, 30])
    after(`positions ${seconds}`, seconds * SECOND, () => phone.backgroundPosition?.sendQueued())
  // An iPhone joins and leaves networks by its driver's hand only.
  if (roadNow() !== 'access point' || (await isIos())) return
  if (engineSaysItStands()) forgetWay()
  await giveWifiToInternet()
}

/** Of an engine that has lately told a speed, too: some never do. The phone's speed takes over from here. */
const engineSaysItStands = () =>
  engineHeard() !== 'none' && obdData.rawSpeed === 0 && !isDue(obdData.lastEngineSpeedTime, 10 * MINUTE)

/** Some phones and devices can't wait for the end of the internet's turn. */
function lookAtDevice(): void {
  if (roadNow() !== 'access point' || isUpdateStarting()) return
  const { UPDATE_FW, ioSixFwVersion } = firmware
  const isOutdated = UPDATE_FW !== '' && ioSixFwVersion !== 0 && String(ioSixFwVersion) !== UPDATE_FW
  const isMissed = !connection.hasCellConnection && (isFast() || engineHeard() === 'none')
  if (isOutdated || isMissed) giveNextTurnToDevice()
}

function isFast(): boolean {
  const mph = obdData.speedBroadcasting ? obdData.lastTruckSpeed : getCalcSpeed()
  return mph > configNumber('IOSIX_STAY_CONNECTED_SPEED')
}
