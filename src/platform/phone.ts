import type { Device } from './handset/device.ts'
import type { Dialogs } from './handset/dialogs.ts'
import type { LifeCycle } from './handset/lifeCycle.ts'
import type { Screen } from './handset/screen.ts'
import type { Browser } from './handset/waysOut.ts'
import type { BluetoothLe } from './links/bluetoothLe.ts'
import type { BluetoothSerial } from './links/bluetoothSerial.ts'
import type { Http } from './links/http.ts'
import type { Network } from './links/network.ts'
import type { Sockets } from './links/socket.ts'
import type { UsbDrive } from './links/usbDrive.ts'
import type { UsbSerial } from './links/usbSerial.ts'
import type { NetworkBinder, Wifi, WifiDirect } from './links/wifi.ts'
import type { BackgroundPosition } from './senses/backgroundPosition.ts'
import type { Conference } from './senses/conference.ts'
import type { Media } from './senses/media.ts'
import type { Motion } from './senses/motion.ts'
import type { Position } from './senses/position.ts'
import type { Scanner } from './senses/scanner.ts'
import type { Databases } from './storage/database.ts'
import type { Files } from './storage/files.ts'
import type { Secrets } from './storage/secrets.ts'

/** The facilities of a phone. Some phones lack the optional ones, and the app goes on without. */
export type Phone = {
  lifeCycle: LifeCycle
  device: Device
  screen: Screen
  dialogs: Dialogs
  network: Network
  http: Http
  files: Files
  secrets: Secrets
  databases: Databases
  browser: Browser
  position?: Position
  backgroundPosition?: BackgroundPosition
  bluetoothLe?: BluetoothLe
  bluetoothSerial?: BluetoothSerial
  usbSerial?: UsbSerial
  sockets?: Sockets
  wifi?: Wifi
  wifiDirect?: WifiDirect
  networkBinder?: NetworkBinder
  usbDrive?: UsbDrive
  motion?: Motion
  media?: Media
  scanner?: Scanner
  conference?: Conference
}

/** The phone in the driver's hand. It is filled before the rest of the app runs; the optional facilities follow after the first screen. */
export const phone = {} as Phone

export function usePhone(facilities: Phone): void {
  for (const name of Object.keys(phone)) delete phone[name as keyof Phone]
  Object.assign(phone, facilities)
}
