// What only this folder knows of the links. What other folders read stands in records/engine/engineLink.ts.
import { configNumber } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { phone } from '../platform/phone.ts'
import type { Road } from '../records/engine/engineHeard.ts'
import { firmware } from '../records/engine/firmware.ts'
import type { Device } from './devices/names.ts'

/** The roads that the app opens itself. A device on USB talks as soon as it is plugged in. */
export type WantedRoad = Exclude<Road, 'USB'>

export const linkState = record(() => ({
  mayJoinDevice: true,
  /** A page shows whether the device is found. Older devices are tried over their own Wi-Fi, whatever the settings say. */
  triesAccessPoint: false,
  /** Over this road the phone shall be linked now; undefined while there shall be no link. `keepLink` decides it. */
  wantedRoad: undefined as WantedRoad | undefined,
  scannedAt: 0,
  bleTriedAt: 0,
  /** What the driver picked in a browser's chooser. */
  chosenByDriver: undefined as Device | undefined,
}))

/** A first-generation device is reached over its own access point, not over a Wi-Fi Direct group. */
export const wiFiOnly = () => linkState.triesAccessPoint || configNumber('USE_WIFI_DIRECT') !== 1
export const isUpdateStarting = () => firmware.updateBegunAt !== 0
export const isFlashedOverBle = () => configNumber('USE_BLE_FW_UPDATE') === 1

/**
 * The device must be reached over its own Wi-Fi, also if it has Bluetooth LE: the carrier wants that, or new firmware goes up through the
 * device's web server.
 */
export const isWifiNeeded = () =>
  configNumber('DISABLE_BLE_V2') !== 0 ||
  (!isFlashedOverBle() && (isUpdateStarting() || firmware.manualButtonCommInProcess))

export const isIos = async () => (await phone.device.details()).platform.startsWith('iP')

export const hasChooser = () => phone.bluetoothLe?.choose !== undefined

/** An iPhone and a browser give each device an id of their own, and tell no address. */
export const hasOwnIds = async () => hasChooser() || (await isIos())
