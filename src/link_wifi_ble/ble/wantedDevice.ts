import { isConfirmTruckChange } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { isNear } from '../../engine/motion/truck/ride.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { checkFob, isHeldToTruck, isItPaired, whoseDevice } from '../devices/fobCheck.ts'
import { addressOf, type Device, serialOf } from '../devices/names.ts'
import { deviceNamed, iosixNear, mayBeOnBoard } from '../devices/nearDevices.ts'
import { deviceOfDriver } from '../devices/ownPairing.ts'
import { linkState } from '../linkState.ts'
import '../texts.ts'

/** Where the phone connects by address. The one that was lost counts while no other device has been chosen since. */
export function deviceByAddress(): Device | undefined {
  // Any device that was heard lands in `MODEM_ADDRESS`: where a change of truck must be confirmed, the name holds.
  const usual = isConfirmTruckChange() ? configText('MODEM_NAME') : ''
  const { lost } = linkState
  const last = lost && whoseDevice(lost) !== 'other' ? lost.serial : ''
  const serial = allowedSerial(usual || configText('MODEM_ADDRESS') || last)
  return serial ? { id: addressOf(serial), serial, make: deviceNamed(serial)?.make } : undefined
}

/** Where the phone has ids of its own, it must have heard the device, or the driver has pointed at it. */
export function deviceById(): Device | undefined {
  const chosen = appState.adminMode ? undefined : linkState.chosenByDriver
  // A browser may keep the serial to itself: then the driver's word is all that there is.
  if (chosen && (!chosen.serial || checkFob(chosen.serial))) return chosen
  const first = iosixNear().find((device) => device.id && mayBeOnBoard(device))
  const device = deviceNamed(allowedSerial(configText('MODEM_SN') || (first?.serial ?? '')))
  return device?.id ? device : undefined
}

export function refusePick(): void {
  linkState.chosenByDriver = undefined
  raisePrompt({ title: text('link.device'), msg: text('link.otherTruck'), buttons: ['Ok'] })
}

/** The device of the last connection, unheard: only where any device will do. */
export function lastDevice(): Device | undefined {
  const id = configText('LAST_IOS_BLE_CONNECTED')
  if (!id || isHeldToTruck() || tabletPair.fobID || appState.adminMode) return undefined
  return { id, serial: engineLink.devices.find((device) => device.id === id)?.serial ?? '' }
}

/** In place of a device that the carrier refuses comes that of the route's truck. Empty for none. */
function allowedSerial(candidate: string): string {
  if (appState.adminMode) return serialOf(engineLink.searchingForVinID)
  const wanted = tabletPair.fobID || deviceOfDriver() || familiarDevice() || candidate
  return serialOf(checkFob(wanted) ? wanted : isItPaired())
}

/** A truck stop is full of devices: the route's truck's and the last one come before whichever was heard first. */
function familiarDevice(): string | undefined {
  const near = engineLink.devices.filter(isNear)
  const familiar =
    near.find((device) => whoseDevice(device) === 'his') ?? near.find(({ wasLinked }) => wasLinked)
  return familiar?.serial
}
