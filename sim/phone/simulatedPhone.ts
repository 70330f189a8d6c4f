import { positionTracker } from '../../src/platform/tracker/tracker.ts'
import { simulatedBluetoothLe } from './bluetoothLe.ts'
import { simulatedConference } from './conference.ts'
import { simulatedDatabases } from './databases.ts'
import { simulatedDialogs } from './dialogs.ts'
import { simulatedFiles } from './files.ts'
import {
  simulatedDevice,
  simulatedLifeCycle,
  simulatedNetwork,
  simulatedScreen,
  simulatedSecrets,
} from './handset.ts'
import { simulatedHttp } from './http.ts'
import { simulatedBluetoothSerial, simulatedSockets, simulatedUsbSerial } from './links.ts'
import {
  simulatedBrowser,
  simulatedMedia,
  simulatedMotion,
  simulatedPosition,
  simulatedScanner,
  trackerInMemory,
} from './senses.ts'
import { simulatedNetworkBinder, simulatedUsbDrive, simulatedWifi, simulatedWifiDirect } from './wifi.ts'

export type SimulatedPhone = ReturnType<typeof simulatedPhone>

/** What the position service has stored outlasts the app, as the files do. */
const trackers = new WeakMap<object, ReturnType<typeof trackerInMemory>>()

/**
 * A whole phone for tests under Node: `usePhone(simulatedPhone())`. Each part has the functions that the app calls, and
 * others by which a test steers it: `phone.network.switchTo('none')`, `phone.dialogs.answer('Yes')`,
 * `phone.http.server = …`.
 * To test a phone that lacks something, leave it out: `usePhone({ ...phone, scanner: undefined })`.
 */
export function simulatedPhone(files = simulatedFiles()) {
  const tracker = trackers.get(files) ?? trackerInMemory()
  trackers.set(files, tracker)
  const network = simulatedNetwork()
  const wifi = simulatedWifi()
  const http = simulatedHttp(network, files, wifi)
  const device = simulatedDevice()
  const position = simulatedPosition()
  const lifeCycle = simulatedLifeCycle()
  return {
    files,
    network,
    http,
    device,
    position,
    backgroundPosition: positionTracker({
      position,
      device,
      network,
      http,
      lifeCycle,
      store: tracker,
    }),
    databases: simulatedDatabases(),
    dialogs: simulatedDialogs(),
    secrets: simulatedSecrets(),
    lifeCycle,
    screen: simulatedScreen(),
    browser: simulatedBrowser(),
    motion: simulatedMotion(),
    media: simulatedMedia(files),
    scanner: simulatedScanner(),
    conference: simulatedConference(network),
    bluetoothLe: simulatedBluetoothLe(),
    bluetoothSerial: simulatedBluetoothSerial(),
    usbSerial: simulatedUsbSerial(),
    sockets: simulatedSockets(wifi),
    wifi,
    wifiDirect: simulatedWifiDirect(),
    networkBinder: simulatedNetworkBinder(),
    usbDrive: simulatedUsbDrive(),
  }
}
