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
import {
  simulatedBluetoothLe,
  simulatedBluetoothSerial,
  simulatedSockets,
  simulatedUsbSerial,
} from './links.ts'
import {
  simulatedBrowser,
  simulatedMedia,
  simulatedMotion,
  simulatedPosition,
  simulatedScanner,
} from './senses.ts'
import { simulatedNetworkBinder, simulatedUsbDrive, simulatedWifi, simulatedWifiDirect } from './wifi.ts'

export type SimulatedPhone = ReturnType<typeof simulatedPhone>

/**
 * A whole phone for tests under Node: `usePhone(simulatedPhone())`. Each facility has, beside what the app calls, what
 * the world does to it: `phone.network.switchTo('none')`, `phone.dialogs.answer('Yes')`, `phone.http.server = …`.
 * To test a phone that lacks something, leave it out: `usePhone({ ...phone, scanner: undefined })`.
 */
export function simulatedPhone() {
  const files = simulatedFiles()
  const network = simulatedNetwork()
  return {
    files,
    network,
    http: simulatedHttp(network, files),
    databases: simulatedDatabases(),
    dialogs: simulatedDialogs(),
    secrets: simulatedSecrets(),
    lifeCycle: simulatedLifeCycle(),
    device: simulatedDevice(),
    screen: simulatedScreen(),
    browser: simulatedBrowser(),
    position: simulatedPosition(),
    motion: simulatedMotion(),
    media: simulatedMedia(files),
    scanner: simulatedScanner(),
    bluetoothLe: simulatedBluetoothLe(),
    bluetoothSerial: simulatedBluetoothSerial(),
    usbSerial: simulatedUsbSerial(),
    sockets: simulatedSockets(),
    wifi: simulatedWifi(),
    wifiDirect: simulatedWifiDirect(),
    networkBinder: simulatedNetworkBinder(),
    usbDrive: simulatedUsbDrive(),
  }
}
