import { ownTruck } from '../../config/lookups/whoseEngine.ts'
import { configText, storeSettings } from '../../config/settings.ts'

const pairing = (serial: string, truck = ownTruck()) => (serial ? `${truck} ${serial}` : '')

/** The driver says himself which device sits in his truck. It holds for this truck and as long as the device is the chosen one. */
export const keepPairing = (serial: string) => storeSettings({ PAIRED_BY_DRIVER: pairing(serial) })

/** Nothing else that is heard around takes this device's place. Empty where the driver has paired none. */
export function deviceOfDriver(): string {
  const serial = configText('MODEM_SN')
  return serial && configText('PAIRED_BY_DRIVER') === pairing(serial) ? serial : ''
}

/** A new driver pairs the device before anybody has told the phone his truck: it sits in the first one. */
export function takePairingAlong(): void {
  const serial = configText('MODEM_SN')
  if (serial && configText('PAIRED_BY_DRIVER') === pairing(serial, 0)) void keepPairing(serial)
}
