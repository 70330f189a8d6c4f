import { companyHasFobs, getFobFromAssetID } from '../../config/lookups/assets.ts'
import { ownTruck, whoseEngine } from '../../config/lookups/whoseEngine.ts'
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { engineLink, type NearbyDevice } from '../../records/engine/engineLink.ts'
import { isSameDevice, serialOf } from './names.ts'

/** That truck's fob id; empty where it has none. */
export const isItPaired = () => getFobFromAssetID(ownTruck())

export const isOfRouteTruck = (name: string) => isItPaired() !== '' && isSameDevice(name, isItPaired())

export const whoseDevice = ({ serial, vin = '' }: Pick<NearbyDevice, 'serial' | 'vin'>) =>
  whoseEngine({ serial, vin })

/** A carrier that knows its trucks' devices lets a phone talk to that of the route's truck only, unless it says otherwise. */
export const isHeldToTruck = () =>
  companyHasFobs() && configNumber('ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET') === 0

/** The one test that every road makes before it talks to a device. */
export function checkFob(name: string): boolean {
  engineLink.okToConnect = !isHeldToTruck() || isOfRouteTruck(name)
  const fob = isHeldToTruck() ? serialOf(name) : 'NONE'
  deviceLog(
    `openIOSixSocketService: Current SSID = ${name}, okToConnect = ${Number(engineLink.okToConnect)}, fobID = ${fob}`,
  )
  return engineLink.okToConnect
}
