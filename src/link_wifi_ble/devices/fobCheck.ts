import { companyHasFobs, getFobFromAssetID } from '../../config/lookups/assets.ts'
import { isEngineKnownHere, ownTruck, whoseEngine } from '../../config/lookups/whoseEngine.ts'
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { engineLink, type NearbyDevice } from '../../records/engine/engineLink.ts'
import { isIoSixName, isSameDevice, serialOf } from './names.ts'

/** The serial of the device that the carrier's list gives the driver's truck; empty for none. */
export const listedDevice = () => getFobFromAssetID(ownTruck())

export const isOfRouteTruck = (name: string) =>
  isEngineKnownHere(serialOf(name)) || (listedDevice() !== '' && isSameDevice(name, listedDevice()))

export const whoseDevice = ({ serial, vin = '' }: Pick<NearbyDevice, 'serial' | 'vin'>) =>
  whoseEngine({ serial, vin })

/**
 * Whether the phone may talk only to the device of the route's truck. So it is as soon as the carrier's list gives any
 * truck a device, unless the carrier allows others in its settings.
 */
export const isHeldToTruck = () =>
  companyHasFobs() && configNumber('ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET') === 0

/** Whether the phone is on the network of a device that it may talk to. */
export const mayTalkOn = (network: string) => isIoSixName(network) && checkFob(network)

/** Whether the phone may talk to this device. Asked over every road but USB, before the first word. */
export function checkFob(name: string): boolean {
  engineLink.okToConnect = !isHeldToTruck() || isOfRouteTruck(name)
  const fob = isHeldToTruck() ? serialOf(name) : 'NONE'
  deviceLog(
    `openIOSixSocketService: Current SSID = ${name}, okToConnect = ${Number(engineLink.okToConnect)}, fobID = ${fob}`,
  )
  return engineLink.okToConnect
}
