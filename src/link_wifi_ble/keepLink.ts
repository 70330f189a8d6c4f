// Opens and closes the link to the engine device: gathers the facts, asks `wantedLink`, and acts on the answer.
import { openSilences } from '../config/facts/silences.ts'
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
import { closeAccessPointLink, openAccessPointLink } from './accessPoint/socket.ts'
import { forgetEngineValues } from './ble/afterLoss.ts'
import { ble, disconnectBLE, disconnectLater } from './ble/connection.ts'
import { linkOverBle } from './ble/iosixLink.ts'
import { searchDevice } from './devices/deviceSearch.ts'
import { addressOf } from './devices/names.ts'
import { startWiFiDirect, stopWiFiDirect } from './direct/group.ts'
import { hasOwnIds, isUpdateStarting, linkState, type WantedRoad } from './linkState.ts'
import { roadNow, takeRoad } from './road.ts'
import { serialRoad } from './serialRoad.ts'
import { type LinkFacts, wantedLink } from './wantedLink.ts'

const { after } = ownTimers()

/** One attempt to link over each road. If it fails, `keepLink` tries again later. */
const OPENINGS: Record<WantedRoad, () => unknown> = {
  // Once started, this link reconnects by itself.
  'Bluetooth serial': () => serialRoad()?.start(),
  'Wi-Fi Direct': startWiFiDirect,
  async 'Bluetooth LE'() {
    // Takes the device's Wi-Fi instead, if the device must be reached over that.
    void takeRoad('Bluetooth LE')
    await searchDevice()
    // Also if no device is known yet: Bluetooth may be off, and then the driver is told so.
    await linkOverBle()
  },
  async 'access point'() {
    await searchDevice()
    await openAccessPointLink()
  },
}

const run = record(() => ({ answer: '', triedAt: Date.now(), isNeeded: false, ranAt: 0, awakeSince: 0 }))

/** Runs every 5 s. Call it also after a change that speaks for the link or against it. */
export async function keepLink(): Promise<void> {
  if (isDue(run.ranAt, 15 * SECOND)) run.awakeSince = Date.now()
  run.ranAt = Date.now()
  if (tabletPair.pluginType === 'V2') void takeRoad('Bluetooth LE')
  const wanted = wantedLink(await linkFacts())
  if (wanted === 'as it is') return
  const { road, every, why } = wanted
  if (why !== run.answer) {
    deviceLog(`LINK: ${why}`)
    run.answer = why
    linkState.wantedRoad = road
    // A new road is tried at once. Not Bluetooth serial: the driver may just be choosing his adapter.
    if (road !== 'Bluetooth serial') run.triedAt = 0
    if (!road) closeLinks()
  }
  if (!road) return

  // The device talks over its own Wi-Fi, where the phone has no internet: invite it into the phone's group all the same.
  const mustInvite = road === 'Wi-Fi Direct' && hearing.road === 'access point'
  if (ble.connection || (engineHeard() !== 'none' && !mustInvite)) return void (isMute() && renewLink())
  if (!isDue(run.triedAt, every)) return
  run.triedAt = Date.now()
  // Without a driver, a truck's own tablet stays linked until the stored records are fetched, and over this link none
  // are yet.
  engineLink.bufferUpdated = false
  await OPENINGS[road]()
}

/**
 * The device says nothing, 30 s after the link or the request for it. Some phones would wait for an answer forever.
 * Over Bluetooth serial a device may be silent: it speaks only when it is asked. A phone that saves power wakes for some seconds a minute, and has
 * heard nothing in between.
 */
const isMute = () =>
  engineHeard() !== 'talks' &&
  hearing.road !== 'Bluetooth serial' &&
  isDue(Math.max(hearing.linkedAt, ble.askedAt, run.awakeSince), 30 * SECOND)

export const isLinkWanted = () => linkState.wantedRoad !== undefined

/** Tries the device at once. For when the driver waits for the engine, or the engine is known to be there. */
export function linkNow(): Promise<void> {
  Object.assign(run, { triedAt: 0, isNeeded: true })
  return keepLink()
}

/** Nobody is signed in, the truck has stood for long, and the device's stored records are fetched. */
const isTruckAbandoned = () =>
  !getLoginStatus() && motion.elapsedStationaryTime > tabletPair.connectLoggedOut && engineLink.bufferUpdated

async function linkFacts(): Promise<LinkFacts> {
  const { assetID, connectLoggedOut } = tabletPair
  const longestGroup = configNumber('DETECT_ACCEL_MOTION_TIMEOUT')
  const isAtWork = duty.currentDuty > SLEEPER
  return {
    road: roadNow(),
    isLentOut: appState.adminMode || isUpdateStarting(),
    coDriverDrives: routeData.coDriverNotDriving,
    isSignedIn: getLoginStatus(),
    isSigningOut: appState.logoutInProcess,
    isSleeping: duty.currentDuty === SLEEPER,
    isNeeded: run.isNeeded || hearing.spokeAt !== 0 || isPhoneRiding() || openSilences().length > 0,
    isAtWork,
    isTrucksTablet: assetID !== 0 && connectLoggedOut !== 0,
    isTruckAbandoned: isTruckAbandoned(),
    isInUse: !engineLink.pluginSleeping || isPhoneRiding(),
    isLeftAlone:
      !isAtWork && !build.agriculture && longestGroup > 0 && motion.elapsedStationaryTime > longestGroup,
    // On an iPhone only the driver himself can change the network.
    isWifiTaken: !(await hasOwnIds()) && (engineLink.isDeviceWifiBarred || !linkState.mayJoinDevice),
    wasHeard: hearing.spokeAt !== 0,
    isWatched: linkState.triesAccessPoint,
    // The Canadian edition goes on trying as often as others do in the first minute.
    isJustAwake: build.canadaSpecific !== 0 || timeSince(run.awakeSince) < MINUTE,
  }
}

/** Closes a link that is silent, garbled or can't be written to, and tries again after 6 s. */
export function renewLink(): void {
  if (engineHeard() !== 'none') forgetEngineValues()
  closeLinks()
  run.triedAt = Date.now()
  after('next attempt', 6 * SECOND, linkNow)
}

/** Ends every link, and every attempt to open one. One that is still wanted comes back by itself. */
export function closeLinks(): void {
  serialRoad()?.stop()
  void stopWiFiDirect()
  void closeAccessPointLink()
  // A device on USB goes on talking: with its next word the link begins anew.
  linkEnded('USB')
  ble.openings++
  disconnectBLE(ble.connection?.id ?? configText('LAST_MODEM_ADDRESS'))
  if (tabletPair.fobID) disconnectLater(addressOf(tabletPair.fobID), 5 * SECOND)
}
