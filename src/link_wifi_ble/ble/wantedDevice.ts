import { isConfirmTruckChange } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { checkFob, isHeldToTruck, isItPaired } from '../devices/fobCheck.ts'
import { addressOf, type Device, serialOf } from '../devices/names.ts'
import { entryOf } from '../devices/nearDevices.ts'
import { linkState } from '../linkState.ts'

/** Where the phone connects by address. `lost` counts while no other device has been chosen since. */
export function deviceByAddress(lost?: Device): Device | undefined {
  // Any device that was heard lands in `MODEM_ADDRESS`: where a change of truck must be confirmed, the name holds.
  const usual = isConfirmTruckChange() ? configText('MODEM_NAME') : ''
  const serial = allowedSerial(usual || configText('MODEM_ADDRESS') || (lost?.serial ?? ''))
  return serial ? { id: addressOf(serial), serial } : undefined
}

/** Where the phone has ids of its own, it must have heard the device, or the driver has pointed at it. */
export function deviceById(): Device | undefined {
  const chosen = linkState.chosenByDriver
  // A browser may keep the serial to itself: then the driver's word is all that there is.
  if (chosen && (!chosen.serial || checkFob(chosen.serial))) return chosen
  const first = engineLink.iOSixNetworks.find(({ iOSID }) => iOSID)
  const serial = allowedSerial(configText('MODEM_SN') || (first?.sn ?? ''))
  const id = serial && entryOf(serial)?.iOSID
  return id ? { id, serial } : undefined
}

/** The device of the last connection, unheard: only where any device will do. */
export function lastDevice(): Device | undefined {
  const id = configText('LAST_IOS_BLE_CONNECTED')
  if (!id || isHeldToTruck() || tabletPair.fobID || engineLink.adminMode) return undefined
  return { id, serial: engineLink.iOSixNetworks.find(({ iOSID }) => iOSID === id)?.sn ?? '' }
}

/** In place of a device that the carrier refuses comes that of the route's truck. Empty for none. */
function allowedSerial(candidate: string): string {
  if (engineLink.adminMode) return serialOf(engineLink.searchingForVinID)
  const wanted = tabletPair.fobID || candidate
  return serialOf(checkFob(wanted) ? wanted : isItPaired())
}
