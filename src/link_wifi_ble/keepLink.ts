// The one place that opens and closes the link to the engine device. Others tell it facts; `wantedLink` answers.
import { isIoSixFamily } from '../config/facts/engineDevice.ts'
import { configNumber, configText } from '../config/settings.ts'
import { getLoginStatus } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue, timeSince } from '../core/time/timeSince.ts'
import { isPhoneRiding } from '../engine/motion/speeds.ts'
import { appState } from '../records/app/appState.ts'
import { engineHeard, hearing, linkEnded } from '../records/engine/engineHeard.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { motion } from '../records/engine/motion.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { closeIOSixSocket, openIOSixSocketService } from './accessPoint/socket.ts'
import { forgetEngineValues } from './ble/afterLoss.ts'
import { ble, disconnectBLE, disconnectLater } from './ble/connection.ts'
import { startIOSixBLE } from './ble/iosixLink.ts'
import { isLeftAlone } from './ble/linkGate.ts'
import { isWifiNeeded, searchDevice } from './devices/deviceSearch.ts'
import { addressOf } from './devices/names.ts'
import { forgetModem } from './devices/nearDevices.ts'
import { startWiFiDirect, stopWiFiDir } from './direct/group.ts'
import { hasOwnIds, isBleBarred, isDownloading, isIos, isUpdateStarting, linkState } from './linkState.ts'
import { roadNow, takeRoad, type WantedRoad } from './road.ts'
import { serialRoad } from './serialRoad.ts'
import { type LinkFacts, wantedLink } from './wantedLink.ts'

const { after } = ownTimers()

/** One attempt, which may come to nothing. */
const OPENINGS: Record<WantedRoad, () => unknown> = {
  // It keeps itself up once it was started.
  'Bluetooth serial': () => serialRoad()?.start(),
  async 'access point'() {
    // No app sees what is near: the last device may have been another truck's.
    if (duty.currentDuty > SLEEPER && (await isIos())) forgetModem()
    await searchDevice()
    await openIOSixSocketService()
  },
  'Wi-Fi Direct': startWiFiDirect,
  async 'Bluetooth LE'() {
    if (isBleBarred() || isWifiNeeded()) return takeRoad('access point')
    // The phone looks for Wi-Fi networks, too.
    if (linkState.triesAccessPoint || isDue(linkState.searchedAt, 30 * SECOND)) await searchDevice()
    // It may have found an older device.
    if (roadNow() === 'Bluetooth LE') await startIOSixBLE()
  },
}

const run = record(() => ({ answer: '', triedAt: Date.now(), isNeeded: false }))

/** Asked every 5 s, and by whoever has changed a fact. */
export async function keepLink(): Promise<void> {
  if (isOfBleTruck() && !isBleBarred() && roadNow() !== 'Bluetooth LE') void takeRoad('Bluetooth LE')
  const wanted = wantedLink(await linkFacts())
  if (wanted === 'as it is') return
  const answer = 'none' in wanted ? wanted.none : wanted.road
  const isNew = answer !== run.answer
  run.answer = answer
  if (isNew) deviceLog(`LINK: ${answer}`)
  if ('none' in wanted) return void (isNew && closeObd())

  if (isMute()) return renewLink()
  // On its own network, the device keeps the phone off the internet.
  const mustInvite = wanted.road === 'Wi-Fi Direct' && hearing.road === 'access point'
  if ((engineHeard() !== 'none' && !mustInvite) || ble.connection) return
  // Over Bluetooth serial, the driver may just be asked which adapter it is.
  const isNewRoad = isNew && wanted.road !== 'Bluetooth serial'
  if (!isNewRoad && !isDue(run.triedAt, wanted.every)) return
  run.triedAt = Date.now()
  // A truck's own tablet keeps the link until its device has no more to tell.
  if (tabletPair.assetID) engineLink.bufferUpdated = false
  await OPENINGS[wanted.road]()
}

const isOfBleTruck = () => tabletPair.assetID !== 0 && tabletPair.pluginType === 'V2'

/** A device has half a minute for its first word. Some phones wait for one without end. Over Bluetooth serial it is asked. */
function isMute(): boolean {
  if (engineHeard() === 'talks' || hearing.road === 'Bluetooth serial') return false
  const since = Math.max(hearing.road ? hearing.linkedAt : 0, ble.connection?.askedAt ?? 0)
  return since !== 0 && isDue(since, 30 * SECOND)
}

export const isLinkWanted = () => run.answer in OPENINGS

/** Somebody waits for the engine, or knows that it is there. */
export function linkNow(): Promise<void> {
  Object.assign(run, { triedAt: 0, isNeeded: true })
  return keepLink()
}

async function linkFacts(): Promise<LinkFacts> {
  const { assetID, connectLoggedOut } = tabletPair
  const longestGroup = configNumber('DETECT_ACCEL_MOTION_TIMEOUT')
  const isAtWork = duty.currentDuty > SLEEPER
  return {
    road: roadNow(),
    isLentOut: appState.adminMode || isUpdateStarting() || isDownloading(),
    coDriverDrives: routeData.coDriverNotDriving,
    isSignedIn: getLoginStatus(),
    isSigningOut: appState.logoutInProcess,
    isSleeping: duty.currentDuty === SLEEPER,
    isNeeded: run.isNeeded || hearing.spokeAt !== 0 || isPhoneRiding(),
    isAtWork,
    isTrucksTablet: assetID !== 0 && connectLoggedOut !== 0,
    isTruckAbandoned: isLeftAlone(),
    isInUse: !engineLink.pluginSleeping || build.server40 !== 0 || isPhoneRiding(),
    isLeftAlone:
      !isAtWork && !build.agriculture && longestGroup > 0 && motion.elapsedStationaryTime > longestGroup,
    isWifiTaken:
      engineLink.disableIoSixConnection || !(linkState.okToConnectWifiIoSix || (await hasOwnIds())),
    wasHeard: hearing.spokeAt !== 0,
    isWatched: linkState.triesAccessPoint,
    isFirstMinute: build.canadaSpecific !== 0 || timeSince(appState.appStartTime) < MINUTE,
  }
}

/** A link that is silent, garbled or can't be written to. */
export function renewLink(): void {
  if (engineHeard() !== 'none') forgetEngineValues()
  closeObd()
  run.triedAt = Date.now()
  after('next attempt', 6 * SECOND, linkNow)
}

/** Ends every link. One that is still wanted comes back by itself. */
export function closeObd(): void {
  serialRoad()?.stop()
  stopWiFiDir()
  void closeIOSixSocket()
  // One on the cable begins anew with its next word.
  linkEnded('USB')
  if (!ble.connection && !isIoSixFamily()) return
  const id = ble.connection?.id ?? (configText('MODEM_ADDRESS') || configText('LAST_MODEM_ADDRESS'))
  if (id) disconnectBLE(id)
  if (tabletPair.fobID) disconnectLater(addressOf(tabletPair.fobID), 5 * SECOND)
}
