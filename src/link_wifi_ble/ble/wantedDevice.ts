import { isConfirmTruckChange } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../engine/signsOfLife.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { checkFob, isHeldToTruck, isItPaired } from '../devices/fobCheck.ts'
import { addressOf, type Device, isSameDevice, serialOf } from '../devices/names.ts'
import { entryOf } from '../devices/nearDevices.ts'
import { deviceOfDriver } from '../devices/ownPairing.ts'
import { linkState } from '../linkState.ts'
import '../texts.ts'

/** Where the phone connects by address. `lost` counts while no other device has been chosen since. */
export function deviceByAddress(lost?: Device): Device | undefined {
  // Any device that was heard lands in `MODEM_ADDRESS`: where a change of truck must be confirmed, the name holds.
  const usual = isConfirmTruckChange() ? configText('MODEM_NAME') : ''
  const serial = allowedSerial(usual || configText('MODEM_ADDRESS') || (lost?.serial ?? ''))
  return serial ? { id: addressOf(serial), serial } : undefined
}

/** Where the phone has ids of its own, it must have heard the device, or the driver has pointed at it. */
export function deviceById(): Device | undefined {
  const chosen = appState.adminMode ? undefined : linkState.chosenByDriver
  // A browser may keep the serial to itself: then the driver's word is all that there is.
  if (chosen && (!chosen.serial || checkFob(chosen.serial))) return chosen
  const first = engineLink.iOSixNetworks.find(({ iOSID }) => iOSID)
  const serial = allowedSerial(configText('MODEM_SN') || (first?.sn ?? ''))
  const id = serial && entryOf(serial)?.iOSID
  return id ? { id, serial } : undefined
}

export function refusePick(): void {
  linkState.chosenByDriver = undefined
  raisePrompt({ title: text('link.device'), msg: text('link.otherTruck'), buttons: ['OK'] })
}

/** The device of the last connection, unheard: only where any device will do. */
export function lastDevice(): Device | undefined {
  const id = configText('LAST_IOS_BLE_CONNECTED')
  if (!id || isHeldToTruck() || tabletPair.fobID || appState.adminMode) return undefined
  return { id, serial: engineLink.iOSixNetworks.find(({ iOSID }) => iOSID === id)?.sn ?? '' }
}

/** In place of a device that the carrier refuses comes that of the route's truck. Empty for none. */
function allowedSerial(candidate: string): string {
  if (appState.adminMode) return serialOf(engineLink.searchingForVinID)
  const wanted = tabletPair.fobID || deviceOfDriver() || familiarDevice() || candidate
  return serialOf(checkFob(wanted) ? wanted : isItPaired())
}

/** A truck stop is full of devices: the route's truck's and the last one come before whichever was heard first. */
function familiarDevice(): string | undefined {
  const last = obdData.lastOBDLinkSN
  // It didn't advertise while it was connected.
  const justHeard = isDue(engineLink.lastBLEMsg, 2 * MINUTE) ? [] : [last]
  const heard = [...engineLink.IOSixBLEInRangeList, ...justHeard]
  return [isItPaired(), last].find((serial) => serial && heard.some((name) => isSameDevice(name, serial)))
}
