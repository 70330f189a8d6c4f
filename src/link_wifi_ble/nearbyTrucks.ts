import { getAssetIDFromFob, getAssetNameFromID } from '../config/lookups/assets.ts'
import { ownTruck } from '../config/lookups/whoseEngine.ts'
import { isNear } from '../engine/motion/truck/ride.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { scan } from './ble/scan.ts'
import { whoseDevice } from './devices/fobCheck.ts'
import { listHeard } from './devices/nearDevices.ts'

export type TruckNearby = { truckID: number; truckName: string }

/** Listens for devices now, for a page that shows them. By itself the phone listens only once a minute. */
export const findTrucksNearby = (seconds: number) => scan(seconds, listHeard)

/**
 * The carrier's trucks whose engine devices are in reach, the strongest signal first. On top stand devices without a
 * signal: the one that the phone is linked to, and old ones, known by their Wi-Fi.
 */
export const trucksNearby = (): TruckNearby[] =>
  engineLink.devices
    .filter((device) => isNear(device) && getAssetIDFromFob(device.serial) > 0)
    .toSorted((one, other) => (other.rssi ?? 0) - (one.rssi ?? 0))
    // The carrier's list may have the driver's device under another truck, or under two.
    .map((device) => (whoseDevice(device) === 'his' ? ownTruck() : getAssetIDFromFob(device.serial)))
    .map((truckID) => ({ truckID, truckName: getAssetNameFromID(truckID) }))
