import type { Databases } from '../database.ts'
import type { Phone } from '../phone.ts'
import { positionTracker } from '../tracker/tracker.ts'
import { browserBluetoothLe, hasBluetoothLe } from './bluetoothLe.ts'
import { browserDevice } from './device.ts'
import { browserDialogs } from './dialogs/dialogs.ts'
import { browserFiles } from './files.ts'
import { browserHttp } from './http.ts'
import { browserLifeCycle } from './lifeCycle.ts'
import { browserMedia } from './media.ts'
import { browserMotion } from './motion.ts'
import { browserNetwork } from './network.ts'
import { browserPosition } from './position.ts'
import { browserScanner, hasScanner } from './scanner.ts'
import { browserScreen } from './screen.ts'
import { browserSecrets } from './secrets.ts'
import { browserBluetoothSerial, browserUsbSerial, hasSerial } from './serial.ts'
import { browserTrackerStore } from './trackerStore.ts'
import { browserUsbDrive, hasFolderChooser } from './usbDrive.ts'
import { browserWaysOut } from './waysOut.ts'

/** What this browser gives. What it lacks is absent. */
export function browserPhone(databases: Databases): Phone {
  // Asked of the browser, so that it doesn't clear the log away when the phone runs out of space.
  navigator.storage?.persist()
  const lifeCycle = browserLifeCycle()
  const [device, network, http] = [browserDevice(), browserNetwork(), browserHttp()]
  const position = 'geolocation' in navigator ? browserPosition() : undefined
  return {
    lifeCycle,
    device,
    network,
    http,
    screen: browserScreen(),
    dialogs: browserDialogs(lifeCycle),
    files: browserFiles(),
    secrets: browserSecrets(),
    databases,
    browser: browserWaysOut(),
    position,
    backgroundPosition:
      position && positionTracker({ position, device, network, http, store: browserTrackerStore() }),
    motion: 'DeviceMotionEvent' in window ? browserMotion() : undefined,
    media: navigator.mediaDevices && browserMedia(),
    scanner: hasScanner ? browserScanner() : undefined,
    bluetoothLe: hasBluetoothLe ? browserBluetoothLe() : undefined,
    bluetoothSerial: hasSerial ? browserBluetoothSerial() : undefined,
    usbSerial: hasSerial ? browserUsbSerial() : undefined,
    usbDrive: hasFolderChooser ? browserUsbDrive() : undefined,
  }
}
