import { companyHasFobs, getAssetIDFromFob, getFobFromAssetID } from '../../config/lookups/assets.ts'
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isSameDevice, serialOf } from './names.ts'

/** The route's truck, or the tablet's while there is no route; 0 for none. */
export const ownTruck = () => routeData.routeTractorID || tabletPair.assetID

/** That truck's fob id; empty where it has none. */
export const isItPaired = () => getFobFromAssetID(ownTruck())

export const isOfRouteTruck = (name: string) => isItPaired() !== '' && isSameDevice(name, isItPaired())

/** By the carrier's list, another truck has it than the one that he is in. */
export function isOtherTrucks(name: string): boolean {
  const truck = getAssetIDFromFob(serialOf(name))
  return ownTruck() > 0 && truck > 0 && truck !== ownTruck()
}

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
