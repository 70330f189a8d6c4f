/*
 * What makes the phone link now? `wantedLink.ts` answers, `keepLink.ts` opens and closes, and nobody else does.
 * Whoever knows something that speaks for a link or against it makes it a fact there; whoever can't wait for
 * the next look calls `linkNow`. How often a device is tried is told there, too: no road has a timer of its own for it.
 * Which device is tried first? `devices/triedFirst.ts`. By which road? `roadNow()`; whoever finds a device takes its road (`takeRoad`).
 *
 * Each road asks `checkFob` before it talks to a device: that is the carrier's leave. Whose engine it is says
 * `whoseEngine` (`config/lookups/`). There is one `BleConnection` at a time, deaf after its end.
 *
 * A link to another truck ends before the engine hears it (`ble/otherTruck.ts`).
 * `engineLink.devices` is the one list of what is near, with the time at which each was heard: another
 * truck's device counts only when it rides along (`engine/motion/truck/ride.ts`). An iPhone and a browser
 * have ids of their own for devices (`hasOwnIds`); read `MODEM_NAME` through `serialOf`.
 *
 * While an administrator looks for trucks (`appState.adminMode`), nobody is signed in: the link goes only to
 * the device that the finder inspects (`finder/inspection.ts`). Only `inspectTruck` hears it, as its records
 * aren't those of this tablet's truck. What he asks of the carrier is signed by `whoPairs`.
 *
 * An old device has a Wi-Fi of its own that leads nowhere else, so the phone's Wi-Fi is the device's and the
 * internet's by turns (`wifiTurns.ts`), once a run has shown that the engine is needed (`noticeNeed`). With
 * `USE_WIFI_DIRECT` the phone joins that network only to tell the device of a group (`direct/phoneGroup.ts`), and talks
 * to it there: no turns. A device on USB is only heard, never asked
 * (`usb/serial.ts`), so its stored records stay where they are.
 *
 * `runUpdate` (`firmware/session.ts`) runs one update at a time, owns the two stamps that hold the rest of
 * the link back, and frees them at every end. Whoever sends a piece asks `isWanted` first, and names what
 * became of it with an `Outcome`.
 */

import { getCurrentEngineConnection, isSerialDevice, NO_DEVICE } from '../config/facts/engineDevice.ts'
import { truckChanged } from '../config/lookups/routeVehicle.ts'
import { configText } from '../config/settings.ts'
import { settingsLoaded } from '../config/store/loadSettings.ts'
import type { Folder } from '../core/folder.ts'
import { tapped } from '../core/screen/taps.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { type LinkNews, linkNews, liveRecordCame, streamWished } from '../engine/deviceLine.ts'
import { becameCoDriver } from '../location/coDriver.ts'
import { pairingWished } from '../location/post/postReply.ts'
import { gateOpened } from '../records/app/gates.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { closeIOSixSocket, openIOSixSocketService } from './accessPoint/socket.ts'
import { connectWhenNear, disconnectBLE } from './ble/connection.ts'
import { toggleELDFeatures } from './ble/featureStreams.ts'
import { iOSixReset } from './ble/iosixReset.ts'
import { checkForV2InRange, findDeviceInFastTruck } from './ble/presence.ts'
import { hearLinked, initializeIoSix } from './devices/nearDevices.ts'
import { checkTruckInRange, followRoad, followTruck } from './devices/truckChange.ts'
import { onDataWiFiD } from './direct/group.ts'
import { initGroups, removeGroup } from './direct/phoneGroup.ts'
import { startDueUpdate } from './firmware/dueUpdate.ts'
import { followActivity, wakeUpPlugin } from './idle.ts'
import { keepLink, linkNow, renewLink } from './keepLink.ts'
import { showLocationNotice } from './pairing/locationNotice.ts'
import { changeTabletPair } from './pairing/pairingFile.ts'
import { roadNow } from './road.ts'
import { serialRoad } from './serialRoad.ts'
import { takeStartOdometer } from './startOdometer.ts'
import { checkPairingFromSerial } from './usb/pairing.ts'
import { startSerialConnection } from './usb/serial.ts'
import {
  disconnectIoSixWiFi,
  joinedDevice,
  leaveEngineNetworkAtStart,
  noteJoinedNetwork,
  sweepWifi,
} from './wifi/deviceNetwork.ts'
import {
  giveNextTurnToDevice,
  giveWifiToDevice,
  giveWifiToInternet,
  keepTurns,
  noticeNeed,
} from './wifiTurns.ts'

const { after } = ownTimers()

const NEWS = {
  broken: renewLink,
  'comes twice': () => closeIOSixSocket().then(disconnectIoSixWiFi),
  'no group': removeGroup,
  stuck: iOSixReset,
  'truck sets off': () => (roadNow() === 'access point' ? giveNextTurnToDevice() : linkNow()),
  'speed wanted': () => serialRoad()?.askSpeed(),
} satisfies Record<LinkNews, () => unknown>

export default {
  pages: {
    fwupdate: () => import('./firmware/FwUpdatePage.vue'),
    findstuff: () => import('./finder/FinderPage.vue'),
    checkiosixplugin: () => import('./screens/DeviceCheckPage.vue'),
    gauges: () => import('./screens/GaugesPage.vue'),
  },
  listen() {
    linkNews.on((news) => void NEWS[news]())
    tapped.on(wakeUpPlugin)
    truckChanged.on(followTruck)
    streamWished.on(toggleELDFeatures)
    joinedDevice.on(openIOSixSocketService)
    joinedDevice.on(keepTurns)
    liveRecordCame.on(onDataWiFiD)
    liveRecordCame.on(hearLinked)
    liveRecordCame.on(({ road }) => {
      if (road === 'access point') keepTurns()
    })
    settingsLoaded.on(
      () => configText('LAST_MODEM_ADDRESS') && disconnectBLE(configText('LAST_MODEM_ADDRESS')),
    )
    settingsApplied.on(({ occasion }) => occasion === 'start' && connectWhenNear())
    settingsApplied.on(followRoad)
    pairingWished.on(changeTabletPair)
    becameCoDriver.on(() => {
      void keepLink()
      void disconnectIoSixWiFi()
    })
  },
  start() {
    void giveWifiToInternet()
    if (roadNow() === 'access point') void initializeIoSix()
    void checkForV2InRange()
    leaveEngineNetworkAtStart()
    followActivity()
    void showLocationNotice()
    after("a truck's own tablet", 10 * SECOND, () => tabletPair.assetID && giveWifiToDevice())
    after('Wi-Fi Direct', 10 * SECOND, initGroups)
    after('engine link over USB', 5 * SECOND, startSerialConnection)
  },
  loops: [
    [MINUTE, checkForV2InRange],
    [15 * MINUTE, findDeviceInFastTruck],
    [30 * SECOND, checkTruckInRange],
    [5 * SECOND, keepLink],
    [30 * SECOND, startDueUpdate],
    [MINUTE, noteJoinedNetwork],
    [30 * SECOND, sweepWifi],
    [MINUTE, checkPairingFromSerial],
  ],
  startWithDriver() {
    if (duty.currentDuty === SLEEPER || getCurrentEngineConnection() === NO_DEVICE) return
    if (isSerialDevice()) void serialRoad()?.checkBlueTooth()
    void gateOpened('deferredAgreement').then(takeStartOdometer)
  },
  driverLoops: [[30 * SECOND, noticeNeed, SECOND]],
} satisfies Folder
