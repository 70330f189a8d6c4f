import { ownTruck, seatOf } from '../../config/lookups/whoseEngine.ts'
import { configText, storeSettings } from '../../config/settings.ts'

/** The driver has paired this device with his truck. That ends with another truck, or when another device is chosen. */
export const keepPairing = (serial: string) =>
  storeSettings({ PAIRED_BY_DRIVER: serial && seatOf(ownTruck(), serial) })

/** The device that the driver has paired himself; empty for none. No other device that is heard takes its place. */
export function deviceOfDriver(): string {
  const serial = configText('MODEM_SN')
  return configText('PAIRED_BY_DRIVER') === seatOf(ownTruck(), serial) ? serial : ''
}

/** Call when the driver names his first truck. He may have paired the device before that: it sits in this truck. */
export function takePairingAlong(): void {
  const serial = configText('MODEM_SN')
  if (configText('PAIRED_BY_DRIVER') === seatOf(0, serial)) void keepPairing(serial)
}
