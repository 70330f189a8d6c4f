import { getAssetIDFromFob, getAssetNameFromID } from '../config/lookups/assets.ts'
import { ownTruck } from '../config/lookups/whoseEngine.ts'
import { isNear } from '../engine/motion/truck/ride.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { scan } from './ble/scan.ts'
import { whoseDevice } from './devices/fobCheck.ts'
import { listHeard } from './devices/nearDevices.ts'

export type TruckNearby = { truckID: number; truckName: string }

/** For a page that shows them at once: by itself, the phone listens once a minute. */
export const findTrucksNearby = (seconds: number) => scan(seconds, listHeard)

/**
 * The carrier's trucks whose engine devices are in reach, the strongest signal first. Before it, what the phone needn't
 * listen for: it is linked to it, or sees its network.
 */
export const trucksNearby = (): TruckNearby[] =>
  engineLink.devices
    .filter((device) => isNear(device) && getAssetIDFromFob(device.serial) > 0)
    .toSorted((one, other) => (other.rssi ?? 0) - (one.rssi ?? 0))
    // The list may be old, or have it under two.
    .map((device) => (whoseDevice(device) === 'his' ? ownTruck() : getAssetIDFromFob(device.serial)))
    .map((truckID) => ({ truckID, truckName: getAssetNameFromID(truckID) }))
