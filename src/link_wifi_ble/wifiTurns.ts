import { configNumber } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { connection } from '../core/screen/connection.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { isPhoneRiding } from '../engine/motion/speeds.ts'
import { forgetWay, getCalcSpeed } from '../location/motionSpeed.ts'
import { phone } from '../platform/phone.ts'
import type { Stop } from '../platform/stop.ts'
import { mobileSettings } from '../records/carrier/mobileSettings.ts'
import { engineHeard, speedBroadcasting } from '../records/engine/engineHeard.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { syncWanted } from '../server/syncWanted.ts'
import { isFirmwareDue } from './devices/firmwareDue.ts'
import { keepLink, linkNow } from './keepLink.ts'
import { isUpdateStarting, linkState } from './linkState.ts'
import { roadNow } from './road.ts'
import { leaveEngineNetwork, turnWifiOn } from './wifi/deviceNetwork.ts'

// An old engine device has a Wi-Fi of its own, without internet. So device and internet take turns on the phone's Wi-Fi:
// while the truck stands, 1 minute for the device and 5 for the internet, unless the carrier sets other times.

const { after, every, cancel, isRunning } = ownTimers()

const DEVICE = "the device's turn"
const INTERNET = "the internet's turn"
const CHECK = 'a look at the device'

/** The phone may join the device's Wi-Fi from now on, and tries at once. */
export async function giveWifiToDevice(): Promise<void> {
  linkState.mayJoinDevice = true
  if (engineHeard() !== 'talks') void turnWifiOn()
  await linkNow()
}

export async function giveWifiToInternet(): Promise<void> {
  linkState.mayJoinDevice = false
  void keepLink()
  if (await leaveEngineNetwork('stopIoSixConnection'))
    after('synchronisation', 10 * SECOND, () => syncWanted.emit({ quiet: true }))
}

const need = record(() => ({ isMet: false }))

/** The app starts on the internet. As soon as something needs the engine, call this: the device gets the Wi-Fi. */
export function needEngine(): void {
  if (need.isMet) return
  need.isMet = true
  after('first link of the run', 10 * SECOND, giveWifiToDevice)
}

/** The engine is needed once the driver is at work, or once the phone rides in a moving truck, even if he rests. */
export function noticeNeed(): void {
  if (roadNow() === 'access point' && (duty.currentDuty > SLEEPER || isPhoneRiding())) needEngine()
}

/** Call before a synchronisation. If the device had the Wi-Fi, it gets it back after a minute. */
export async function makeWayForInternet(): Promise<void> {
  if (roadNow() === 'Bluetooth LE') return
  if (linkState.mayJoinDevice) after('back to the device', MINUTE, giveWifiToDevice)
  await giveWifiToInternet()
}

/** Call when a page opens that needs the Wi-Fi, and `allowDeviceWifi` when it closes. */
export async function holdOffDeviceWifi(): Promise<void> {
  if (roadNow() !== 'access point') return
  engineLink.isDeviceWifiBarred = true
  await giveWifiToInternet()
}

export function allowDeviceWifi(): void {
  if (!engineLink.isDeviceWifiBarred) return
  engineLink.isDeviceWifiBarred = false
  giveNextTurnToDevice()
}

/**
 * Whether there are turns. Not with a device that the carrier wants kept connected, nor over Wi-Fi Direct.
 * Over Bluetooth LE the phone never leaves the internet: there the internet's turn only sends what waits.
 */
function alternates(): boolean {
  const road = roadNow()
  return road === 'Bluetooth LE' || (road === 'access point' && configNumber('KEEP_V1_CONNECTED') !== 1)
}

export const isInternetsTurn = () => isRunning(INTERNET)

/** The carrier's setting for the length of each turn, in a standing and in a fast truck, and the ms that it lasts without one. */
const LENGTHS = {
  device: { stands: ['IoSixRuntime', MINUTE], isFast: ['IoSixRuntimeMotion', 150 * SECOND] },
  internet: { stands: ['InternetRuntime', 5 * MINUTE], isFast: ['InternetRuntimeMotion', 150 * SECOND] },
} as const

function lengthOf(turn: keyof typeof LENGTHS): number {
  const [setting, usual] = LENGTHS[turn][isFast() ? 'isFast' : 'stands']
  return mobileSettings[setting] || usual
}

export function beginDevicesTurn(): void {
  endTurns()
  if (alternates()) after(DEVICE, lengthOf('device'), beginInternetsTurn)
}

/** Begins a turn of the device, even in the middle of the internet's. */
export function giveNextTurnToDevice(): void {
  void giveWifiToDevice()
  beginDevicesTurn()
}

/** For a page that shows whether the device is found: until the returned function is called, the device keeps the Wi-Fi. */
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

/** Call while the phone is on the device's Wi-Fi. Without cellular it has no internet there, so turns must run. */
export function keepTurns(): void {
  const isLed = isRunning(DEVICE) || isRunning(INTERNET) || linkState.triesAccessPoint
  if (!isLed && !connection.hasCellConnection) beginDevicesTurn()
}

function endTurns(): void {
  for (const timer of [DEVICE, INTERNET, CHECK]) cancel(timer)
}

/** During a firmware update the device gets another turn instead. */
async function beginInternetsTurn(): Promise<void> {
  if (isUpdateStarting()) return beginDevicesTurn()
  after(INTERNET, lengthOf('internet'), giveNextTurnToDevice)
  // The device isn't looked at in the first half minute: the phone needs it to find its other network and to send.
  after(CHECK, 15 * SECOND, () => every(CHECK, 15 * SECOND, lookAtDevice))
  after('log', 4 * SECOND, () => logUploadWanted.emit({ source: 'startAPIWiFiConnectTimer' }))
  for (const seconds of [10, 20, 30])
    after(`positions ${seconds}`, seconds * SECOND, () => phone.backgroundPosition?.sendQueued())
  if (roadNow() !== 'access point') return
  // From here on only the phone's speed is known. It must not be reckoned from the way before this halt.
  if (speedBroadcasting() && obdData.rawSpeed === 0) forgetWay()
  await giveWifiToInternet()
}

/** Ends the internet's turn early if the device is to get new firmware, or if the phone is without cellular, so that turns are all it has. */
function lookAtDevice(): void {
  const isMissed = isFirmwareDue() || !connection.hasCellConnection
  if (roadNow() === 'access point' && isMissed) giveNextTurnToDevice()
}

function isFast(): boolean {
  const mph = speedBroadcasting() ? obdData.lastTruckSpeed : getCalcSpeed()
  return mph > configNumber('IOSIX_STAY_CONNECTED_SPEED')
}
