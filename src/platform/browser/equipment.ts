import type { Phone } from '../phone.ts'
import { positionTracker } from '../tracker/tracker.ts'
import { browserBluetoothLe, hasBluetoothLe } from './bluetoothLe.ts'
import { browserMedia } from './media.ts'
import { browserMotion } from './motion.ts'
import { browserPosition } from './position.ts'
import { browserScanner, hasScanner } from './scanner.ts'
import { browserBluetoothSerial, browserUsbSerial, hasSerial } from './serial.ts'
import { browserTrackerStore } from './trackerStore.ts'
import { browserUsbDrive, hasFolderChooser } from './usbDrive.ts'

/** The phone with all else that this browser gives. What it lacks is absent; what the phone has already stays. */
export function withEquipment(phone: Phone): Phone {
  const { device, network, http } = phone
  const position = 'geolocation' in navigator ? browserPosition() : undefined
  return {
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
    ...phone,
  }
}
