/*
 * The links between the phone and the truck's engine device. The way to a device is called its road (`road.ts`):
 * Bluetooth LE, the device's own Wi-Fi ("access point"), Wi-Fi Direct, USB, or Bluetooth serial (`link_serial/`).
 *
 * When is the phone linked? `wantedLink.ts` decides, and `keepLink.ts` acts on it every 5 seconds; if you can't wait,
 * call `linkNow`. A new reason for a link or against it becomes a fact in `wantedLink.ts`. How often a device is tried
 * stands there too, so give no road a timer of its own.
 * Which device is tried first? `devices/triedFirst.ts`. Over which road? `roadNow()`. Code that finds a device on another
 * road calls `takeRoad`.
 *
 * Call `checkFob` before you talk to a device: the carrier may allow only the one in the route's truck. Whose truck an
 * engine belongs to, `whoseEngine` tells (`config/lookups/`). The driver may take another truck while a link is up: the
 * link then ends before `engine/` reads another word of the old truck (`ble/otherTruck.ts`).
 *
 * `engineLink.devices` lists the devices near the phone, each with the time at which it was last heard. Another truck's
 * device counts only when it rides along (`engine/motion/truck/ride.ts`). An iPhone and a browser don't know a device by
 * its address, but by an id of their own (`hasOwnIds`). Read `MODEM_NAME` through `serialOf`.
 *
 * The truck finder (`finder/`) is for an administrator; nobody is signed in then (`appState.adminMode`). The phone links
 * only to the device that the finder inspects. Only `inspectTruck` reads its records, as they belong to another truck.
 * The administrator's requests to the carrier are signed by `whoPairs`.
 *
 * An old device has a Wi-Fi of its own, without internet. So device and internet take turns on the phone's Wi-Fi
 * (`wifiTurns.ts`), once the engine is needed (`noticeNeed`). With `USE_WIFI_DIRECT` there are no turns: the phone joins
 * the device's Wi-Fi only to invite it into a group of the phone's own (`direct/`), and they talk in that group.
 * A device on USB is only listened to (`usb/serial.ts`), so its stored records are never fetched.
 *
 * `runUpdate` (`firmware/session.ts`) runs one firmware update at a time. `updateBegunAt` holds back the rest of the link
 * meanwhile, `webUploadBegunAt` what goes to the carrier. They are cleared however the update ends. Code that sends a piece of the firmware asks
 * `isWanted` first, and returns an `Outcome`.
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
import { closeAccessPointLink } from './accessPoint/socket.ts'
import { connectWhenNear, disconnectBLE } from './ble/connection.ts'
import { switchStream } from './ble/featureStreams.ts'
import { restartDevice } from './ble/iosixReset.ts'
import { findDeviceInFastTruck, listenForDevices } from './ble/presence.ts'
import { findOldDevices, hearLinked } from './devices/nearDevices.ts'
import { checkTruckInRange, followRoad, followTruck } from './devices/truckChange.ts'
import { initGroups, removeGroup } from './direct/phoneGroup.ts'
import { startDueUpdate } from './firmware/dueUpdate.ts'
import { followActivity, noteUse } from './idle.ts'
import { keepLink, linkNow, renewLink } from './keepLink.ts'
import { showLocationNotice } from './pairing/locationNotice.ts'
import { changeTabletPair } from './pairing/pairingFile.ts'
import { roadNow } from './road.ts'
import { serialRoad } from './serialRoad.ts'
import { takeStartOdometer } from './startOdometer.ts'
import { checkPairingFromSerial } from './usb/pairing.ts'
import { startSerialConnection } from './usb/serial.ts'
import { joinedDevice, leaveDeviceWifi, noteJoinedNetwork, sweepWifi } from './wifi/deviceNetwork.ts'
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
  'comes twice': () => closeAccessPointLink().then(() => leaveDeviceWifi()),
  'no group': removeGroup,
  stuck: restartDevice,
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
    tapped.on(noteUse)
    truckChanged.on(followTruck)
    streamWished.on(switchStream)
    joinedDevice.on(linkNow)
    joinedDevice.on(keepTurns)
    liveRecordCame.on(hearLinked)
    liveRecordCame.on(({ road }) => {
      if (road === 'access point') keepTurns()
    })
    // The phone may still hold the last run's link, over which this run would hear nothing.
    settingsLoaded.on(() => disconnectBLE(configText('LAST_MODEM_ADDRESS')))
    settingsApplied.on(({ occasion }) => occasion === 'start' && connectWhenNear())
    settingsApplied.on(followRoad)
    pairingWished.on(changeTabletPair)
    becameCoDriver.on(() => {
      void keepLink()
      void leaveDeviceWifi()
    })
  },
  start() {
    void giveWifiToInternet()
    // Some phones join the device's Wi-Fi once or twice again by themselves.
    for (const seconds of [3, 6, 9])
      after(`look at the network ${seconds}`, seconds * SECOND, () => sweepWifi('tryRemoveIoSixConnect'))
    if (roadNow() === 'access point') void findOldDevices()
    void listenForDevices()
    followActivity()
    void showLocationNotice()
    void initGroups()
    after("a truck's own tablet", 10 * SECOND, () => tabletPair.assetID && giveWifiToDevice())
    after('engine link over USB', 5 * SECOND, startSerialConnection)
  },
  loops: [
    [MINUTE, listenForDevices],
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
    if (isSerialDevice()) void serialRoad()?.connectAdapter()
    void gateOpened('deferredAgreement').then(takeStartOdometer)
  },
  driverLoops: [[30 * SECOND, noticeNeed, SECOND]],
} satisfies Folder
