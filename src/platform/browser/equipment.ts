import type { Phone } from '../phone.ts'
import { positionTracker } from '../tracker/tracker.ts'
import { browserBluetoothLe, hasBluetoothLe } from './links/bluetoothLe.ts'
import { browserBluetoothSerial, browserUsbSerial, hasSerial } from './links/serial.ts'
import { browserUsbDrive, hasFolderChooser } from './links/usbDrive.ts'
import { browserConference } from './senses/conference.ts'
import { browserMedia } from './senses/media.ts'
import { browserMotion } from './senses/motion.ts'
import { browserPosition } from './senses/position.ts'
import { browserScanner } from './senses/scanner.ts'
import { browserTrackerStore } from './storage/trackerStore.ts'

/** Adds everything else that this browser can do. What it can't do stays undefined, and what `phone` has already is kept. */
export function withEquipment(phone: Phone, { hasConferenceClient = false } = {}): Phone {
  const { device, files, network, http, lifeCycle } = phone
  const position = 'geolocation' in navigator ? browserPosition() : undefined
  return {
    position,
    backgroundPosition:
      position &&
      positionTracker({ position, device, network, http, lifeCycle, store: browserTrackerStore() }),
    motion: 'DeviceMotionEvent' in window ? browserMotion() : undefined,
    media: navigator.mediaDevices && browserMedia(files),
    scanner: navigator.mediaDevices && browserScanner(),
    bluetoothLe: hasBluetoothLe ? browserBluetoothLe() : undefined,
    bluetoothSerial: hasSerial ? browserBluetoothSerial() : undefined,
    usbSerial: hasSerial ? browserUsbSerial() : undefined,
    conference: hasConferenceClient ? browserConference() : undefined,
    usbDrive: hasFolderChooser ? browserUsbDrive() : undefined,
    ...phone,
  }
}
