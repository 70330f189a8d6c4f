import type { BackgroundPosition } from './backgroundPosition.ts'
import type { BluetoothLe } from './bluetoothLe.ts'
import type { BluetoothSerial } from './bluetoothSerial.ts'
import type { Browser } from './browser.ts'
import type { Conference } from './conference.ts'
import type { Databases } from './database.ts'
import type { Device } from './device.ts'
import type { Dialogs } from './dialogs.ts'
import type { Files } from './files.ts'
import type { Http } from './http.ts'
import type { LifeCycle } from './lifeCycle.ts'
import type { Media } from './media.ts'
import type { Motion } from './motion.ts'
import type { Network } from './network.ts'
import type { Position } from './position.ts'
import type { Scanner } from './scanner.ts'
import type { Screen } from './screen.ts'
import type { Secrets } from './secrets.ts'
import type { Sockets } from './socket.ts'
import type { UsbDrive } from './usbDrive.ts'
import type { UsbSerial } from './usbSerial.ts'
import type { NetworkBinder, Wifi, WifiDirect } from './wifi.ts'

/** What every phone has, and what some lack: the app goes on without it. */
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

/** The phone in the driver's hand. Filled before anything else of the app runs; what some lack comes after the first screen. */
export const phone = {} as Phone

export function usePhone(facilities: Phone): void {
  for (const name of Object.keys(phone)) delete phone[name as keyof Phone]
  Object.assign(phone, facilities)
}
